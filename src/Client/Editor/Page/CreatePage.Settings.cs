namespace project.game.page;

using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using Request = Game.Spaces.CreateSystemEvent;

// The settings of the map, and the items, badges and cards that it allows.
public sealed partial class CreatePage
{
    private const string TypeIsFixed = "上传后地图无法修改类型";
    private const int FewestCards = 5;

    private Json MapData => MapInfo.ObjectAt("data");
    private bool IsPublished => MapInfo["no"] is { Exists: true, Text.Length: > 0 };

    private void OnSettings()
    {
        OnPanel(Keys.ChangeSetting, Keys.SettingShow, OpenSettings);
        Page.OnClick(Keys.ChangeSetting, (string key, string value) => ChangeSetting(key, value));
        Page.OnChange(Keys.ChangeSetting, (string key, string value) => ChangeSetting(key, value));
        Page.OnChange(Keys.ChangeSetting, (string key, bool value) => SaveSetting(MapInfo, key, value));
        Page.OnChange(Keys.ChangeSettingData, (string key, bool value) => SaveSetting(MapData, key, value));
        Page.OnChange(Keys.ChangeMapConfig, (string key, bool value) => SaveRule(key, value));
        Page.OnChange(Keys.ChangeMapConfig, (string key, string value) => SaveRule(key, value));
        Page.OnChange(Keys.ChangeMapConfig, (string key, int value) => SaveRule(key, value));
        Page.OnChange(Keys.ChangeMapConfig, (string key, float value) => SaveRule(key, value));
        OnPanel(Keys.ChangeType, Keys.TypeShow, OpenTypes);
        OnLoadout(Keys.ChangeUse, Keys.UseList, Keys.UseShow);
        OnLoadout(Keys.ChangeInstall, Keys.InstallList, Keys.InstallShow);
        OnLoadout(Keys.ChangeCard, Keys.CardList, Keys.CardShow);
    }

    private void OpenSettings() => Set(Keys.SettingShow, true);

    private void OpenTypes()
    {
        if (IsPublished)
            Toast.Info(TypeIsFixed);
        else
            Set(Keys.TypeShow, true);
    }

    private void ChangeSetting(string key, string value)
    {
        if (IsPublished && key is "type" or "classes")
        {
            Toast.Info(key == "type" ? TypeIsFixed : "上传后地图无法修改分类");
            return;
        }
        // Players who fight each other have no waves to hold out against.
        if (key == "classes" && value == "battle" && MapInfo["type"].Text == "defend")
            MapInfo["type"] = "battle";
        SaveSetting(MapInfo, key, value);
    }

    private void SaveRule(string key, Json value)
    {
        const string NoItems = "itemDisabled",
            DealsItems = "itemCardMode";
        var rules = MapData.ObjectAt("mapConfig");
        // A hand of items that nobody may use helps nobody.
        if (value.Flag && key is (NoItems or DealsItems))
            rules[key == NoItems ? DealsItems : NoItems] = false;
        SaveSetting(rules, key, value);
    }

    private void SaveSetting(Json settings, string key, Json value)
    {
        settings[key] = value;
        Page.Trigger(Request.SaveMap, MapInfo);
        Page.RefreshUI();
    }

    /// <param name="list">the key of the rows in the state, and of their ids in the map's data</param>
    private void OnLoadout(string eventKey, string list, string flag)
    {
        OnPanel(
            eventKey,
            flag,
            () =>
            {
                state[list] = LoadoutRows(list);
                Set(flag, true);
            }
        );
        Page.OnEvent(eventKey, UIEvent.Select, (int row) => ToggleLoadout(list, state[list][row]));
    }

    private Json LoadoutRows(string list)
    {
        var table =
            list == Keys.CardList ? Define.LoadData("card", CardInfo.fields) : Define.LoadData("tool", ToolInfo.fields);
        var type = list == Keys.UseList ? "use" : "install";
        var rows = Json.List(
            table.Where(row => row["show"].Flag && (list == Keys.CardList || row["type"].Text == type))
        );

        var ids = MapData[list].Exists ? MapData[list].Text.Split(',') : null;
        foreach (var row in rows)
            row["select"] = ids?.Contains(row["id"].Text) ?? true;
        return rows;
    }

    private void ToggleLoadout(string list, Json row)
    {
        if (!row.Exists)
            return;
        var rows = state[list];
        var isChosen = row["select"].Flag;
        if (list == Keys.CardList && isChosen && rows.Count(card => card["select"].Flag) <= FewestCards)
        {
            Toast.Info("数量不得少于5个");
            return;
        }

        // The levels of a badge are rows of one category, and go together.
        foreach (var other in rows)
        {
            if (other == row || (list == Keys.InstallList && other["category"].Text == row["category"].Text))
                other["select"] = !isChosen;
        }
        var ids = rows.Where(other => other["select"].Flag).Select(other => other["id"].Text);
        SaveSetting(MapData, list, string.Join(',', ids));
    }
}

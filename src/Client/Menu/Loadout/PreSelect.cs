namespace project.game.view;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>
/// The loadout in use and three saved plans, as a table: a commander, and a strengthening for each fully grown building.
/// The profile holds them all; the page builds its rows anew after every change.
/// </summary>
public sealed partial class PreSelect : PageView
{
    public const string TemplateName = "PreSelect";

    /// <summary>In place of a plan's slot: the loadout in use.</summary>
    private const int Current = -1;

    private readonly Element _tableBody;
    private readonly CharacterPickerDialog _characterPicker = new();
    private readonly StrengthenPickerDialog _strengthenPicker = new();
    private Dictionary<string, int> _defaultBuilds = [];

    public PreSelect()
    {
        AddClass("preselect-page");
        LoadTemplate(TemplateName);
        _tableBody = Part("table-body");
        ReplaceHeader("出战预选").Append(new GameLabel("LOADOUT_HINT"), "preselect-hint");
        BuildHead(Part("table-head"));
        Add(_characterPicker);
        Add(_strengthenPicker);
    }

    /// <summary>Asks for a plan's new name, with the key of a title and the present name. No control of the page uses it.</summary>
    public Action<string, string, Action<string>>? OnRequestRename { get; set; }

    private static string[] BuildKeys => GameSingleManager.PreSelectBuildKeys;
    private static GameSingleManager Profile => GameSingleManager.single;

    public override void Show(Action? onClose = null)
    {
        _defaultBuilds = Profile.GetDefaultBuildConfig();
        BuildRows();
        base.Show(onClose);
    }

    private void SavePlan()
    {
        if (Profile.GetSavedPresets().Count >= GameSingleManager.PreSelectSavedMax)
        {
            ConfirmDialog.Alert("方案已满标题", "方案已满描述", null);
            return;
        }
        ConfirmDialog.Ask("保存方案标题", "保存方案描述", () => Change(() => Profile.SaveCurrentToSaved()));
    }

    private void UsePlan(int slot) =>
        ConfirmDialog.Ask("使用方案标题", "使用方案描述", () => Change(() => Profile.LoadSavedToCurrent(slot)));

    private void DeletePlan(int slot) =>
        ConfirmDialog.Ask("删除方案标题", "删除方案描述", () => Change(() => Profile.DeleteSaved(slot)));

    private void Change(Action change)
    {
        change();
        ViewTools.Play(SoundType.Success);
        BuildRows();
    }

    /// <summary>A commander's id is its position in the table, hidden rows counted.</summary>
    private void OpenCharacterPicker(int currentId, int slot)
    {
        var items = Define
            .GetRefererData(CharacterData.type)
            .Index()
            .Where(entry => entry.Item[CharacterInfo.Show].Flag)
            .Select(entry => new PreSelectPickerItem(entry.Index, entry.Item["name"].Text, entry.Item["key"].Text)
            {
                Price = Profile.OwnsCharacter(entry.Index) ? null : PriceOf(entry.Item[CharacterInfo.Consume]),
            });
        _characterPicker.Show("选择角色", [.. items], currentId, id => PickCharacter(slot, id));
    }

    private void PickCharacter(int slot, int id)
    {
        if (slot == Current)
            Profile.SwitchCharacter(id);
        else
            Profile.SetSavedCharacter(slot, id);

        BuildRows();
    }

    private void OpenStrengthenPicker(string buildKey, int currentId, int slot)
    {
        var items = StrengthensOf(buildKey)
            .Select(row => new PreSelectPickerItem(row["id"].Int, row["name"].Text, row["icon"].Text)
            {
                Description = row["desc"].Text,
                ItemClass = $"preselect-picker-item--lv{row["level"].Int}",
                Price = Profile.OwnsStrengthen(row["id"].Int) ? null : PriceOf(row[StrengthenInfo.Buy]),
            });
        _strengthenPicker.OnBuy = (id, answer) => GameRequest.BuyBuildConfig(buildKey, id, answer);
        _strengthenPicker.Show("选择强化", [.. items], currentId, id => PickStrengthen(slot, buildKey, id));
    }

    private void PickStrengthen(int slot, string buildKey, int id)
    {
        if (slot == Current)
            Profile.SwitchBuildConfig(buildKey, id);
        else
            Profile.SetSavedStrengthen(slot, buildKey, id);

        BuildRows();
    }

    /// <summary>Those that the building lists; without a list, all of its category.</summary>
    private static List<Json> StrengthensOf(string buildKey)
    {
        var ids = Define.GetRefererData(BuildKeyData.type, buildKey)[BuildInfo.PowerList];
        var listed = ids.Select(id => StrengthenRow(id.Int)).Where(row => row.Exists).ToList();
        var ofCategory = Define
            .GetRefererData(StrengthenData.type)
            .Where(row => row["category"].Text.Equals(buildKey, StringComparison.OrdinalIgnoreCase));
        return listed.Count > 0 ? listed : [.. ofCategory];
    }

    private static Json StrengthenRow(int id) => Define.GetRefererData(StrengthenData.type, $"{id}");

    private static object?[] PriceOf(Json costs) =>
        [.. costs.Select(cost => new object?[] { cost["type"].Text, cost["id"].Int, cost["number"].Int })];
}

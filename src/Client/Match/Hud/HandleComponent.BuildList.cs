namespace project.game.component;

using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

// The list of the player's buildings, each with the upgrades that it can pay now.
public sealed partial class HandleComponent
{
    /// <summary>The row of each building that has ever been the player's. A lost one keeps its row, hidden.</summary>
    private readonly Dictionary<string, int> buildMap = [];

    /// <summary>
    /// Then no row comes or goes: a building that changes hands must not move another one's upgrade under the pointer. The
    /// list stands on the dock, so a row at its end would move all others too.
    /// </summary>
    private bool _isOverBuildList;

    private void InitBuildList()
    {
        Listen(CoreEventType.Build, OnBuildReport);
        Page.OnEvent(Keys.BuildActionHandle, UIEvent.Click, (int index) => OpenOnMap(index));
        Page.OnClick(Keys.BuildActionHandle, (string action, int index) => Improve(Cell(BuildIdAt(index)), action));
        Page.OnEvent(Keys.BuildActionHandle, UIEvent.Upgrade, UpgradeAll);
        Page.OnEvent(Keys.BuildActionHandle, UIEvent.Enter, () => _isOverBuildList = true);
        Page.OnEvent(Keys.BuildActionHandle, UIEvent.Exit, LeaveBuildList);
    }

    private void Listen(CoreEventType type, Action<object?[]> handler) =>
        EventService.single.On((byte)type, (byte)CoreEventCategory.Update, WhileAlive(handler));

    private void LeaveBuildList()
    {
        _isOverBuildList = false;
        foreach (var row in state[Keys.BuildList])
            row[Keys.Listed] = row[BuildInfoSimple.Show];
        Page.RefreshChildUI(RefreshBuild);
    }

    private Json BuildIdAt(int index) => state[Keys.BuildList][index][BuildInfoSimple.Id];

    private void OpenOnMap(int index) => Page.Trigger(CoreSystemEvent.OpenBuild, BuildIdAt(index).Text);

    private void UpgradeAll()
    {
        var isAttacked = PlayerRequest.HasUpgradeUnderAttack();
        if (PlayerRequest.CanAutoUpgradeBuilds())
            PlayerRequest.AutoUpgradeBuilds(OnSuccess(() => Page.Trigger(Event.BuildUp)));
        else if (!isAttacked)
            Toast.Warn("HUD_NOTHING_TO_UPGRADE");
        if (isAttacked)
            Toast.Info("HUD_UPGRADE_ATTACKED");
    }

    private void OnBuildReport(object?[] report)
    {
        const int IsOwn = 8;
        var former = buildMap.TryGetValue($"{report[0]}", out var index) ? state[Keys.BuildList][index] : Json.Missing;
        if (UpdateRow(state[Keys.BuildList], buildMap, BuildInfoSimple.fields, report, IsOwn) is not { } row)
            return;
        row[Keys.Listed] = _isOverBuildList ? former[Keys.Listed].Flag : row[BuildInfoSimple.Show];
        row[BuildInfoSimple.Handle] = row[BuildInfoSimple.Show].Flag ? AffordableUpgrades(row) : Json.List();
        Page.RefreshChildUI(RefreshBuild);
        CheckChosenOrder();
        if (state[Keys.SelfMenuShow].Flag && row[BuildInfoSimple.Id].Text == Clicked["id"].Text)
            FollowInMenu(row);
    }

    /// <summary>Updates the open menu, or closes it when the building was lost or has changed its type.</summary>
    private void FollowInMenu(Json row)
    {
        if (!row[BuildInfoSimple.Show].Flag || row[BuildInfoSimple.Key].Text != Clicked["key"].Text)
        {
            CloseMenu();
            return;
        }
        Clicked["health"] = row[BuildInfoSimple.Health];
        MarkUnaffordable();
        Page.RefreshChildUI(RefreshMenu);
    }

    private Json AffordableUpgrades(Json row)
    {
        var options = Json.List();
        if (Tables.Get<BuildDefine>(row[BuildInfoSimple.Key].Text) is not { } building)
            return options;
        if (IsFullyGrown(building) && row[BuildInfoSimple.Strengthen].Int == 0)
            Offer(Power, row[BuildInfoSimple.Info][BuildInfo.PowerKey].Text);
        foreach (var kind in row[BuildInfoSimple.FixedLevel].Flag ? [] : building.Next)
            Offer(kind, kind);
        return options;

        void Offer(string action, string kind)
        {
            var price = state[Keys.MenuNumber][kind];
            if (price.Exists && row[BuildInfoSimple.Health].Int >= price.Int)
                options.Add(Option(action, WhatItBrings(kind)).With("number", price));
        }
    }

    private string WhatItBrings(string kind) =>
        string.Format(
            Texts.Translate("HUD_UPGRADE_TIP"),
            Texts.Translate(state[Keys.MenuName][kind].Text),
            state[Keys.MenuNumber][kind].Int,
            Texts.Translate(state[Keys.MenuDesc][kind].Text)
        );

    private static Json Option(string action, Json label) => Json.Object().With("key", action).With("value", label);

    /// <summary>
    /// Stores a report in its row. Null for an entity that is not the player's and has no visible row.
    /// </summary>
    private static Json? UpdateRow(
        Json list,
        Dictionary<string, int> rows,
        IReadOnlyList<Field> fields,
        object?[] report,
        int isOwnIndex
    )
    {
        var id = $"{report[0]}";
        var index = rows.GetValueOrDefault(id, list.Count);
        if (report[isOwnIndex] is not true && !list[index]["show"].Flag)
            return null;
        rows[id] = index;
        return list[index] = Define.Parse(fields, report);
    }
}

namespace project.game.component;

using Game.Basics;
using Game.Elements;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>The list of the player's buildings, each with the upgrades that it can pay now.</summary>
public sealed class BuildList : DockList
{
    /// <summary>LISTED is set in a row that shows, BEATEN in that of a building that does nothing until troops are sent there.</summary>
    [StateKey]
    private const string BUILD_LIST = "buildList",
        LISTED = "listed",
        BEATEN = "beaten";

    [StateKey]
    private const string CAPITAL_BEATEN = "capitalBeaten";

    [EventKey]
    private const string BUILD_ACTION_HANDLE = "buildActionHandle",
        BUILD_ROW = "buildRow";

    public const string REFRESH_BUILD = "refreshBuild";

    /// <summary>The row of each building that has ever been the player's.</summary>
    private readonly Dictionary<string, int> buildMap = [];

    /// <summary>
    /// Then no row comes or goes: a building that changes hands must not move another one's upgrade under the pointer. The
    /// list stands on the dock, so a row at its end would move all others too.
    /// </summary>
    private bool _isUnderPointer;

    /// <summary>The building whose row is under the pointer: several rows may have the same name.</summary>
    private BuildElement? _pointedOut;

    public BuildList(HandleComponent hud)
        : base(hud, CoreEventType.Build)
    {
        State[BUILD_LIST] = Json.List();
        Page.OnEvent(BUILD_ACTION_HANDLE, UIEvent.Click, (int index) => OpenOnMap(index));
        Page.OnClick(
            BUILD_ACTION_HANDLE,
            (string action, int index) =>
                Once(IdAt(index).Text, () => Hud.Get<BuildMenu>().Improve(Cell(IdAt(index)), action))
        );
        Page.OnEvent(BUILD_ACTION_HANDLE, UIEvent.Upgrade, UpgradeAll);
        Page.OnEvent(BUILD_ACTION_HANDLE, UIEvent.Enter, () => _isUnderPointer = true);
        Page.OnEvent(BUILD_ACTION_HANDLE, UIEvent.Exit, OnPointerLeft);
        Page.OnEvent(
            BUILD_ROW,
            UIEvent.Enter,
            (int index) => PointOut(BigGameService.single.FindBuild(IdAt(index).Text))
        );
        Page.OnEvent(BUILD_ROW, UIEvent.Exit, (int _) => PointOut(null));
    }

    /// <summary>The most troops that a building of the player can hold.</summary>
    public int LargestRoom =>
        State[BUILD_LIST]
            .Where(row => row[BuildInfoSimple.Show].Flag)
            .Select(row => row[BuildInfoSimple.AllHealth].Int)
            .DefaultIfEmpty()
            .Max();

    protected override void OnReport(object?[] report)
    {
        const int IsOwn = 8;
        var former = buildMap.TryGetValue($"{report[0]}", out var index) ? State[BUILD_LIST][index] : Json.Missing;
        if (UpdateRow(State[BUILD_LIST], buildMap, BuildInfoSimple.fields, report, IsOwn) is not { } row)
            return;
        row[LISTED] = _isUnderPointer ? former[LISTED].Flag : row[BuildInfoSimple.Show];
        row[BuildInfoSimple.Handle] = row[BuildInfoSimple.Show].Flag ? AffordableUpgrades(row) : Json.List();
        var build = BigGameService.single.FindBuild(row[BuildInfoSimple.Id].Text);
        row[BEATEN] = build?.State is { IsSelf: true, Status: GameBuildStatus.Damage };
        // The pointer may rest on the row of a building that is lost.
        if (build == _pointedOut && !row[BuildInfoSimple.Show].Flag)
            PointOut(null);
        Page.RefreshChildUI(REFRESH_BUILD);
        Hud.Get<OrderBar>().CheckChosenOrder();
        Hud.Get<BuildMenu>().Follow(row);
        CheckCapital();
    }

    private void CheckCapital()
    {
        var isBeaten = BigGameService.single.Builds.Any(build =>
            build.State is { IsSelf: true, Family: BuildFamily.Base, Status: GameBuildStatus.Damage }
        );
        if (isBeaten != State[CAPITAL_BEATEN].Flag)
            Set(CAPITAL_BEATEN, isBeaten);
    }

    private void OnPointerLeft()
    {
        _isUnderPointer = false;
        foreach (var row in State[BUILD_LIST])
            row[LISTED] = row[BuildInfoSimple.Show];
        Page.RefreshChildUI(REFRESH_BUILD);
    }

    private Json IdAt(int index) => State[BUILD_LIST][index][BuildInfoSimple.Id];

    private void OpenOnMap(int index) => Page.Trigger(CoreSystemEvent.OpenBuild, IdAt(index).Text);

    private void PointOut(BuildElement? build)
    {
        _pointedOut?.PointOut(false);
        _pointedOut = build;
        _pointedOut?.PointOut(true);
    }

    private void UpgradeAll()
    {
        var upgrades = State[BUILD_LIST].Count(row => row[BuildInfoSimple.Handle].Count > 0);
        if (PlayerRequest.CanAutoUpgradeBuilds())
            PlayerRequest.AutoUpgradeBuilds(OnSuccess(CountUpgrades));
        else
            Toast.Warn("HUD_NOTHING_TO_UPGRADE");

        // A lesson counts the buildings, not the click.
        void CountUpgrades()
        {
            for (var i = 0; i < upgrades; i++)
                Page.Trigger(HandleComponent.Event.BuildUp);
        }
    }

    private Json AffordableUpgrades(Json row)
    {
        var options = Json.List();
        if (Tables.Get<BuildDefine>(row[BuildInfoSimple.Key].Text) is not { } building)
            return options;
        if (BuildMenu.IsFullyGrown(building) && row[BuildInfoSimple.Strengthen].Int == 0)
            Offer(BuildMenu.Power, row[BuildInfoSimple.Info][BuildInfo.PowerKey].Text);
        foreach (var kind in row[BuildInfoSimple.FixedLevel].Flag ? [] : building.Next)
            Offer(kind, kind);
        return options;

        void Offer(string action, string kind)
        {
            var price = State[BuildMenu.MENU_NUMBER][kind];
            if (price.Exists && row[BuildInfoSimple.Health].Int >= price.Int)
                options.Add(Option(action, WhatItBrings(kind)).With("number", price));
        }
    }

    private string WhatItBrings(string kind) =>
        Texts.Translate(
            "HUD_UPGRADE_TIP",
            Texts.Translate(State[BuildMenu.MENU_NAME][kind].Text),
            State[BuildMenu.MENU_NUMBER][kind].Int,
            Texts.Translate(State[BuildMenu.MENU_DESC][kind].Text)
        );
}

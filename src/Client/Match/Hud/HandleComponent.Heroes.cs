namespace project.game.component;

using Game.Basics;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

// The player's heroes: recruiting them, their list, and dragging one from the list onto a building.
public sealed partial class HandleComponent
{
    private const string Retreat = "retreat";
    private const string Revive = "revive";

    private readonly Dictionary<string, int> unitMap = [];

    /// <summary>The hero whose row is pressed; empty when none is.</summary>
    private string uId = "";

    /// <summary>The player knows both by now, so later battles need not point at them.</summary>
    public bool HasUsedHeroAndTalent => state[Keys.UnitList].Count > 0 && state[Keys.SelectCardList].Count > 0;

    private bool IsTableView => state[Keys.ShowMode].Text == TableView;

    private SystemValue HeroDrag => IsTableView ? CoreSystemEvent.SelectArea : CoreSystemEvent.SelectBuild;

    private void InitHeroes()
    {
        const string List = Keys.UnitActionHandle;
        Listen(CoreEventType.Unit, OnHeroReport);
        Page.OnClick(List, (int index) => Page.Trigger(CoreSystemEvent.ToUnitCenter, HeroIdAt(index)));
        Page.OnClick(List, (string action, int index) => OnHeroAction(action, HeroIdAt(index)));
        Page.OnClick(List, (string action) => OpenRecruiting(action));
        Page.OnEvent(List, UIEvent.Down, (int index) => uId = HeroIdAt(index));
        Page.OnEvent(List, UIEvent.Exit, (int _) => BeginHeroDrag());
        Page.OnEvent(List, UIEvent.Drag, (int _) => MoveHeroDrag());
        Page.OnEvent(List, UIEvent.Up, (int _) => EndHeroDrag());
        Page.Receive(CoreSystemMessage.UnitMove, (object? cell) => PlayerRequest.UnitMove(uId, Cell(cell), Ignore));

        Page.OnEvent(Keys.HeroSelectHandle, UIEvent.Recruit, (int index) => Recruit(state[Keys.HeroSelectList][index]));
        Page.OnEvent(Keys.HeroSelectHandle, UIEvent.Close, () => Set(Keys.HeroSelectShow, false));
    }

    private string HeroIdAt(int index) => state[Keys.UnitList][index][UnitInfoSimple.Id].Text;

    private void OnHeroReport(object?[] report)
    {
        const int IsOwn = 5;
        if (UpdateRow(state[Keys.UnitList], unitMap, UnitInfoSimple.fields, report, IsOwn) is not { } row)
            return;
        // The first battle's hint need not say it again when he is back.
        if (row[UnitInfoSimple.Status].Text == nameof(GameUnitStatus.Moving))
            state[Keys.HeroHasMarched] = true;
        OfferActions(row);
    }

    private void OfferActions(Json row)
    {
        var actions = row[UnitInfoSimple.Handle] = Json.List();
        var status = row[UnitInfoSimple.Status].Text;
        if (status == nameof(GameUnitStatus.Moving))
            actions.Add(Option(Retreat, "撤退"));
        else if (IsFallen(row))
            actions.Add(Option(Revive, "复活"));
        Page.RefreshChildUI(RefreshUnit);
        ShowFallen();
    }

    /// <summary>The fallen wait for the player's word, so their tab calls for it.</summary>
    private void ShowFallen()
    {
        var fallen = state[Keys.UnitList].Count(IsFallen);
        if (state[Keys.FallenHeroes].Int != fallen)
            Set(Keys.FallenHeroes, fallen);
    }

    private static bool IsFallen(Json hero) => hero[UnitInfoSimple.Status].Text == nameof(GameUnitStatus.Die);

    private void OnHeroAction(string action, string hero)
    {
        if (action == Retreat)
            PlayerRequest.UnitRetreat(hero, Ignore);
        else if (action == Revive)
            PlayerRequest.UnitRevive(hero, OnSuccess(() => ShowReviving(hero)));
    }

    /// <summary>The dead are no longer on the map, so the match reports nothing of a hero until he lives again.</summary>
    private void ShowReviving(string hero)
    {
        var row = state[Keys.UnitList][unitMap[hero]];
        row[UnitInfoSimple.Status] = nameof(GameUnitStatus.Reviving);
        OfferActions(row);
    }

    private void BeginHeroDrag()
    {
        if (drag || uId == "")
            return;
        if (state[Keys.UnitList][unitMap[uId]][UnitInfoSimple.Status].Text != nameof(GameUnitStatus.Free))
        {
            Toast.Warn("HUD_HERO_BUSY");
            uId = "";
            return;
        }
        state[Keys.DraggedHero] = state[Keys.UnitList][unitMap[uId]];
        Page.Trigger(HeroDrag, "move");
        Set(Keys.AllowScroll, false);
    }

    private void MoveHeroDrag()
    {
        if (!state[Keys.AllowScroll].Flag)
            Page.Trigger(HeroDrag);
    }

    private void EndHeroDrag()
    {
        if (!state[Keys.AllowScroll].Flag)
        {
            // The wheel may have changed the view meanwhile. The map ignores the end of a drag that it does not have.
            Page.Trigger(CoreSystemEvent.CancelArea);
            Page.Trigger(CoreSystemEvent.CancelBuild);
            Set(Keys.AllowScroll, true);
        }
        uId = "";
    }

    private void OpenRecruiting(string action)
    {
        if (action != "recruit")
            return;
        PlayerRequest.GetRecruitList(heroes => state[Keys.HeroSelectList] = heroes);
        Set(Keys.HeroSelectShow, true);
    }

    private void Recruit(Json hero) => PlayerRequest.UnitRecruit(hero[RecruitInfo.Id].Int, OnSuccess(OnRecruited));

    /// <summary>The match does not report the number of heroes until something else of the player changes.</summary>
    private void OnRecruited()
    {
        PlayerRequest.GetPlayerInfo(SetPlayerInfo);
        Set(Keys.HeroSelectShow, false);
    }
}

namespace project.game.component;

using Game;
using Game.Basics;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>The player's heroes: their list, dragging one from it onto a building, and recruiting more.</summary>
public sealed class HeroList : DockList
{
    /// <summary>The row of the hero who is being dragged.</summary>
    [StateKey]
    public const string DRAGGED_HERO = "draggedHero";

    [StateKey]
    public const string HERO_SELECT_LIST = "heroSelectList";

    [StateKey]
    private const string UNIT_LIST = "unitList",
        ALLOW_SCROLL = "allowScroll",
        HERO_HAS_MARCHED = "heroHasMarched",
        FALLEN_HEROES = "fallenHeroes",
        HERO_SELECT_SHOW = "heroSelectShow";

    [EventKey]
    private const string UNIT_ACTION_HANDLE = "unitActionHandle",
        HERO_SELECT_HANDLE = "heroSelectHandle";

    public const string REFRESH_UNIT = "refreshUnit";
    private const string Retreat = "retreat";
    private const string Revive = "revive";

    private readonly Dictionary<string, int> unitMap = [];

    /// <summary>The hero whose row is pressed; empty when none is.</summary>
    private string uId = "";

    public HeroList(HandleComponent hud)
        : base(hud, CoreEventType.Unit)
    {
        State.With(UNIT_LIST, Json.List()).With(FALLEN_HEROES, 0).With(ALLOW_SCROLL, true);

        const string List = UNIT_ACTION_HANDLE;
        Page.OnClick(List, (int index) => Page.Trigger(CoreSystemEvent.ToUnitCenter, IdAt(index)));
        Page.OnClick(List, (string action, int index) => Order(action, IdAt(index)));
        Page.OnClick(List, (string action) => OpenRecruiting(action));
        Page.OnEvent(List, UIEvent.Down, (int index) => uId = IdAt(index));
        Page.OnEvent(List, UIEvent.Exit, (int _) => BeginDrag());
        Page.OnEvent(List, UIEvent.Drag, (int _) => MoveDrag());
        Page.OnEvent(List, UIEvent.Up, (int _) => EndDrag());
        Page.Receive(CoreSystemMessage.UnitMove, (object? target) => March((Vector2Int)target!));

        Page.OnEvent(HERO_SELECT_HANDLE, UIEvent.Recruit, (int index) => Recruit(State[HERO_SELECT_LIST][index]));
        Page.OnEvent(HERO_SELECT_HANDLE, UIEvent.Close, () => Set(HERO_SELECT_SHOW, false));
    }

    public bool IsEmpty => State[UNIT_LIST].Count == 0;

    private SystemValue DragRequest =>
        Hud.Get<Overview>().IsOpen ? CoreSystemEvent.SelectArea : CoreSystemEvent.SelectBuild;

    protected override void OnReport(object?[] report)
    {
        const int IsOwn = 5;
        if (UpdateRow(State[UNIT_LIST], unitMap, UnitInfoSimple.fields, report, IsOwn) is not { } row)
            return;
        // The first battle's hint need not say it again when he is back.
        if (row[UnitInfoSimple.Status].Text == nameof(GameUnitStatus.Moving))
            State[HERO_HAS_MARCHED] = true;
        OfferActions(row);
    }

    private string IdAt(int index) => State[UNIT_LIST][index][UnitInfoSimple.Id].Text;

    private void OfferActions(Json row)
    {
        var actions = row[UnitInfoSimple.Handle] = Json.List();
        var status = row[UnitInfoSimple.Status].Text;
        if (status == nameof(GameUnitStatus.Moving))
            actions.Add(Option(Retreat, "撤退"));
        else if (IsFallen(row))
            actions.Add(Option(Revive, "复活"));
        Page.RefreshChildUI(REFRESH_UNIT);
        ShowFallen();
    }

    /// <summary>The fallen wait for the player's word, so their tab calls for it.</summary>
    private void ShowFallen()
    {
        var fallen = State[UNIT_LIST].Count(IsFallen);
        if (State[FALLEN_HEROES].Int != fallen)
            Set(FALLEN_HEROES, fallen);
    }

    private static bool IsFallen(Json hero) => hero[UnitInfoSimple.Status].Text == nameof(GameUnitStatus.Die);

    private void Order(string action, string hero)
    {
        if (action == Retreat)
            PlayerRequest.UnitRetreat(hero, Ignore);
        else if (action == Revive)
            PlayerRequest.UnitRevive(hero, OnSuccess(() => ShowReviving(hero)));
    }

    /// <summary>The dead are no longer on the map, so the match reports nothing of a hero until he lives again.</summary>
    private void ShowReviving(string hero)
    {
        var row = State[UNIT_LIST][unitMap[hero]];
        row[UnitInfoSimple.Status] = nameof(GameUnitStatus.Reviving);
        var time = Tables.Get<UnitDefine>(row[UnitInfoSimple.Key].Text)?.Levels[1].ReviveTime ?? 0;
        row[UnitInfoSimple.DurationTime] = time;
        row[UnitInfoSimple.EndTime] = Game.Global.gameTime + time;
        OfferActions(row);
    }

    private void BeginDrag()
    {
        if (Hud.Get<MapGestures>().IsDragging || uId == "")
            return;
        var hero = State[UNIT_LIST][unitMap[uId]];
        var status = Enum.Parse<GameUnitStatus>(hero[UnitInfoSimple.Status].Text);
        if (GameCommands.RefuseToSetOut(status) is { Length: > 0 } refusal)
        {
            Toast.Warn(refusal);
            uId = "";
            return;
        }
        State[DRAGGED_HERO] = hero;
        Page.Trigger(DragRequest, "move");
        Set(ALLOW_SCROLL, false);
    }

    private void MoveDrag()
    {
        if (!State[ALLOW_SCROLL].Flag)
            Page.Trigger(DragRequest);
    }

    private void EndDrag()
    {
        if (!State[ALLOW_SCROLL].Flag)
        {
            // The wheel may have changed the view meanwhile. The map ignores the end of a drag that it does not have.
            Page.Trigger(CoreSystemEvent.CancelArea);
            Page.Trigger(CoreSystemEvent.CancelBuild);
            Set(ALLOW_SCROLL, true);
        }
        uId = "";
    }

    private void March(Vector2Int target) => PlayerRequest.UnitMove(uId, Cell(target), Ignore);

    private void OpenRecruiting(string action)
    {
        if (action != "recruit")
            return;
        PlayerRequest.GetRecruitList(heroes => State[HERO_SELECT_LIST] = heroes);
        Set(HERO_SELECT_SHOW, true);
    }

    private void Recruit(Json hero) => PlayerRequest.UnitRecruit(hero[RecruitInfo.Id].Int, OnSuccess(OnRecruited));

    /// <summary>The match does not report the number of heroes until something else of the player changes.</summary>
    private void OnRecruited()
    {
        Hud.ReadPlayer();
        Set(HERO_SELECT_SHOW, false);
    }
}

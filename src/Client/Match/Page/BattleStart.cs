namespace project.game.page;

using Game.Spaces;
using Kiv;
using Kiv.Halvex;
using project.core.component;
using project.core.view;
using project.game.component;
using project.game.view;
using BattleView = project.game.view.BattleView;

/// <summary>From the loading cover to the first move: the ready sequence, the bars and cards of a match, and the first hints.</summary>
public sealed class BattleStart : BattlePart
{
    /// <summary>When the clock on screen began.</summary>
    [StateKey]
    private const string START_TIME = "startTime";

    /// <summary>The player has not finished the first lesson.</summary>
    [StateKey]
    private const string UNTAUGHT = "untaught";

    /// <summary>Only offline matches have one.</summary>
    private FirstMatch? _firstMatch;

    public BattleStart(SinglePage battle)
        : base(battle)
    {
        State[START_TIME] = -1;
        Page.On(CommonComponent.Event.LoadEnd, OnLoadEnd);
    }

    /// <summary>The loading cover has closed.</summary>
    private void OnLoadEnd()
    {
        if (IsMatch || IsRoomBattle || Tables.MapConfig is { ItemCardMode: true })
        {
            BattleView.Show();
            _firstMatch = IsOnline ? null : new();
            Page.Round("battleView", FitBattleView);
            if (BattleView.Instance?.GetCardHand() is { } hand)
                BindCardHand(hand);
        }
        if (ConnectManager.RoomService.HasReturned)
            OnReadyComplete();
        else
            BattleOverlay.ShowReady(IsMatch, OnReadyComplete, Get<BattleReport>().BuildConfig());
        Page.Trigger(CoreSystemEvent.GameReady);
        if (IsLesson)
        {
            Get<LessonTasks>().ShowLessonGuide();
            return;
        }
        State[UNTAUGHT] = !Profile.GetFinishedGuides().Contains(1);
        // Online, hints would be in the way of everybody but a newcomer whom a friend has brought.
        if (!IsOnline || State[UNTAUGHT].Flag)
            Guide.ShowGuide(Global.FirstBattleGuide, finish: () => Guide.ShowGuide(Global.AllOutGuide));
    }

    /// <summary>As a document it would lie above the pause panel.</summary>
    private void FitBattleView()
    {
        var isShown = State["handle"]["showMode"].Text != "machine" && !Get<BattleControls>().IsPaused;
        BattleView.SetVisible(isShown);
        // Its notes would lie over the talents.
        var isChoosing = Handle.Get<TalentChoice>().IsOpen;
        var isPlaying = State[START_GAME].Flag && !HasEnded && !Get<BattleNews>().IsBeaten;
        _firstMatch?.Update(isShown && !isChoosing && isPlaying);
    }

    private void OnReadyComplete()
    {
        State[START_TIME] = Page.time;
        Set(START_GAME, true);
        Get<FrameWatch>().Start();
        if (IsLesson)
            Get<LessonTasks>().ShowTask();
        Get<MapBriefing>().ShowGoal();
    }

    private void BindCardHand(CardHand hand)
    {
        var aiming = Handle.Get<Aiming>();
        hand.OnCardDown = aiming.AimCard;
        hand.OnCardDragging = () => Page.Trigger(CoreSystemEvent.SelectItemTarget);
        hand.OnCardRelease = aiming.DropCard;
        hand.OnCardCancel = () =>
        {
            aiming.CancelAim();
            Page.Trigger(CoreSystemEvent.CancelItemTarget);
        };
    }
}

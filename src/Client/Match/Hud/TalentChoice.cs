namespace project.game.component;

using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

/// <summary>Every new level owes the player a choice of talent cards.</summary>
public sealed class TalentChoice : HudPart
{
    /// <summary>The cards to choose from.</summary>
    [StateKey]
    public const string REFRESH_CARD_INFO = "refreshCardInfo";

    /// <summary>LEVEL_UP_SHOW: the choice waits behind its button. It is also the setting which says whether it may.</summary>
    [StateKey]
    private const string LEVEL_UP_SHOW = "levelUpShow",
        SELECT_CARD_NUMBER = "selectCardNumber",
        SELECT_CARD_SIMPLE_SHOW = "selectCardSimpleShow",
        SELECT_CARD_LIST = "selectCardList";

    [EventKey]
    private const string LEVEL_UP_HANDLE = "levelUpHandle",
        SHOW_SELECT_CARD = "showSelectCard";

    private bool _selectCardInFlight;

    /// <summary>The highest level that was announced. A catch-up plays all levels again.</summary>
    private int _announcedLevel;

    /// <summary>The talents that were owed when the choice was last opened or closed.</summary>
    private int _talentsOwed;

    /// <summary>What was last shown, until one of them is chosen: only a reroll deals others.</summary>
    private Json? _offer;

    public TalentChoice(HandleComponent hud)
        : base(hud)
    {
        Page.OnClick(LEVEL_UP_HANDLE, OpenDeferred);
        Page.OnEvent(LEVEL_UP_HANDLE, UIEvent.Close, Close);
        Page.OnEvent(SHOW_SELECT_CARD, UIEvent.Refresh, Reroll);
        Page.OnEvent(SHOW_SELECT_CARD, UIEvent.Click, (int index) => Choose(index));
    }

    public bool IsOpen => State[SELECT_CARD_SIMPLE_SHOW].Flag;

    public bool HasChosen => State[SELECT_CARD_LIST].Count > 0;

    /// <summary>Back behind its button.</summary>
    protected internal override void Close()
    {
        if (!IsOpen)
            return;
        State[LEVEL_UP_SHOW] = true;
        Set(SELECT_CARD_SIMPLE_SHOW, false);
    }

    /// <summary>A copy: the rows belong to the table, which outlives the match.</summary>
    public static Json AtLevel(Json card, int level)
    {
        var copy = card.Copy().With(CardInfo.Level, level);
        CardInfo.RefreshLevel(copy);
        return copy;
    }

    /// <summary>The player's talents, each once and in the order in which they were taken; the level is the number of copies.</summary>
    public static void ReadChosen(Action<Json> callback) =>
        PlayerRequest.GetPlayerCardList(cards =>
        {
            var talents = cards.GroupBy(card => card[CardInfo.Id].Text);
            callback(Json.List(talents.Select(copies => AtLevel(copies.First(), copies.Count()))));
        });

    protected internal override void OnPlayerInfo()
    {
        if (Hud.IsCatchingUp)
            return;
        var level = State[HandleComponent.SELF_INFO][SelfInfo.Level].Int;
        if (level > _announcedLevel)
            OnLevelUp(level);
        if (!_selectCardInFlight && CountOwed() != _talentsOwed)
            Offer(mayWait: true);
    }

    protected internal override void OnCaughtUp()
    {
        _selectCardInFlight = false;
        _offer = null;
        _announcedLevel = State[HandleComponent.SELF_INFO][SelfInfo.Level].Int;
        ShowChosen();
        Offer(mayWait: true);
    }

    /// <summary>
    /// Read from the match, not counted here, so that it stays right after lost commands or a catch-up.
    /// </summary>
    private static int CountOwed()
    {
        var hasTalents = Tables.MapConfig is not { CardDisabled: true };
        return hasTalents && PlayerService.single.GetCurrentPlayer() is { } player ? player.TalentsOwed : 0;
    }

    private void OnLevelUp(int level)
    {
        _announcedLevel = level;
        Play(SoundType.LevelUp);
        Page.Trigger(HandleComponent.Event.LevelUp);
    }

    /// <param name="mayWait">the player's setting, an open menu or the overview may keep the choice behind its button</param>
    private void Offer(bool mayWait)
    {
        _talentsOwed = CountOwed();
        Set(SELECT_CARD_NUMBER, _talentsOwed);
        if (_talentsOwed == 0)
            State.With(SELECT_CARD_SIMPLE_SHOW, false).With(LEVEL_UP_SHOW, false);
        if (_talentsOwed == 0 || IsOpen)
            return;
        var isInTheWay = Hud.Get<BuildMenu>().IsOpen || Hud.Get<Overview>().IsOpen;
        if (mayWait && (isInTheWay || Hud.Common.GetSetting(LEVEL_UP_SHOW).Text == "next"))
            State[LEVEL_UP_SHOW] = true;
        else
            Open();
    }

    private void OpenDeferred()
    {
        if (State[LEVEL_UP_SHOW].Flag && !IsOpen)
            Open();
    }

    private void Open()
    {
        Set(LEVEL_UP_SHOW, false);
        if (_offer is { } seen)
            Show(seen);
        else
            PlayerRequest.GetLevelUpCard(Show);
    }

    private void Show(Json offer)
    {
        // A map without cards, or all of them taken: an empty choice could never be closed.
        if (offer[RefreshCardInfo.List].Count == 0)
            State[SELECT_CARD_NUMBER] = 0;
        Set(SELECT_CARD_SIMPLE_SHOW, State[SELECT_CARD_NUMBER].Int > 0);
        if (!IsOpen)
            return;
        _offer = offer;
        CloseOthers();
        RenewOffer(REFRESH_CARD_INFO, offer);
        Page.Trigger(HandleComponent.Event.SelectCard);
    }

    private void Reroll()
    {
        int[] shown = [.. State[REFRESH_CARD_INFO][RefreshCardInfo.IdList].Select(id => id.Int)];
        PlayerRequest.RefreshLevelUpCard(shown, WhileAlive<Json>(Show));
    }

    private void Choose(int index)
    {
        if (_selectCardInFlight || IsOfferNew)
            return;
        _selectCardInFlight = true;
        var card = State[REFRESH_CARD_INFO][RefreshCardInfo.List][index][CardInfo.Id].Int;
        LogTools.Action(
            "[SelectCard] 点击 i={0} cardId={1} number(before)={2}",
            [index, card, State[SELECT_CARD_NUMBER]]
        );
        PlayerRequest.SelectCard(card, WhileAlive<bool>(OnChosen));
    }

    private void OnChosen(bool accepted)
    {
        _selectCardInFlight = false;
        if (!accepted)
            return;
        _offer = null;
        if (!Hud.Get<Dock>().IsOpen("card"))
            Hud.Guide?.AddBadge("select-card");
        State[SELECT_CARD_SIMPLE_SHOW] = false;
        Offer(mayWait: false);
        ShowChosen();
    }

    private void ShowChosen() => ReadChosen(chosen => State[SELECT_CARD_LIST] = chosen);
}

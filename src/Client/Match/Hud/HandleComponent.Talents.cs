namespace project.game.component;

using Game.Defines;
using Hexmarch;
using Kiv;
using project.game.define;
using project.game.request;

// Every new level owes the player a choice of talent cards. Also the catalogues of talents, badges and items.
public sealed partial class HandleComponent
{
    private bool _selectCardInFlight;

    /// <summary>The highest level that was announced. A catch-up plays all levels again.</summary>
    private int _announcedLevel;

    /// <summary>The talents that were owed when the choice was last opened or closed.</summary>
    private int _talentsOwed;

    private void InitTalents()
    {
        Page.OnClick(Keys.LevelUpHandle, OpenDeferredChoice);
        Page.OnEvent(Keys.LevelUpHandle, UIEvent.Close, PutChoiceOff);
        Page.OnEvent(Keys.ShowSelectCard, UIEvent.Refresh, RerollCards);
        Page.OnEvent(Keys.ShowSelectCard, UIEvent.Click, (int index) => ChooseCard(index));
        BindCatalogue(Keys.ShowCardInfo, Keys.CardList, Keys.CardShow, ReadCards);
        BindCatalogue(Keys.ShowInstallInfo, Keys.InstallList, Keys.InstallShow, PlayerRequest.GetInstallList);
        BindCatalogue(Keys.ShowUseInfo, Keys.UseList, Keys.UseShow, PlayerRequest.GetUseList);
    }

    private void OnPlayerInfo(Json player)
    {
        var before = state[Keys.SelfInfo];
        SetPlayerInfo(player);
        if (!_isCatchingUp && player[SelfInfo.Level].Int > _announcedLevel)
            OnLevelUp(player[SelfInfo.Level].Int);
        if (!_isCatchingUp && !_selectCardInFlight && TalentsOwed() != _talentsOwed)
            OfferTalents(mayWait: true);

        // Experience and score change with every hit and show in one place. These show all over the HUD.
        Field[] shared = [SelfInfo.Gold, SelfInfo.MachineTypeMap, SelfInfo.HeroNumber, SelfInfo.Build];
        var isShared = shared.Any(field => !player[field].SameAs(before[field]));
        Page.RefreshChildUI(isShared ? COMPONENT_KEY : RefreshValue);
    }

    /// <summary>
    /// Read from the match, not counted here, so that it stays right after lost commands or a catch-up.
    /// </summary>
    private static int TalentsOwed()
    {
        var hasTalents = GameCoreManager.single.MapConfig is not { CardDisabled: true };
        return hasTalents && PlayerService.single.GetCurrentPlayer() is { } player ? player.TalentsOwed : 0;
    }

    private void OnLevelUp(int level)
    {
        _announcedLevel = level;
        Play(SoundType.LevelUp);
        Page.Trigger(Event.LevelUp);
    }

    /// <param name="mayWait">the player's setting or an open menu may keep the choice behind its button</param>
    private void OfferTalents(bool mayWait)
    {
        _talentsOwed = TalentsOwed();
        Set(Keys.SelectCardNumber, _talentsOwed);
        if (_talentsOwed == 0)
            state.With(Keys.SelectCardSimpleShow, false).With(Keys.LevelUpShow, false);
        if (_talentsOwed == 0 || state[Keys.SelectCardSimpleShow].Flag)
            return;
        if (mayWait && (IsMenuOpen || Common.GetSetting(Keys.LevelUpShow).Text == "next"))
            state[Keys.LevelUpShow] = true;
        else
            OpenChoice();
    }

    private void OpenDeferredChoice()
    {
        if (state[Keys.LevelUpShow].Flag && !state[Keys.SelectCardSimpleShow].Flag)
            OpenChoice();
    }

    /// <summary>Back behind its button, where something else needs the room.</summary>
    private void DeferChoice()
    {
        if (state[Keys.SelectCardSimpleShow].Flag)
            state.With(Keys.SelectCardSimpleShow, false).With(Keys.LevelUpShow, true);
    }

    private void PutChoiceOff()
    {
        DeferChoice();
        Page.RefreshUI();
    }

    private void OpenChoice()
    {
        Set(Keys.LevelUpShow, false);
        PlayerRequest.GetLevelUpCard(ShowOffer);
    }

    private void ShowOffer(Json offer)
    {
        // A map without cards, or all of them taken: an empty choice could never be closed.
        if (offer[RefreshCardInfo.List].Count == 0)
            state[Keys.SelectCardNumber] = 0;
        Set(Keys.SelectCardSimpleShow, state[Keys.SelectCardNumber].Int > 0);
        if (!state[Keys.SelectCardSimpleShow].Flag)
            return;
        // They would lie over the talents.
        CloseMenu();
        state.With(Keys.RefreshCardInfo, offer).With(Keys.ShopShow, false).With(Keys.InstallBuyShow, false);
        Page.RefreshUI();
        Page.Trigger(Event.SelectCard);
    }

    private void RerollCards()
    {
        int[] shown = [.. state[Keys.RefreshCardInfo][RefreshCardInfo.IdList].Select(id => id.Int)];
        PlayerRequest.RefreshLevelUpCard(shown, WhileAlive<Json>(ShowOffer));
    }

    private void ChooseCard(int index)
    {
        if (_selectCardInFlight)
            return;
        _selectCardInFlight = true;
        var card = state[Keys.RefreshCardInfo][RefreshCardInfo.List][index][CardInfo.Id].Int;
        LogTools.Action(
            "[SelectCard] 点击 i={0} cardId={1} number(before)={2}",
            [index, card, state[Keys.SelectCardNumber]]
        );
        PlayerRequest.SelectCard(card, WhileAlive<bool>(OnCardChosen));
    }

    private void OnCardChosen(bool accepted)
    {
        _selectCardInFlight = false;
        if (!accepted)
            return;
        if (state[Keys.ModeActionType].Text != "card")
            Guide?.AddBadge("select-card");
        state[Keys.SelectCardSimpleShow] = false;
        OfferTalents(mayWait: false);
        ReadChosenCards();
    }

    private void ReadChosenCards()
    {
        PlayerRequest.GetPlayerCardList(chosen =>
            state[Keys.SelectCardList] = Json.List(
                chosen.GroupBy(card => card[CardInfo.Id].Text).Select(same => AtLevel(same.First(), same.Count()))
            )
        );
    }

    private static void ReadCards(Action<Json> callback) =>
        PlayerRequest.GetCardList(cards => callback(Json.List(cards.Select(card => AtLevel(card, 0)))));

    /// <summary>A copy: the rows belong to the table, which outlives the match.</summary>
    private static Json AtLevel(Json card, int level)
    {
        var copy = card.Copy().With(CardInfo.Level, level);
        CardInfo.RefreshLevel(copy);
        return copy;
    }

    private void BindCatalogue(string eventKey, string listKey, string showKey, Action<Action<Json>> read)
    {
        Page.OnClick(
            eventKey,
            () =>
            {
                ReadOnce(listKey, read);
                state[Keys.ChooseIndex] = 0;
                Set(showKey, true);
            }
        );
        Page.OnEvent(eventKey, UIEvent.Select, (int index) => Set(Keys.ChooseIndex, index));
        Page.OnEvent(eventKey, UIEvent.Close, () => Set(showKey, false));
    }

    private void ReadOnce(string stateKey, Action<Action<Json>> read)
    {
        if (!state.Has(stateKey))
            read(value => state[stateKey] = value);
    }
}

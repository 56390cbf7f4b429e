namespace project.game.component;

using Game.Defines;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.define;

// View modes, drag modes, the minimap, and the floating messages of the HUD.
public sealed partial class HandleComponent
{
    private const string DefaultView = "default";
    private const string TableView = "table";

    /// <summary>
    /// The HUD empties the message lists as it shows them. While it is hidden, only the latest are kept.
    /// </summary>
    private const int MostNews = 20;

    /// <summary>Experience and score come with every hit. They are added up for so long, and shown as one number.</summary>
    private const float GainSeconds = 0.7f;

    /// <summary>The gains without a cell that wait to be shown, by their list.</summary>
    private readonly Dictionary<string, int> _gainSums = [];

    /// <summary>A drag on the map is under way.</summary>
    private bool drag;

    private void InitView()
    {
        Page.Receive(CoreSystemMessage.DragStart, OnDragStart);
        Page.Receive(CoreSystemMessage.DragEnd, OnDragEnd);
        Page.Receive(CoreSystemMessage.Click, OnMapClick);
        Page.Receive(CoreSystemMessage.ChangeMove, CloseMenu);
        Page.Receive(CoreSystemMessage.ChangeMode, (string mode) => OnViewChanged(mode));
        Page.Receive(CoreSystemMessage.SelectBuild, (Json _) => Set(Keys.HasGrouped, true));
        Page.OnEvent(Keys.TableDragHandle, UIEvent.Enter, () => Page.Trigger(CoreSystemEvent.DragCancel, true));
        Page.OnEvent(Keys.TableDragHandle, UIEvent.Exit, () => Page.Trigger(CoreSystemEvent.DragCancel, false));

        Page.OnClick(Keys.ChangeMode, (string mode) => ChangeView(mode));
        Page.OnEvent(Keys.ChangeMode, UIEvent.Switch, SwitchView);
        Page.OnEvent(Keys.ShowChangeMode, UIEvent.Click, () => Set(Keys.ChangeModeShow, true));
        Page.OnEvent(Keys.ShowChangeMode, UIEvent.Close, () => Set(Keys.ChangeModeShow, false));
        Page.OnClick(Keys.ChooseHandleModel, (string model) => FlipDragModel(model));
        Page.OnClick(Keys.TableMode, (string mode) => ChangeTableMode(mode));
        Page.OnEvent(Keys.FormationHandle, UIEvent.Switch, (string formation) => SwitchFormation(formation));
        Page.OnEvent(Keys.ChangeShowType, UIEvent.Switch, SwitchColours);
        Page.OnClick(Keys.ModeActionHandle, (string panel) => TogglePanel(panel));

        Page.OnEvent(Keys.MiniMapHandle, UIEvent.Show, () => ShowMiniMap(true));
        Page.OnEvent(Keys.MiniMapHandle, UIEvent.Hide, () => ShowMiniMap(false));
        Page.OnEvent(Keys.MiniMapHandle, UIEvent.Open, () => ScaleMiniMap(2));
        Page.OnEvent(Keys.MiniMapHandle, UIEvent.Close, () => ScaleMiniMap(1));
    }

    private void OnDragStart()
    {
        drag = true;
        CloseMenu();
    }

    private void OnDragEnd()
    {
        drag = false;
        state[Keys.OrderDrag] = false;
        Set(Keys.SelectTarget, false);
        // The cancel area goes with the drag, so the pointer never leaves it.
        Page.Trigger(CoreSystemEvent.DragCancel, false);
    }

    private void OnMapClick()
    {
        CloseMenu();
        Play(SoundType.Click);
    }

    private void OnViewChanged(string mode)
    {
        Set(Keys.ShowMode, mode);
        SendDragModel();
    }

    private void SwitchView() =>
        ChangeView(
            state[Keys.ShowMode].Text switch
            {
                DefaultView => TableView,
                TableView => DefaultView,
                var other => other,
            }
        );

    private void ChangeView(string mode)
    {
        Set(Keys.ShowMode, mode);
        CacheTools.SetVal("SHOW-USER-MODE", mode, player: false);
        if (mode is not (DefaultView or TableView))
            return;
        Page.Trigger(CoreSystemEvent.ChangeMode, mode);
        if (mode == TableView)
        {
            ClosePanels();
            Page.Trigger(CoreSystemEvent.ChangeTableMode, state[Keys.TableMode].Text);
        }
        SendDragModel();
    }

    /// <summary>Whoever asks for the whole land wants to see it.</summary>
    private void ClosePanels()
    {
        DeferChoice();
        state[Keys.InstallBuyShow] = false;
        Set(Keys.ShopShow, false);
    }

    public void TurnRouteOff()
    {
        if (state[Keys.HandleModelContinuous].Flag)
            FlipDragModel("continuous");
    }

    private void FlipDragModel(string model)
    {
        if (model == "multiple")
            Set(Keys.HandleModelMultiple, !state[Keys.HandleModelMultiple].Flag);
        else if (model == "continuous")
            Set(Keys.HandleModelContinuous, !state[Keys.HandleModelContinuous].Flag);
        CacheTools.SetVal(StoredMultiple, state[Keys.HandleModelMultiple].Flag, player: false);
        CacheTools.SetVal(StoredContinuous, state[Keys.HandleModelContinuous].Flag, player: false);
        SendDragModel();
    }

    /// <summary>No paths are drawn in the table view.</summary>
    private void SendDragModel()
    {
        Page.Trigger(CoreSystemEvent.Multiple, state[Keys.HandleModelMultiple].Flag);
        Page.Trigger(CoreSystemEvent.Continuous, state[Keys.HandleModelContinuous].Flag && !IsTableView);
    }

    private void ChangeTableMode(string mode)
    {
        Set(Keys.TableMode, mode);
        CacheTools.SetVal(StoredTableMode, mode, player: false);
        Page.Trigger(CoreSystemEvent.ChangeTableMode, mode);
    }

    private bool RequireFormations()
    {
        if (state[Keys.TableMode].Text == "team")
            return true;
        Toast.Warn("需要切换到编组才能操作");
        return false;
    }

    private void SwitchFormation(string formation)
    {
        if (!RequireFormations())
            return;
        Page.Trigger(CoreSystemEvent.SwitchFormation, formation);
        Set(Keys.FormationKey, formation);
    }

    private void SwitchColours()
    {
        var colours = state[Keys.ShowType].Text == "player" ? "relation" : "player";
        Set(Keys.ShowType, colours);
        CacheTools.SetVal("SHOW-USER-TYPE", colours, player: false);
        Page.Trigger(CoreSystemEvent.ChangeShowType, colours);
    }

    private void TogglePanel(string panel)
    {
        var opens = state[Keys.ModeActionType].Text != panel;
        Set(Keys.ModeActionType, opens ? panel : "");
        if (opens)
            Guide?.ClearBadge($"select-{panel}");
    }

    private void ShowMiniMap(bool show)
    {
        Set(Keys.MiniMapShow, show);
        CacheTools.SetVal(StoredMiniMap, show, player: false);
    }

    private void ScaleMiniMap(int scale)
    {
        Set(Keys.MiniMapScale, scale);
        Page.Trigger(CoreSystemEvent.ChangeMiniMapScale, (float)scale);
    }

    private void OnGain(Json gain)
    {
        if (_isCatchingUp || state[Keys.ShowMode].Text != DefaultView)
            return;
        // The card hand shows changes of gold itself.
        var list = gain[ChangeMessageInfo.Type].Text switch
        {
            "score" => Keys.ChangeMessageScoreList,
            "exp" => Keys.ChangeMessageExpList,
            "gold" when GameCoreManager.single.MapConfig?.ItemCardMode != true => Keys.ChangeMessageGoldList,
            _ => null,
        };
        if (list is null)
            return;
        if (gain[ChangeMessageInfo.Position].Text != "")
            AddNews(list, gain, RefreshValue);
        else if (_gainSums.TryAdd(list, gain[ChangeMessageInfo.Value].Int))
            GameCenter.single.WaitSeconds(GainSeconds, () => ShowSum(list, gain));
        else
            _gainSums[list] += gain[ChangeMessageInfo.Value].Int;
    }

    private void ShowSum(string list, Json firstGain)
    {
        if (_gainSums.Remove(list, out var sum) && sum != 0 && !_isDestroyed)
            AddNews(list, firstGain.With(ChangeMessageInfo.Value, $"{sum:+0;-0}"), RefreshValue);
    }

    private void OnEventMessage(Json message)
    {
        AddNews(Keys.EventMessageList, message, RefreshEvent);
        var isOwn = message[EventMessageInfo.OriginColor].Text == $"Player{Game.Global.identity}";
        var hasLeft = message[EventMessageInfo.Type].Text == "leave";
        if ((hasLeft || message[EventMessageInfo.Type].Text == "giveUp") && !isOwn)
            OnSurrender(message[EventMessageInfo.Origin].Text, hasLeft);
    }

    private void AddNews(string listKey, Json news, string refreshKey)
    {
        var list = state[listKey];
        list.Add(news);
        if (list.Count > MostNews)
            list.RemoveAt(0);
        Page.RefreshChildUI(refreshKey);
    }
}

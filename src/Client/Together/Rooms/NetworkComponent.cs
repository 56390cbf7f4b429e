namespace project.game.component;

using Hexmarch;
using Hexmarch.Backend;
using Kiv;
using Kiv.Halvex.Network;
using project.core.component;
using project.core.view;

/// <summary>A zone with the delay to its best server, in milliseconds; -1 when it cannot be reached.</summary>
public static class NetworkInfo
{
    public const string UI_KEY = "NetworkInfo";
    public const string UI_LABEL = "网络信息";

    public static readonly FieldList fields = new();
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Signal = fields.Float("signal", "信号");
    public static readonly Field Select = fields.Boolean("select", "选择");
}

/// <summary>
/// Holds the zones and the connection to the chosen zone's centre, for the whole run. Rooms and matchmaking call
/// <see cref="Open"/> before they use the centre, and <see cref="Close"/> when they are done. Rooms can use the local
/// network in its place, which needs neither a server nor an account.
/// </summary>
public sealed class NetworkComponent : SharedComponent
{
    public const string COMPONENT_KEY = "Network";

    [StateKey]
    private const string LIST = "list",
        CURRENT = "current",
        IS_CONNECT = "isConnect",
        IS_OPEN = "isOpen",
        IS_LOCAL = "isLocal",
        HAS_CABLE = "hasCable";

    private bool _waitingZone,
        _isCovered;

    /// <summary>The scene needs no line any more, so a broken one does not cover it.</summary>
    private bool _isIdle;
    private Action? _openCallback;

    public NetworkComponent(BasePage page)
        : base(
            page,
            COMPONENT_KEY,
            Json.Object()
                .With(LIST, Json.List())
                .With(CURRENT, Json.Object())
                .With(IS_CONNECT, false)
                .With(IS_OPEN, false)
                .With(IS_LOCAL, false)
                .With(HAS_CABLE, true)
        ) => Register();

    public bool IsConnect => State[IS_CONNECT].Flag;

    /// <summary>An attempt has begun, and has neither failed nor been closed.</summary>
    private bool IsOpen => State[IS_OPEN].Flag;

    /// <summary>What is opened is the local network.</summary>
    public bool IsLocal => State[IS_LOCAL].Flag;

    /// <summary>Returns the shared instance, attached to this page.</summary>
    public static NetworkComponent Of(BasePage page) =>
        GlobalComponentManager.single.GetOrCreate<NetworkComponent>(page) ?? new(page);

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(NetworkComponent), COMPONENT_KEY, isGlobal: true);
        Define.AddRef(COMPONENT_KEY, CURRENT, "当前网络", NetworkInfo.fields);
        Define.AddRef(NetworkInfo.UI_KEY, NetworkInfo.UI_LABEL, NetworkInfo.fields);
    }

    public override void OnPage(BasePage page)
    {
        base.OnPage(page);
        _isIdle = false;
    }

    public override void OnInit()
    {
        Page.Receive(SystemMessage.ZoneList, (Json zones) => Set(LIST, zones));
        Page.Receive(SystemMessage.ZoneInfo, (Json zone) => OnZoneChosen(zone));
        Page.Receive(SystemMessage.CenterConnectSuccess, OnConnected);
        Page.Receive(SystemMessage.CenterConnectFail, (string error) => OnConnectFailed(error));
        Page.Receive(OnlineMessage.CenterReplaced, OnReplaced);
        Page.Receive(SystemMessage.CenterReconnecting, OnReconnecting);
        Page.Receive(SystemMessage.CenterReconnectSuccess, () => EndReconnect(Message.ReconnectSuccess));
        Page.Receive(SystemMessage.CenterReconnectFail, OnReconnectFailed);
        Page.On(Event.Open, () => Open(null, showLoading: true));
        Page.On(Event.Close, Close);
        Page.On(Event.Query, () => Page.Trigger(SystemEvent.QueryZone));
    }

    /// <summary>
    /// Calls back once the centre is connected. Of several callbacks that wait, only the last runs, and after a failure
    /// none: the page then gets <see cref="Message.ConnectFail"/>.
    /// </summary>
    public void Open(Action? callback, bool showLoading)
    {
        var hasZone = ZoneLatencyService.BestZone is not null;
        LogTools.Action(
            "[NetworkComponent] Open: IsConnect={0}, _isOpen={1}, BestZone={2}",
            [IsConnect, IsOpen, hasZone]
        );
        if (IsLocal)
            LookForCable();
        if (IsConnect)
        {
            LogTools.Action("[NetworkComponent] Already connected, invoke callback");
            callback?.Invoke();
            return;
        }
        if (showLoading)
            LoadingOverlay.Show(cancel: CancelOpening);
        _openCallback = callback;
        if (IsOpen)
            return;

        Set(IS_OPEN, true);
        if (IsLocal)
        {
            Page.Trigger(OnlineEvent.LocalConnect);
            return;
        }
        _waitingZone = !hasZone;
        if (hasZone)
        {
            LogTools.Action("[NetworkComponent] BestZone ready, CenterConnect");
            Page.Trigger(SystemEvent.CenterConnect);
        }
        else
        {
            LogTools.Action("[NetworkComponent] BestZone is null, QueryZone first");
            Page.Trigger(SystemEvent.QueryZone);
        }
    }

    public void Close()
    {
        ForgetAttempt();
        Page.Trigger(SystemEvent.CenterDisconnect);
        // No outcome of the reconnect will come.
        if (_isCovered)
            HideOverlayThen(null);
    }

    /// <summary>
    /// Until the scene ends, the connection is restored without covering the screen: the battle is over, and nothing there needs it.
    /// </summary>
    public void RestoreQuietly()
    {
        _isIdle = true;
        if (_isCovered)
            HideOverlayThen(null);
    }

    /// <summary>Chooses between the local network and the centre. The other one is closed.</summary>
    public void Use(bool isLocal)
    {
        if (isLocal == IsLocal)
            return;
        if (IsOpen)
            Close();
        Set(IS_LOCAL, isLocal);
    }

    /// <summary>Whether this device is in any network, for the screen.</summary>
    public void LookForCable() => State[HAS_CABLE] = LocalAddresses.HasNetwork();

    public Json GetList() => State[LIST];

    /// <summary>The position of the zone in use; -1 without one.</summary>
    public int GetSelectedIndex()
    {
        var name = State[CURRENT][NetworkInfo.Name].Text;
        return name == "" ? -1 : GetList().ToList().FindIndex(zone => zone[NetworkInfo.Name].Text == name);
    }

    public void SwitchNetwork(int index)
    {
        var chosen = GetList()[index];
        if (!chosen.Exists || chosen[NetworkInfo.Select].Flag)
            return;
        foreach (var zone in GetList())
            zone[NetworkInfo.Select] = ReferenceEquals(zone, chosen);
        Page.Trigger(SystemEvent.SetZone, chosen[NetworkInfo.Name].Text);
        Page.Trigger(SystemEvent.CenterSwitchConnect);
    }

    private void OnZoneChosen(Json zone)
    {
        Set(CURRENT, zone);
        if (!_waitingZone)
            return;
        _waitingZone = false;
        LogTools.Action("[NetworkComponent] ZoneInfo ready, CenterConnect");
        Page.Trigger(SystemEvent.CenterConnect);
    }

    private void CancelOpening()
    {
        OnConnectFailed("TIME_OUT");
        PendingRequests.GiveUp();
    }

    private void OnConnected()
    {
        var callback = _openCallback;
        _openCallback = null;
        State[IS_CONNECT] = true;
        // Also when the player has read already that it cannot be reached.
        State[IS_OPEN] = true;
        Page.Send(Message.ConnectSuccess);
        HideOverlayThen(callback);
    }

    private void OnConnectFailed(string error)
    {
        // The player has cancelled it, or has gone to the local network while the centre did not answer.
        if (!IsOpen || (IsLocal && IsConnect))
            return;
        ForgetAttempt();
        // The next attempt measures the zones again.
        ZoneLatencyService.BestZone = null;
        Page.Send(Message.ConnectFail);
        var reason = CommonComponent.ErrorText(error);
        HideOverlayThen(() => Toast.Error(Localization.Pair(Texts.Translate("连接失败"), Texts.Translate(reason))));
    }

    /// <summary>
    /// The player has come to the centre on another device, and that one stays. Coming back would throw it out in turn.
    /// </summary>
    private void OnReplaced()
    {
        Close();
        Page.Send(Message.Replaced);
        HideOverlayThen(() => ConfirmDialog.Alert("其他地方登陆标题", "ONLINE_ELSEWHERE"));
    }

    private void OnReconnecting()
    {
        Page.Send(Message.Reconnecting);
        Page.Sync(() =>
        {
            // The page may have closed the connection meanwhile.
            if (!IsOpen || _isIdle)
                return;
            _isCovered = true;
            LoadingOverlay.Show("ONLINE_RECONNECTING");
        });
    }

    private void OnReconnectFailed()
    {
        ForgetAttempt();
        EndReconnect(Message.ReconnectFail);
    }

    private void EndReconnect(SystemValue outcome)
    {
        Page.Send(outcome);
        HideOverlayThen(() => Page.Trigger(SystemEvent.QueryZone));
    }

    private void ForgetAttempt()
    {
        State[IS_OPEN] = false;
        _waitingZone = false;
        _openCallback = null;
        State[IS_CONNECT] = false;
    }

    private void HideOverlayThen(Action? then) =>
        Page.Sync(() =>
        {
            _isCovered = false;
            LoadingOverlay.Hide();
            then?.Invoke();
            Page.RefreshUI();
        });

    private void Set(string key, Json value)
    {
        State[key] = value;
        Page.RefreshUI();
    }

    /// <summary>Requests that a page may raise.</summary>
    public static class Event
    {
        public static readonly SystemValue Open = SystemValue.Gain;
        public static readonly SystemValue Close = SystemValue.Gain;
        public static readonly SystemValue Query = SystemValue.Gain;
    }

    /// <summary>Messages for the page. The room component handles the first two and forwards them as its own.</summary>
    public static class Message
    {
        public static readonly SystemValue ConnectSuccess = SystemValue.Gain;
        public static readonly SystemValue ConnectFail = SystemValue.Gain;
        public static readonly SystemValue Reconnecting = SystemValue.Gain;
        public static readonly SystemValue ReconnectSuccess = SystemValue.Gain;
        public static readonly SystemValue ReconnectFail = SystemValue.Gain;

        /// <summary>The player is at the centre on another device. The player has been told.</summary>
        public static readonly SystemValue Replaced = SystemValue.Gain;
    }
}

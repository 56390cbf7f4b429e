namespace Game;

/// <summary>
/// Who makes the frames. A client that the room names its master takes over and then produces; before the match it produces at once.
/// A master whose line was broken is a client again.
/// </summary>
public partial class PlayGameCore
{
    private enum Role
    {
        /// <summary>Plays the room's frames. A spectator does so too.</summary>
        Client,

        /// <summary>
        /// The new master. The old one's last frames may still be in transit, so it plays them as a client and starts producing after
        /// a timeout. Commands that arrive meanwhile are held for its first frame.
        /// </summary>
        TakingOver,

        /// <summary>Makes the frames, for a room or offline.</summary>
        Producing,
    }

    /// <summary>Seconds without a new frame after which a new master assumes it has all frames of the old one.</summary>
    private const float TakeOverTimeout = 1;
    private const float MaxTakeOverStep = 0.2f;
    private const int MaxHeldActions = 1024;

    /// <summary>
    /// Guards the fields below: the network thread brings the news while the main thread takes over. The frame thread needs it to queue
    /// commands, so never wait for a frame while holding it.
    /// </summary>
    private readonly Lock _roleChange = new();
    private readonly Queue<PlayerAction> _heldActions = [];
    private volatile Role _role = Role.Producing;

    /// <summary>The frames before it are those of another master.</summary>
    private volatile int _firstOwnFrame;
    private float _sinceLastFrame;

    /// <summary>Also while it takes over.</summary>
    public bool Master => _role != Role.Client;

    private void SetRole(Role role)
    {
        lock (_roleChange)
        {
            SyncModule.master = role != Role.Client;
            _serverAiModule?.master = role != Role.Client;
            _role = role;
            _sinceLastFrame = 0;
        }
    }

    /// <summary>This peer becomes the master.</summary>
    public void OnMasterSwitch()
    {
        var isWaiting = IsWaiting;
        SetRole(isWaiting ? Role.Producing : Role.TakingOver);
        InvokeCallback(callback => callback.OnMasterSwitch());
        if (!isWaiting)
            SyncModule.RequestMissingFrames(_inbox.Next);
        else if (AwaitsClients())
            SyncModule.Connect();
        else
            StartForAll();
    }

    /// <summary>
    /// A master that was disconnected has played frames that nobody else has. It catches up from the room's frames as a
    /// client. If the room makes it master again, <see cref="OnMasterSwitch"/> follows.
    /// </summary>
    public void OnReconnect()
    {
        if (IsOver)
            return;
        if (Master && IsWaiting)
        {
            SyncModule.ConnectAll();
            SetRole(Role.Client);
        }
        else if (Master)
        {
            HandleAllFrame(Array.Empty<object?>());
        }
        InvokeCallback(callback => callback.OnReconnect());
    }

    private void TakeOver(float deltaTime)
    {
        lock (_roleChange)
        {
            if (_role != Role.TakingOver || _phase != Phase.Playing || !_inbox.IsOpen)
                return;
            // A long update is capped: after a stall, the room's messages may still be unread.
            _sinceLastFrame += Math.Min(deltaTime, MaxTakeOverStep);
            if (_sinceLastFrame < TakeOverTimeout)
                return;
            _firstOwnFrame = _inbox.Next;
            if (_firstOwnFrame > 0)
                Frames.ContinueFrame();
            _role = Role.Producing;
            while (_heldActions.TryDequeue(out var action))
                AddToFrame(action);
        }
        // The old master has left before the first frame.
        if (_firstOwnFrame == 0)
            StartFrames();
    }

    /// <summary>Queues a command for the next frame that this peer produces.</summary>
    private void Queue(PlayerAction action)
    {
        lock (_roleChange)
        {
            if (_role != Role.TakingOver)
                AddToFrame(action);
            else if (_heldActions.Count < MaxHeldActions)
                _heldActions.Enqueue(action);
        }
    }

    /// <summary>A new master can tell only now what the old one's frames have had.</summary>
    private void AddToFrame(PlayerAction action)
    {
        if (!_online || action.clientId == "" || _gate.Take(action, Frames.Times))
            Frames.AddAction(action.ToObject());
    }
}

namespace Game;

/// <summary>
/// Who makes the frames. One peer of a room does, its master, and the others play them. When the master leaves or falls silent, the room
/// names another one. Offline, this peer is the master all the time.
/// <para>The network thread brings that news. The main thread makes the frames, so a new master begins there.</para>
/// </summary>
public partial class PlayGameCore
{
    private enum Role
    {
        /// <summary>Plays the room's frames. A spectator does so too.</summary>
        Client,

        /// <summary>
        /// The new master. It still plays the room's frames, since the others may have some of the old master's that it has missed.
        /// Commands wait for its first own frame.
        /// </summary>
        TakingOver,

        /// <summary>Makes the frames.</summary>
        Producing,
    }

    /// <summary>A new master asks again and again what it has missed, since the question or the answer may be lost.</summary>
    private const float SecondsBetweenQuestions = 1;
    private const int MaxHeldActions = 1024;
    private float _untilQuestion;

    /// <summary>
    /// Guards the fields below. The frame thread needs it to queue commands, so never wait for a frame while holding it.
    /// </summary>
    private readonly Lock _roleChange = new();
    private readonly Queue<PlayerAction> _heldActions = [];
    private volatile Role _role = Role.Producing;

    /// <summary>The frames before it are those of other masters. The room tells a new master how many these are.</summary>
    private volatile int _firstOwnFrame;

    /// <summary>Also while it takes over.</summary>
    public bool Master => _role != Role.Client;

    private void SetRole(Role role)
    {
        lock (_roleChange)
        {
            SyncModule.master = role != Role.Client;
            _serverAiModule?.master = role != Role.Client;
            _role = role;
            _firstOwnFrame = role == Role.Producing ? 0 : int.MaxValue;
        }
    }

    /// <summary>This peer becomes the master.</summary>
    public void OnMasterSwitch()
    {
        SetRole(Role.TakingOver);
        InvokeCallback(callback => callback.OnMasterSwitch());
    }

    /// <summary>
    /// A master that was disconnected has played frames that nobody else has. It catches up from the room's frames as a
    /// client. If the room makes it master again, <see cref="OnMasterSwitch"/> follows.
    /// </summary>
    public void OnReconnect()
    {
        if (IsOver)
            return;
        SyncModule.ConnectAll();
        if (Master && !IsWaiting)
            HandleAllFrame(Array.Empty<object?>());
        SetRole(Role.Client);
        InvokeCallback(callback => callback.OnReconnect());
    }

    /// <summary>The room has only so many frames.</summary>
    public void HandleFrameCount(int count)
    {
        lock (_roleChange)
        {
            if (_role == Role.TakingOver)
                _firstOwnFrame = count;
        }
    }

    /// <summary>
    /// A new master asks the room for the frames that it has missed, until it has all. If it guessed, it would fight another battle than
    /// those who have more.
    /// </summary>
    private void TakeOver(float deltaTime)
    {
        var hasWorld = IsWaiting || (_phase == Phase.Playing && _inbox.IsOpen);
        if (_role != Role.TakingOver || !hasWorld)
        {
            _untilQuestion = 0;
            return;
        }
        if (_inbox.Next == _firstOwnFrame)
        {
            Produce();
            return;
        }
        _untilQuestion -= deltaTime;
        if (_untilQuestion > 0)
            return;
        _untilQuestion = SecondsBetweenQuestions;
        SyncModule.RequestMissingFrames(_inbox.Next);
    }

    private void Produce()
    {
        lock (_roleChange)
        {
            // The role may be lost again by now.
            if (_inbox.Next != _firstOwnFrame)
                return;
            if (_firstOwnFrame > 0)
                Frames.ContinueFrame();
            _role = Role.Producing;
            while (_heldActions.TryDequeue(out var action))
                AddToFrame(action);
        }
        if (_firstOwnFrame > 0)
            return;
        // The old master has left before the first frame.
        if (!IsWaiting)
            StartFrames();
        else if (AwaitsClients())
            SyncModule.Connect();
        else
            StartForAll();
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

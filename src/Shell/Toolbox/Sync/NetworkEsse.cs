namespace Kiv.Halvex.Logic;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>
/// This client's record of one networked object. Its owner is the player it belongs to, its agent's client drives it,
/// and its observer's client reports its data. Entities are pooled: drop yours when it is destroyed.
/// </summary>
public sealed partial class NetworkEsse : SyncedEntity
{
    private static readonly Queue<NetworkEsse> Pool = [];

    private bool _isInitSync;

    private NetworkEsse() { }

    /// <summary>The network id; until the server has given one, the local id.</summary>
    public uint Id { get; internal set; }

    /// <summary>A number of the game's own that travels with the position.</summary>
    public byte Level { get; set; }

    /// <summary>As last sent or received. Its height does not travel.</summary>
    public Vector3 position { get; set; }

    public GamePlayer? owner { get; private set; }
    public GamePlayer? agent { get; private set; }
    public GamePlayer? observe { get; private set; }

    /// <summary>The master that this entity belongs to.</summary>
    public NetworkEsse? belong { get; private set; }

    public bool IsOwner { get; private set; }
    public bool IsAgent { get; private set; }
    public bool IsObserve { get; private set; }
    public bool IsBind => SyncService.bindEsse == this;

    public InitSyncListener initbehaviour { get; private set; } = null!;
    public Synchronization syncMode { get; private set; }
    public SceneObject? syncSceneObject { get; private set; }

    /// <summary>The object whose message methods are called.</summary>
    public object? syncObject { get; private set; }

    public Entity syncEntity { get; private set; }
    public bool syncEntityOn => syncEntity != Entity.Null;

    /// <summary>The world of the linked entity; null without one, or when that has ended.</summary>
    internal EntityWorld? LinkedWorld =>
        SyncService.EntityWorld is { } world && world.Exists(syncEntity) ? world : null;

    internal bool IsReleased { get; private set; }

    /// <summary>It was destroyed while it waited for its network id, which the server needs to destroy it.</summary>
    internal bool IsUnwanted { get; set; }

    public void Sync(Synchronization mode, object syncObject, SceneObject? sceneObject)
    {
        syncMode = mode;
        this.syncObject = syncObject;
        syncSceneObject = sceneObject;
        messageCache = Proxy.parseObjectMessage(syncObject.GetType());
    }

    /// <summary>Links an entity of the entity world, which then carries the id and the local player's roles.</summary>
    public void SyncEntity(Entity entity) => syncEntity = entity;

    public object? GetSyncObject() => syncObject;

    public bool isExcuter(MessageExcuter me) =>
        me switch
        {
            MessageExcuter.Owner => IsOwner,
            MessageExcuter.Agent => IsAgent,
            MessageExcuter.Observe => IsObserve,
            _ => true,
        };

    /// <summary>For the owner: makes this the player's own figure.</summary>
    public void Bind()
    {
        if (IsOwner)
            SyncService.Bind(this);
    }

    /// <summary>For the agent: asks the server for another owner.</summary>
    public void Owner(GamePlayer? player)
    {
        if (IsAgent && player is not null && !player.Equals(owner))
            SyncService.Apply(this, ApplyType.Owner, player.UserId);
    }

    /// <summary>For the agent: asks the server for another master.</summary>
    public void Belong(SceneObject? master)
    {
        if (IsAgent && SyncService.Find(master) is { } wanted && wanted != belong)
            SyncService.Apply(this, ApplyType.Belong, (long)wanted.Id);
    }

    /// <summary>For the agent.</summary>
    public void Destroy()
    {
        if (IsAgent)
            SyncService.Destroy(this);
    }

    /// <summary>What a player owns ends when the player leaves.</summary>
    public void Leave()
    {
        if (IsOwner)
            SyncService.Destroy(this);
    }

    public override string ToString() => $"Sync Id {Id}";

    internal static NetworkEsse Get(InitSyncListener behaviour)
    {
        var esse = Pool.TryDequeue(out var idle) ? idle : new();
        esse.ResetRoles();
        esse.ResetData();
        esse.ResetInfo();
        esse.ResetMessages();
        esse.ResetPlayback();
        esse.initbehaviour = behaviour;
        return esse;
    }

    internal void Release()
    {
        IsReleased = true;
        // A pooled scene object keeps its views, which must not act for the entity's next use.
        ObservedComponents.Clear();
        Pool.Enqueue(this);
    }

    internal void InitSync()
    {
        if (!_isInitSync)
            initbehaviour.InitSync(this);
        _isInitSync = true;
    }

    internal void FinishInit() => LinkedWorld?.Set(syncEntity, new SyncNetworkIdentity(Id, Level));

    internal void OnDestroyed()
    {
        initbehaviour.OnDestroyed();
        LinkedWorld?.Remove<SyncNetworkIdentity>(syncEntity);
    }

    internal void OnOwnership(GamePlayer? newPlayer)
    {
        owner = newPlayer;
        IsOwner = SyncService.IsLocal(newPlayer?.UserId);
        Mark<OwnExcuter>(IsOwner);
    }

    internal void OnBelong(NetworkEsse? master) => belong = master;

    internal void OnTakeover(AssignType role, GamePlayer? player)
    {
        if (role == AssignType.Agent)
        {
            TakeAgent(player);
        }
        else if (role == AssignType.Observe)
        {
            observe = player;
            IsObserve = SyncService.IsLocal(player?.UserId);
            Mark<ObserveExcuter>(IsObserve);
        }
    }

    private void TakeAgent(GamePlayer? player)
    {
        var wasAgent = IsAgent;
        agent = player;
        IsAgent = SyncService.IsLocal(player?.UserId);
        Mark<AgentExcuter>(IsAgent);
        if (IsAgent)
        {
            initbehaviour.OnAgent();
        }
        else if (wasAgent)
        {
            // The next agent moves the others' base on, so a later delta of ours would not fit it.
            ForgetSentInfo();
            initbehaviour.OnRelieved();
        }
    }

    private void Mark<T>(bool isHeld)
        where T : struct
    {
        if (isHeld)
            LinkedWorld?.Set(syncEntity, default(T));
        else
            LinkedWorld?.Remove<T>(syncEntity);
    }

    private void ResetRoles()
    {
        owner = agent = observe = null;
        belong = null;
        IsOwner = IsAgent = IsObserve = false;
        IsReleased = IsUnwanted = _isInitSync = false;
        Level = 0;
        syncMode = Synchronization.Off;
        syncObject = null;
        syncSceneObject = null;
        syncEntity = Entity.Null;
    }
}

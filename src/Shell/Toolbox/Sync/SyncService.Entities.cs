/*
 * Keeps the table of live entities and takes each one from creation to removal. An entity made
 * here while online waits in Pending under a local id until the server's announcement returns with
 * its network id; offline it gets a made-up id at once. One announced by the server is built
 * through the area's listener. All these ways end in Complete, which registers the entity and
 * hands out its roles. Destroy removes it locally at once, but its id goes to the server in a
 * batch.
 */
namespace Kiv.Halvex.Logic;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>How entities come and go, and change hands.</summary>
public sealed partial class SyncService
{
    /// <summary>
    /// Reaching this number sends the batch at once; fewer ids wait for the next FlushDestroys.
    /// </summary>
    private const int MostDestroysInABatch = 40;

    /// <summary>The template index and the relation.</summary>
    private const int LeadingMetaValues = 2;

    /// <summary>
    /// By network id. An entity's Id has to equal its key, since IsRegistered and Remove look it up
    /// by that.
    /// </summary>
    private static readonly Dictionary<uint, NetworkEsse> Registry = [];

    /// <summary>Entities made here that wait for their network id, by local id.</summary>
    private static readonly Dictionary<byte, NetworkEsse> Pending = [];
    private static readonly List<object?> DestroyedIds = [];
    private static byte _lastLocalId;

    /// <summary>The local player's own figure.</summary>
    public static NetworkEsse? bindEsse { get; private set; }

    /// <summary>
    /// Null when the area's listener does not make instances; the calls through it then do nothing.
    /// </summary>
    private static InstanceListener? Instances => _areaListener as InstanceListener;

    public static NetworkEsse? Get(uint id) => Registry.GetValueOrDefault(id);

    /// <summary>The entity that a scene object carries.</summary>
    public static NetworkEsse? Find(SceneObject? sceneObject) =>
        sceneObject is null ? null : Registry.Values.FirstOrDefault(esse => esse.syncSceneObject == sceneObject);

    /// <summary>Makes an object on every client of the area. It has no owner, and stays when its maker leaves.</summary>
    public static void Instance(int templateIndex, byte relation, Vector3 position, NetworkEsse? master = null) =>
        Instance(templateIndex, relation, position, isOwned: false, master);

    /// <summary>Makes an object that the local player owns.</summary>
    public static void InstanceSelf(int templateIndex, byte relation, Vector3 position) =>
        Instance(templateIndex, relation, position, isOwned: true, null);

    public static void Instance(int templateIndex, byte relation, Vector3 position, bool isOwned, NetworkEsse? master)
    {
        var player = localPlayer ?? throw new InvalidOperationException("the synchronisation has not been joined");
        // Runs from 1 to 255 and skips 0, which stands for no local id: after 254 comes 255, then
        // 255 % 255 + 1 = 1. The callback captures its own copy, so a later call does not change
        // it.
        var localId = _lastLocalId = (byte)(_lastLocalId % byte.MaxValue + 1);
        Instances?.OnInstance(templateIndex, relation, player, position, isLocal: true, master, Instantiate);

        void Instantiate(InitSyncListener behaviour)
        {
            var esse = NetworkEsse.Get(behaviour);
            esse.Id = localId;
            esse.position = position;
            esse.InitSync();

            behaviour.InitMeta(EmptyWriter);
            // InitMeta's values are taken out of Writer before EmptyWriter is handed out again.
            // The two leading values are the ones that ReadState skips.
            object?[] meta = [templateIndex, relation, .. NetworkEsse.SerializeStream(Writer.ToArray())];
            var data = esse.InitData(EmptyWriter);
            var stream = esse.InitInfo(EmptyWriter);
            // Position and level are read back from the entity, so changes made by the behaviour's
            // init calls are included. A master that is still pending has only a local id, which
            // means nothing to others, so it is sent as 0.
            var record = new InstanceRecord(
                Id: 0,
                new(esse.position, esse.Level, stream),
                meta,
                data,
                OwnerId: isOwned ? player.UserId : "",
                MasterId: master is not null && IsRegistered(master) ? master.Id : 0,
                Version: _localFrameNo,
                AgentId: player.UserId,
                ObserverId: player.UserId,
                localId,
                Extensions: new([], [])
            );

            if (online)
            {
                Pending[localId] = esse;
                Send(SyncEvent.Instance, [record.WriteRequest()]);
            }
            else
            {
                Complete(esse, record with { Id = OfflineId(localId) }, isRemote: false);
            }
        }
    }

    /// <summary>Removes the entity here and asks the server to remove it everywhere.</summary>
    public static void Destroy(NetworkEsse? esse)
    {
        if (esse is null)
            return;
        // A pending entity cannot be destroyed yet, as the server does not know its local id.
        // Complete does it once the network id is there.
        if (Pending.ContainsValue(esse))
            esse.IsUnwanted = true;
        if (!IsRegistered(esse))
            return;
        // The id is noted before Remove, which gives the entity back to the pool.
        DestroyedIds.Add(esse.Id);
        Remove(esse);
        if (DestroyedIds.Count >= MostDestroysInABatch)
            FlushDestroys();
    }

    public static void Bind(NetworkEsse esse)
    {
        bindEsse = esse;
        Send(SyncEvent.Setting, (byte)SettingType.Bind, esse.Id);
    }

    /// <summary>Asks the server for the entity's data.</summary>
    public static void SyncData(NetworkEsse esse) => Send(SyncEvent.Setting, (byte)SettingType.Data, esse.Id);

    /// <param name="want">A user id for an owner, a network id for a master.</param>
    public static void Apply(NetworkEsse esse, ApplyType at, object want) =>
        Emit(SyncEvent.Apply, esse, (byte)at, want);

    /// <summary>Sends the entity's id, followed by the values.</summary>
    public static void Emit(SyncEvent what, NetworkEsse esse, params object?[] values) =>
        Send(what, [esse.Id, .. values]);

    /// <summary>
    /// Compares the entity itself, because a pending one's local id may equal another's network id.
    /// </summary>
    private static bool IsRegistered(NetworkEsse esse) => Get(esse.Id) == esse;

    private static uint OfflineId(byte localId)
    {
        // The sum is cut to 32 bits, so it may be 0 or already taken; the loop then counts up. If
        // 7000 and 7001 are in use, 7000 becomes 7002.
        var id = unchecked((uint)(localId + ConnectManager.LocalTimestamp()));
        while (id == 0 || Registry.ContainsKey(id))
            id++;
        return id;
    }

    private static void OnInstance(InstanceRecord record)
    {
        if (record.Id == 0)
            throw new InvalidDataException("Esse register is ignored, because id is 0");
        var isLocal = IsLocal(record.AgentId);
        // Local ids are counted by each client for itself, so another client's 3 may match ours.
        // Only a record whose agent is the local player may claim a pending entity.
        if (isLocal && Pending.Remove(record.LocalId, out var pending))
        {
            Complete(pending, record, isRemote: false);
            return;
        }

        var owner = GetPlayer(record.OwnerId);
        var master = Get(record.MasterId);
        var position = record.Info.Position;
        Instances?.OnInstance(record.TemplateIndex, record.Relation, owner, position, isLocal, master, OnMade);

        void OnMade(InitSyncListener behaviour)
        {
            // Checked before an entity is taken from the pool, so a second callback leaves nothing
            // behind.
            if (Registry.ContainsKey(record.Id))
                throw new InvalidOperationException("OnInstance already callback, only callback once");
            Complete(NetworkEsse.Get(behaviour), record, isRemote: true);
        }
    }

    /// <summary>
    /// The order matters: the entity is registered before its behaviour hears of it, and OnRegister
    /// comes before the roles, so an entity world link made there still gets its role marks.
    /// </summary>
    private static void Complete(NetworkEsse esse, InstanceRecord record, bool isRemote)
    {
        esse.Id = record.Id;
        esse.position = record.Info.Position;
        esse.Level = record.Info.Level;
        esse.version = record.Version;
        esse.OnBelong(Get(record.MasterId));
        esse.InitSync();
        // The older one goes only locally. Queuing its id for the server would destroy the new one
        // too.
        if (Get(record.Id) is { } older)
        {
            PlatformLog.Error($"Esse ID duplicate found: {record.Id}. New: {esse} old: {older}!");
            Remove(older);
        }
        Registry[record.Id] = esse;

        // Before the behaviour hears of it: what its maker stores from now on must count.
        if (!isRemote)
            esse.syncStatus = SyncStatus.Success;
        esse.initbehaviour.OnRegister(esse);
        esse.OnTakeover(AssignType.Agent, GetPlayer(record.AgentId));
        esse.OnTakeover(AssignType.Observe, GetPlayer(record.ObserverId));
        esse.OnOwnership(GetPlayer(record.OwnerId));
        if (isRemote)
            ReadState(esse, record);
        esse.FinishInit();
        // Only now does Destroy find it registered, under an id that the server knows.
        if (esse.IsUnwanted)
            Destroy(esse);
    }

    private static void ReadState(NetworkEsse esse, InstanceRecord record)
    {
        esse.initbehaviour.OnInitMeta(new(record.Meta[LeadingMetaValues..]));
        esse.OnInitData(record.Data, record.Extensions);
        esse.OnInfoRead(record.Info.Stream);
        // Get resets the mode to Off, so the behaviour must have called Sync by now for data to be
        // asked for.
        if (esse.syncMode == Synchronization.Off)
            esse.syncStatus = SyncStatus.Success;
        else
            AwaitData(esse);
    }

    private static void AwaitData(NetworkEsse esse)
    {
        // Playback reads arriving data only in this status.
        esse.syncStatus = SyncStatus.PreProcess;
        SyncData(esse);
    }

    private static void OnAssign(AssignType role, IEnumerable<uint> ids, GamePlayer? player)
    {
        foreach (var esse in ids.Select(Get).OfType<NetworkEsse>())
        {
            // The outgoing observer asks for the data before OnTakeover overwrites IsObserve. Ids
            // that are not known here are skipped.
            if (role == AssignType.Observe && esse.IsObserve && !IsLocal(player?.UserId))
                AwaitData(esse);
            esse.OnTakeover(role, player);
        }
    }

    private static void Remove(NetworkEsse esse)
    {
        // First, so that a listener that destroys it once more finds nothing to do.
        Registry.Remove(esse.Id);
        if (bindEsse == esse)
            bindEsse = null;
        // Servants stay alive without a master. OnBelong only sets a field, so Registry may be
        // walked meanwhile.
        foreach (var servant in Registry.Values.Where(other => other.belong == esse))
            servant.OnBelong(null);
        Instances?.OnDestroy(esse, esse.owner);
        esse.OnDestroyed();
        // Last, since the pool may hand the entity out again from here on.
        esse.Release();
    }

    /// <summary>Destroys what the local player owns, and forgets the rest without telling anybody.</summary>
    private static void LeaveEntities()
    {
        // Walks a copy, because Leave takes owned entities out of Registry.
        foreach (var esse in Registry.Values.ToList())
            esse.Leave();
        FlushDestroys();
        Registry.Clear();
        Pending.Clear();
        OwnMessages.Clear();
        bindEsse = null;
        _lastLocalId = _localFrameNo = 0;
        _passesSinceFull = 0;
    }

    private static void FlushDestroys()
    {
        // Sends a copy, as the list is emptied right after.
        if (DestroyedIds.Count > 0)
            Send(SyncEvent.Destroy, [.. DestroyedIds]);
        DestroyedIds.Clear();
    }
}

/*
 * Keeps the members and objects of one area and tells the members what changes. SyncAreas puts a
 * session in with Enter, passes its messages to Receive, and takes it out with Leave. A message
 * from a player first changes _objects, if it concerns them, and then goes out through Tell,
 * mostly to the others. DrivenBy decides whether the sender may change an object. Calls are
 * expected one after another, since the lists have no lock.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;

/// <summary>
/// The players and objects of one area. An object's agent is also its observer, and only the agent's messages about it
/// are accepted. The role goes with the ownership. When a player leaves, the objects that they own are destroyed, and
/// their other objects go to the player who entered first.
/// </summary>
internal sealed class SyncArea(string name, Func<uint> newObjectId)
{
    /// <summary>
    /// The limit counts what is there together with what is asked for: with 250 objects, six more
    /// fit and seven are refused.
    /// </summary>
    private const int MostObjects = 256;

    /// <summary>
    /// In order of entry, so the first one is the longest present and inherits what leavers drove
    /// but did not own.
    /// </summary>
    private readonly List<CentreSession> _members = [];

    /// <summary>Oldest first, so that a newcomer gets a master before what belongs to it.</summary>
    private readonly SortedDictionary<long, SyncedObject> _objects = [];

    public string Name => name;
    public bool IsEmpty => _members.Count == 0;

    /// <summary>
    /// The name of the area goes out before its objects, one message for each object. Local id 0
    /// tells the newcomer that it did not ask for them.
    /// </summary>
    public void Enter(CentreSession session)
    {
        _members.Add(session);
        session.Send(Frame(SyncEvent.Switch, [name]));
        foreach (var known in _objects.Values)
            session.Send(Frame(SyncEvent.Instance, [known.Describe(localId: 0)]));
    }

    /// <summary>All who leave at the same moment, so that the others are told once.</summary>
    public void Leave(HashSet<CentreSession> sessions)
    {
        // The members go first, because IsEmpty below must already speak of those who stay.
        _members.RemoveAll(sessions.Contains);
        var players = sessions.Select(session => session.PlayerId).ToHashSet();
        // ToLookup runs at once, so the choice is finished before Remove and HandOver change the
        // objects and agents it was made from.
        var orphans = _objects.Values.Where(known => players.Contains(known.AgentId)).ToLookup(IsDoomed);
        Remove([.. orphans[true]], except: null);
        if (!IsEmpty)
            HandOver([.. orphans[false]], _members[0].PlayerId!);

        // An object dies with its owner, or when nobody is left to drive it. If A drives an object
        // of B and only A leaves, it is handed over; if both leave together, it is destroyed.
        bool IsDoomed(SyncedObject orphan) => players.Contains(orphan.OwnerId) || IsEmpty;
    }

    public void Receive(CentreSession sender, SyncEvent what, byte[] body)
    {
        // Single fields are read from here, while the cases that pass on whole items split the
        // body again to keep them packed.
        var fields = Pack.Read(body);
        switch (what)
        {
            case SyncEvent.Instance:
                Create(sender, Pack.Split(body));
                break;
            case SyncEvent.Destroy:
                // Ids that are unknown or driven by somebody else become null and are skipped, and
                // an id named twice counts once. The sender is not told, having asked for it.
                var named = Enumerable.Range(0, fields.Count).Select(index => DrivenBy(sender, fields.Number(index)));
                Remove([.. named.OfType<SyncedObject>().Distinct()], except: sender);
                break;
            case SyncEvent.Queue:
                Relay(sender, Pack.Split(body));
                break;
            case SyncEvent.Apply:
                Grant(sender, fields);
                break;
            case SyncEvent.Broadcast:
                // The sender's id is added as a fourth item, since the receivers could not
                // otherwise tell who spoke.
                Tell(what, [fields.Bytes(0), fields.Number(1), fields.Bytes(2), sender.PlayerId], except: sender);
                break;
            case SyncEvent.Time:
                Tell(what, Pack.Split(body), except: sender);
                break;
            default:
                throw new InvalidDataException($"synchronisation event {what} is refused");
        }
    }

    /// <summary>
    /// Answers the asker alone, with the data but not the location or info. An unknown id gets no
    /// answer.
    /// </summary>
    public void SendData(CentreSession asker, long id)
    {
        if (_objects.TryGetValue(id, out var known))
            asker.Send(Frame(SyncEvent.Queue, [known.DataEntry()]));
    }

    private void Create(CentreSession sender, RawValue[] requests)
    {
        // Checked before anything is made. As the objects are also stored only after the last one
        // was built, a refused request leaves none of its batch behind.
        if (_objects.Count + requests.Length > MostObjects)
            throw new InvalidDataException("the area is full");
        var made = Array.ConvertAll(
            requests,
            request => new SyncedObject(newObjectId(), sender.PlayerId!, request.Bytes)
        );
        foreach (var known in made)
            _objects[known.Id] = known;
        // The first field of a request is the sender's own number for the object. It returns
        // beside the new id, so that the sender can match the two; the others get 0.
        var localIds = requests.Select(request => Pack.Read(request.Bytes).Number(0));
        sender.Send(Frame(SyncEvent.Instance, [.. made.Zip(localIds, (known, localId) => known.Describe(localId))]));
        Tell(SyncEvent.Instance, [.. made.Select(known => known.Describe(localId: 0))], except: sender);
    }

    // Entries of a former agent are still in flight after a hand-over, so they are dropped silently.
    private void Relay(CentreSession sender, RawValue[] entries)
    {
        List<RawValue> passed = [];
        foreach (var entry in entries)
        {
            // The first field of an entry is the object's id.
            if (DrivenBy(sender, Pack.Read(entry.Bytes).Number(0)) is not { } driven)
                continue;
            // The stored state changes before the entry is passed on unchanged, so whoever enters
            // next is given what the others have heard.
            driven.Take(entry.Bytes);
            passed.Add(entry);
        }
        if (passed.Count > 0)
            Tell(SyncEvent.Queue, [.. passed], except: sender);
    }

    private void Grant(CentreSession sender, Fields request)
    {
        // Unlike a late queue entry, an application by somebody who is not the agent is an error.
        var known = DrivenBy(sender, request.Number(0)) ?? throw new InvalidDataException("only the agent may apply");
        var wish = request.Kind<ApplyType>(1);
        if (wish == ApplyType._)
            throw new InvalidDataException("the application asks for nothing");
        if (wish == ApplyType.Belong)
        {
            // A master that is not in this area becomes 0, and the answer carries the id that was
            // really stored. The sender gets it too.
            known.MasterId = _objects.ContainsKey(request.Number(2)) ? request.Number(2) : 0;
            Tell(SyncEvent.Apply, [known.Id, ApplyType.Belong, known.MasterId]);
            return;
        }
        var ownerId = request.Text(2);
        // An absent owner would never leave, so the object would not be destroyed with them.
        if (!_members.Exists(member => member.PlayerId == ownerId))
            throw new InvalidDataException("the wanted owner is not in the area");
        known.OwnerId = ownerId;
        Tell(SyncEvent.Apply, [known.Id, ApplyType.Owner, ownerId]);
        // The new owner also becomes the agent, after all have heard of the ownership. Nothing
        // more is sent if they drive it already.
        HandOver([known], ownerId);
    }

    private void HandOver(IEnumerable<SyncedObject> objects, string playerId)
    {
        // The list must be complete before the agents change, as the condition reads the agent.
        var given = objects.Where(known => known.AgentId != playerId).ToList();
        if (given.Count == 0)
            return;
        given.ForEach(known => known.AgentId = playerId);
        var ids = given.ConvertAll(known => known.Id).ToArray();
        Tell(SyncEvent.Assign, [AssignType.Observe, ids, playerId]);
        Tell(SyncEvent.Assign, [AssignType.Agent, ids, playerId]);
    }

    private void Remove(SyncedObject[] doomed, CentreSession? except)
    {
        if (doomed.Length == 0)
            return;
        // The objects are gone before the message leaves, and one message names them all, each id
        // in an array of its own.
        foreach (var known in doomed)
            _objects.Remove(known.Id);
        Tell(SyncEvent.Destroy, [.. doomed.Select(known => new[] { known.Id })], except);
    }

    /// <summary>
    /// Null stands for both an unknown id and an object that another player drives, and the callers
    /// choose whether that is an error.
    /// </summary>
    private SyncedObject? DrivenBy(CentreSession sender, long id) =>
        _objects.TryGetValue(id, out var known) && known.AgentId == sender.PlayerId ? known : null;

    /// <summary>A message goes to everybody here, so whoever has much to say says it in one.</summary>
    private void Tell(SyncEvent what, object?[] items, CentreSession? except = null)
    {
        // Packed once, and the same bytes go to each member.
        var frame = Frame(what, items);
        foreach (var member in _members.Where(member => member != except))
            member.Send(frame);
    }

    private static byte[] Frame(SyncEvent what, object?[] items) =>
        Service.ObjectSync.Frame(what, Pack.Write(items)).ToBytes();
}

/*
 * Packs outgoing broadcasts and timed events into arrays, and hands what arrives to the entities
 * and listeners. Fields have no names on the way: sender and reader agree on indexes alone, so a
 * change in Broadcast, TimeProcess or TimeMove needs the same change in OnAcceptSync or OnTime.
 * OnAcceptAsync returns false for every code, and OnAcceptSync does the dispatching. It relies on
 * state kept by the rest of the class: SwitchArea and Leave set the area flag, and StartInit sets
 * the listeners.
 */
namespace Kiv.Halvex.Logic;

using System.Numerics;
using Hexmarch;
using Kiv.Halvex.Network;
using static Kiv.Halvex.Utils.Extensions;

/// <summary>Broadcasts and timed events, and everything that the centre sends.</summary>
public sealed partial class SyncService
{
    /// <summary>
    /// Read back by index: position 0, code 1, payload 2. Offline, SendBytes drops it, and no local
    /// listener is called from here.
    /// </summary>
    public static void Broadcast(Vector3 position, byte code, params object?[] values) =>
        Send(SyncEvent.Broadcast, Location.Write(position), code, Payload(values));

    /// <summary>Tells the area of something that goes on for a time.</summary>
    public static void TimeProcess(Vector3 position, int startTime, int endTime, object?[] values) =>
        SendTime(TimeType.Process, position, [startTime, endTime, Payload(values)]);

    /// <summary>Tells the area of a movement along a path.</summary>
    public static void TimeMove(Vector3 position, int startTime, int endTime, object?[] values, Vector3[] positions) =>
        SendTime(
            TimeType.Move,
            position,
            [startTime, endTime, Payload(values), Array.ConvertAll(positions, Location.Write), 0]
        );

    /// <summary>The centre of the square of the announced size that holds the entity; null without a size.</summary>
    public static byte[]? BlockPosition(NetworkEsse esse)
    {
        return gap <= 0 ? null : Location.Write(new(Centre(esse.position.X), 0, Centre(esse.position.Z)));

        // Floor, not truncation, keeps the squares equal on both sides of zero. With a gap of 10,
        // 13 gives (1 + 0.5) * 10 = 15, and -3 gives (-1 + 0.5) * 10 = -5.
        static float Centre(float along) => (MathF.Floor(along / gap) + 0.5f) * gap;
    }

    /// <summary>Leaves everything to the main thread, which keeps an entity's creation before its first entry.</summary>
    public bool OnAcceptAsync(byte code, MessageReader message)
    {
        // A switch has nothing to read, and its body need not be an array.
        if (code == (byte)SyncEvent.Switch)
            message.Finish();
        return false;
    }

    public void OnAcceptSync(byte code, object?[]? objects)
    {
        var what = (SyncEvent)code;
        var items = new Items(objects);
        // Records that arrive after Leave are dropped here. Settings must pass, because
        // OnConnected asks for the gap before an area need exist. SwitchArea sets the flag before
        // it sends, so an answer to it passes too.
        if (!area && what != SyncEvent.Setting)
            return;
        switch (what)
        {
            case SyncEvent.Switch:
                _areaListener?.OnSwitchArea();
                break;
            case SyncEvent.Setting:
                gap = items.Byte(0) == (byte)SettingType.Gap ? items.Int(1) : gap;
                break;
            case SyncEvent.Instance:
                ForEach(items, record => OnInstance(InstanceRecord.Read(record)));
                break;
            case SyncEvent.Destroy:
                ForEach(items, OnDestroy);
                break;
            case SyncEvent.Queue:
                // An entry for an id that is not registered is skipped unread. The others are only
                // buffered here; AfterFrame calls Play on the entities.
                ForEach(items, entry => Get(ConverUInt32(entry[0]))?.Buffer(QueueEntry.Read(entry)));
                break;
            case SyncEvent.Broadcast:
                var position = Location.Read(items.Bytes(0));
                // Broadcast sends three items; the player's id is read from a fourth, and an empty
                // one gives a null player.
                _broadcastListener?.OnBroadcast(
                    GetPlayer(items.Text(3)),
                    items.Byte(1),
                    position,
                    new(items.Packed(2))
                );
                break;
            case SyncEvent.Apply:
                OnApply(items);
                break;
            case SyncEvent.Assign:
                OnAssign((AssignType)items.Byte(0), items.Array(1).Select(ConverUInt32), GetPlayer(items.Text(2)));
                break;
            case SyncEvent.Time:
                OnTime((TimeType)items.Byte(0), items);
                break;
            default:
                PlatformLog.Warning("AreaEvent is error:" + code);
                break;
        }
    }

    /// <summary>A record that fails costs only itself.</summary>
    private static void ForEach(Items batch, Action<Items> handle)
    {
        // The record is unpacked inside the guard, so one that cannot be unpacked is dropped like
        // one whose handler fails.
        foreach (var index in Enumerable.Range(0, batch.Count))
            NetworkLog.Guard("[ Sync ] a record is dropped", () => handle(batch.Nested(index)));
    }

    private static void OnDestroy(Items items)
    {
        if (Get(ConverUInt32(items[0])) is { } esse)
            Remove(esse);
    }

    private static void OnApply(Items items)
    {
        var esse = Get(ConverUInt32(items[0]));
        var type = (ApplyType)items.Byte(1);
        // Item 2 depends on the type: a user id for Owner, a network id for Belong. An empty user
        // id or an unregistered network id passes null on to the entity.
        if (type == ApplyType.Owner)
            esse?.OnOwnership(GetPlayer(items.Text(2)));
        else if (type == ApplyType.Belong)
            esse?.OnBelong(Get(ConverUInt32(items[2])));
    }

    private static void OnTime(TimeType type, Items items)
    {
        if (type is not (TimeType.Process or TimeType.Move))
            return;
        // SendTime puts the type at 0, the position at 1 and the details at 2, as a nested array
        // with indexes of its own.
        var details = items.Nested(2);
        var (startTime, endTime) = (details.Int(0), details.Int(1));
        var reader = new StreamReader(details.Packed(2));
        if (type == TimeType.Process)
        {
            _timeListener?.OnTimeProcess(startTime, endTime, reader);
            return;
        }
        var path = details.Nested(3);
        Vector3[] positions = [.. Enumerable.Range(0, path.Count).Select(path.Bytes).Select(Location.Read)];
        // TimeMove writes five details, indexes 0 to 4, so a message of that form gets
        // Vector3.Zero here.
        var middle = details.Count > 5 ? Location.Read(details.Bytes(5)) : Vector3.Zero;
        _timeListener?.OnTimeMove(startTime, endTime, reader, positions, details.Int(4), middle);
    }

    private static void SendTime(TimeType type, Vector3 position, object?[] details) =>
        Send(SyncEvent.Time, (byte)type, Location.Write(position), details);

    private static byte[] Payload(object?[] values) => Wire.Encode(NetworkEsse.SerializeStream(values));
}

/*
 * Turns entity updates and announcements into the flat value arrays that travel, and back. A
 * QueueEntry wraps up to three parts, each nested as an array of its own, while an InstanceRecord
 * describes a whole entity. Read and Write of a type agree only by position, so a slot that is
 * added or moved in one has to change in the other. WriteRequest stands apart: it begins with the
 * local id and has a shorter layout than the one InstanceRecord.Read expects.
 */
namespace Kiv.Halvex.Logic;

using System.Numerics;
using Kiv.Halvex.Network;
using static Kiv.Halvex.Utils.Extensions;

/// <summary>What one entity has to tell in one pass.</summary>
internal sealed record QueueEntry(uint Id, byte Frame, InfoPart? Info, MessagePart? Message, DataPart? Data)
{
    /// <summary>
    /// Parts have no fixed slot: they follow the three leading values in the order Info, Message,
    /// Data, and an absent one leaves no gap. With Message and Data but no Info, the message is in
    /// slot 3 and the data in slot 4. This rests on arguments being evaluated from left to right.
    /// </summary>
    public static QueueEntry Read(Items items)
    {
        var flags = (QueueType)items.Byte(1);
        var next = 3;
        return new(
            ConverUInt32(items[0]),
            items.Byte(2),
            flags.HasFlag(QueueType.Info) ? InfoPart.Read(items.Nested(next++)) : null,
            flags.HasFlag(QueueType.Message) ? MessagePart.Read(items.Nested(next++)) : null,
            flags.HasFlag(QueueType.Data) ? DataPart.Read(items.Nested(next), from: 0) : null
        );
    }

    public object?[] Write()
    {
        var flags = QueueType._;
        List<object?> parts = [];
        Add(QueueType.Info, Info?.Write());
        Add(QueueType.Message, Message?.Write());
        Add(QueueType.Data, Data?.Write());
        // Has to come after the calls of Add, which collect the flags.
        return [Id, (byte)flags, Frame, .. parts];

        void Add(QueueType flag, object?[]? part)
        {
            if (part is null)
                return;
            flags |= flag;
            parts.Add(part);
        }
    }
}

internal sealed record InfoPart(Vector3 Position, byte Level, object?[] Stream)
{
    public static InfoPart Read(Items items) => new(Location.Read(items.Bytes(0)), items.Byte(1), items.Array(2));

    public object?[] Write() => [Location.Write(Position), Level, Stream];
}

/// <param name="Code">The method's index and the flags of <see cref="MessageType"/>.</param>
/// <param name="Version">Of the sender's data.</param>
internal sealed record MessagePart(byte Code, object?[] Values, byte Version)
{
    public static MessagePart Read(Items items) => new(items.Byte(0), items.Array(1), items.Byte(2));

    public object?[] Write() => [Code, Values, Version];
}

internal sealed record DataPart(ushort[] Indexes, object?[] Values)
{
    /// <summary>Without a list of indexes it is empty.</summary>
    public static DataPart Read(Items items, int from)
    {
        if (items.Optional(from) is null)
            return new([], []);
        // The values sit in the slot after the indexes: 0 and 1 within an entry, 12 and 13 in an
        // instance record.
        var part = new DataPart(Array.ConvertAll(items.Array(from), ConverUInt16), items.Array(from + 1));
        // Values belong to indexes by place, so three indexes with two values are refused.
        return part.Indexes.Length == part.Values.Length
            ? part
            : throw new InvalidDataException("data indexes and values differ in number");
    }

    public object?[] Write() => [Indexes, Values];
}

/// <summary>An entity as the server announces it.</summary>
/// <param name="Meta">Begins with the template index and the relation.</param>
/// <param name="LocalId">The number under which its creator waits for it; 0 for none.</param>
internal sealed record InstanceRecord(
    uint Id,
    InfoPart Info,
    object?[] Meta,
    object?[] Data,
    string OwnerId,
    uint MasterId,
    byte Version,
    string AgentId,
    string ObserverId,
    byte LocalId,
    DataPart Extensions
)
{
    public int TemplateIndex => new Items(Meta).Int(0);
    public byte Relation => new Items(Meta).Byte(1);

    /// <summary>
    /// Info is gathered from slots 1, 2 and 4, with Meta between them in slot 3.
    /// </summary>
    public static InstanceRecord Read(Items items) =>
        new(
            ConverUInt32(items[0]),
            new(Location.Read(items.Bytes(1)), items.Byte(2), items.Array(4)),
            Meta: items.Array(3),
            Data: items.Array(5),
            OwnerId: items.Text(6),
            MasterId: ConverUInt32(items[7]),
            Version: items.Byte(8),
            AgentId: items.Text(9),
            ObserverId: items.Text(10),
            LocalId: items.Byte(11),
            DataPart.Read(items, from: 12)
        );

    /// <summary>The members that a creator chooses, as it asks the server for them.</summary>
    public object?[] WriteRequest() =>
        [LocalId, Location.Write(Info.Position), Info.Level, Meta, Info.Stream, Data, OwnerId, (long)MasterId];
}

internal static class Location
{
    public static byte[] Write(Vector3 position) => PositionSerializeFormatter.instance.Serialize(position);

    public static Vector3 Read(byte[] bytes) => (Vector3)PositionSerializeFormatter.instance.Deserialize(bytes);
}

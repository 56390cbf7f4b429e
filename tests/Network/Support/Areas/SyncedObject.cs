/*
 * Holds what a newcomer must be told about one object. The constructor reads the maker's request,
 * Take applies the agent's later entries, and Describe and DataEntry write the result in the
 * layouts that clients read. SyncArea checks who may speak, while this class checks sizes, indexes
 * and the first owner. Data passes through Keep, which keeps _dataBytes in step with _data.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;

/// <summary>
/// The latest state of one networked object, for those who come later. The game's own values stay as they were sent.
/// </summary>
internal sealed class SyncedObject
{
    /// <summary>Bytes. An area keeps its objects as long as somebody is there, and whoever enters gets all of them.</summary>
    private const int LargestEntry = 2 << 10,
        LargestData = 4 << 10,
        BytesAroundAValue = 100;
    /// <summary>
    /// An entry begins with the id, the flags and the version, and its parts follow.
    /// </summary>
    private const int FirstPart = 3;

    // Lists stay packed: one of two thousand small numbers has 2 KB, and 130 KB as values.
    private readonly RawValue _meta;
    /// <summary>
    /// Created data has the indexes from 0 up to this count. As nothing is taken out of the sorted
    /// _data, they stay its first values.
    /// </summary>
    private readonly int _createdDataCount;
    private readonly SortedDictionary<long, RawValue> _data = [];
    /// <summary>
    /// The sum of SizeOf over _data, kept so that the limit is checked without counting again.
    /// </summary>
    private int _dataBytes;
    private RawValue _info;
    private byte[] _location;
    private byte _level;
    private byte _version;

    public SyncedObject(long id, string makerId, byte[] request)
    {
        // Refused before it is unpacked, so an oversized request costs little.
        RequireSmall(request);
        var fields = Pack.Read(request);
        // The same request twice: fields for single values, and raw for lists that stay packed.
        var raw = Pack.Split(request);
        Id = id;
        AgentId = makerId;
        OwnerId = fields.Text(6);
        MasterId = fields.Number(7);
        if (OwnerId != "" && OwnerId != makerId)
            throw new InvalidDataException("an object cannot be made in another player's name");

        _location = fields.Bytes(1);
        _level = (byte)fields.Number(2);
        _meta = Packed(ListAt(raw, 3));
        _info = Packed(ListAt(raw, 4));
        foreach (var value in ListAt(raw, 5))
            Keep(_createdDataCount++, value);
    }

    public long Id { get; }
    public string AgentId { get; set; }
    public string OwnerId { get; set; }
    public long MasterId { get; set; }

    public object?[] Describe(long localId)
    {
        // What was added later is sent apart, with its indexes. After creation with three values,
        // a change of index 1 stays among the created ones, while index 7 becomes an extension.
        var extensions = _data.Skip(_createdDataCount).ToList();
        return
        [
            Id,
            _location,
            _level,
            _meta,
            _info,
            _data.Values.Take(_createdDataCount).ToArray(),
            OwnerId,
            MasterId,
            _version,
            AgentId,
            AgentId,
            localId,
            extensions.ConvertAll(extension => extension.Key),
            extensions.ConvertAll(extension => extension.Value),
        ];
    }

    /// <summary>A queue entry with all the data.</summary>
    public object?[] DataEntry() => [Id, QueueType.Data, _version, new object[] { _data.Keys, _data.Values }];

    /// <summary>Keeps what an entry of the agent changes.</summary>
    public void Take(byte[] entry)
    {
        RequireSmall(entry);
        var fields = Pack.Read(entry);
        var raw = Pack.Split(entry);
        var parts = (QueueType)fields.Number(1);
        // Only the parts whose flags are set are present, in this order. With Info and Data, the
        // data is at 3 + 1 = 4; a Message between them moves it to 5.
        var next = FirstPart;
        if (parts.HasFlag(QueueType.Info))
            TakeInfo(fields.List(next), ListAt(ListAt(raw, next++), 2));
        // A message is stepped over and not kept, so newcomers do not get it.
        if (parts.HasFlag(QueueType.Message))
            next++;
        if (parts.HasFlag(QueueType.Data))
        {
            TakeData(fields.List(next).List(0), ListAt(ListAt(raw, next), 1));
            // The version belongs to the data, so an entry without data leaves it alone.
            _version = (byte)fields.Number(2);
        }
    }

    private void TakeInfo(Fields part, RawValue[] delta)
    {
        _location = part.Bytes(0);
        _level = (byte)part.Number(1);
        // A frame can bring a thousand such entries, and everybody waits meanwhile.
        var known = Pack.SplitKnown(_info.Bytes);
        // With equal lengths, nil means unchanged: [5, 6, 7] and [nil, 9, nil] give [5, 9, 7].
        // Another length replaces the whole list.
        _info = Packed(
            delta.Length == known.Length ? [.. delta.Zip(known, (now, before) => now.IsNil ? before : now)] : delta
        );
    }

    private void TakeData(Fields indexes, RawValue[] values)
    {
        for (var place = 0; place < values.Length; place++)
            Keep(indexes.Number(place), values[place]);
    }

    private void Keep(long index, RawValue value)
    {
        // A replaced value gives its bytes back first: 10 bytes in place of 4 add only 6.
        var bytes = _dataBytes + SizeOf(value) - SizeOf(_data.GetValueOrDefault(index));
        if (index is < 0 or > ushort.MaxValue || bytes > LargestData)
            throw new InvalidDataException($"data index {index} is refused");
        _dataBytes = bytes;
        _data[index] = value;
    }

    /// <summary>
    /// The surcharge also limits how many small values fit: with 4 bytes each counts 104, so 39 fit
    /// in 4096 and the fortieth is refused.
    /// </summary>
    private static int SizeOf(RawValue? value) => value is null ? 0 : value.Bytes.Length + BytesAroundAValue;

    private static void RequireSmall(byte[] entry)
    {
        if (entry.Length > LargestEntry)
            throw new InvalidDataException($"an object's entry has {entry.Length} bytes");
    }

    private static RawValue Packed(RawValue[] items) => new(Pack.Write(items));

    /// <summary>
    /// A missing item is read as empty bytes.
    /// </summary>
    private static RawValue[] ListAt(RawValue[] items, int index) =>
        Pack.Split(items.ElementAtOrDefault(index)?.Bytes ?? []);
}

namespace Kiv.Halvex.Logic;

using System.Numerics;
using static Kiv.Halvex.Utils.Extensions;

/// <summary>
/// Numbered values. Every client changes them alike, in message methods; the observer reports the changes, so that the
/// server can give them to whoever comes later. Indexes beyond those of the creation are extensions.
/// </summary>
public sealed partial class NetworkEsse
{
    private readonly Dictionary<ushort, object?> _dataExt = [];
    private readonly HashSet<ushort> _changedIndexes = [];
    private ushort[] _realtimeIndexes = [];
    private object?[] _data = [];
    private bool _hasRealtimeChange;

    public SyncStatus syncStatus { get; internal set; }

    /// <summary>The frame number of the last data that was sent or received.</summary>
    public byte version { get; internal set; }

    /// <summary>A change of one of these does not wait for a full pass.</summary>
    public void SetRealtimeData(params ushort[] indexs) => _realtimeIndexes = [.. indexs];

    public IReadOnlyCollection<ushort> GetDataExtIndex() => _dataExt.Keys;

    /// <exception cref="KeyNotFoundException">Nothing was ever stored under an extension index.</exception>
    public T? GetData<T>(ushort index)
    {
        var stored = Stored(index);
        if (stored is byte[] bytes && SerializeTypes.GetFormatter<T>() is { } formatter)
            return (T?)formatter.Deserialize(bytes);
        return stored is null ? default : ConvertTo<T>(stored);
    }

    public void ReadData<T>(ushort index, ref T? obj) => obj = GetData<T>(index);

    public int GetDataInt(ushort index) => GetData<int>(index);

    public float GetDataFloat(ushort index) => GetData<float>(index);

    public byte GetDataByte(ushort index) => GetData<byte>(index);

    /// <summary>Returns the value, also when the data is not current and nothing is stored.</summary>
    /// <param name="format">Stores a vector, a rotation, a player or a scene object as it travels.</param>
    public T UpdateData<T>(ushort index, T r, bool format = true)
    {
        if (syncStatus != SyncStatus.Success)
            return r;
        Store(index, format ? Serialized(r) : r);
        _changedIndexes.Add(index);
        _hasRealtimeChange |= _realtimeIndexes.Contains(index);
        return r;
    }

    /// <summary>Adds to a number, and returns the sum.</summary>
    public T ChangeData<T>(ushort index, T r)
        where T : struct, INumber<T>
    {
        var exists = index < _data.Length || _dataExt.ContainsKey(index);
        var current = exists ? GetData<T>(index) : T.Zero;
        return UpdateData(index, current + r, format: false);
    }

    internal object?[] InitData(StreamWriter writer)
    {
        initbehaviour.InitData(writer);
        return _data = SerializeStream(writer.ToArray());
    }

    internal void OnInitData(object?[] data, DataPart extensions)
    {
        _data = data;
        OnDataRead(extensions);
    }

    /// <summary>The changes since the last report; null when none is due.</summary>
    internal DataPart? OnDataWrite(bool force)
    {
        var isDue = IsObserve && syncMode != Synchronization.Off && (force || _hasRealtimeChange);
        if (!isDue || _changedIndexes.Count == 0)
            return null;
        var changes = new DataPart([.. _changedIndexes], [.. _changedIndexes.Select(Stored)]);
        _changedIndexes.Clear();
        _hasRealtimeChange = false;
        return changes;
    }

    private void OnDataRead(DataPart part)
    {
        foreach (var (index, value) in part.Indexes.Zip(part.Values))
            Store(index, value);
        initbehaviour.OnInitData(new(_data));
    }

    private object? Stored(ushort index) => index < _data.Length ? _data[index] : _dataExt[index];

    private void Store(ushort index, object? value)
    {
        if (index < _data.Length)
            _data[index] = value;
        else
            _dataExt[index] = value;
    }

    private void ResetData()
    {
        syncStatus = SyncStatus.PreProcess;
        version = 0;
        _data = [];
        _dataExt.Clear();
        _changedIndexes.Clear();
        _realtimeIndexes = [];
        _hasRealtimeChange = false;
    }
}

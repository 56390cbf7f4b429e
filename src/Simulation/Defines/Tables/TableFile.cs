namespace Hexmarch;

using MessagePack;

/// <summary>
/// A table's file as both modules are handed it. Counting its rows costs nothing; only the module that knows the table
/// takes it apart.
/// </summary>
public readonly struct TableFile
{
    private const int Shortest = 10;
    private readonly byte[]? _data;

    public TableFile(string loader, string name, byte[]? data)
    {
        _data = data;
        var rows = Count(data);
        if (data is not { Length: >= Shortest } || rows < 1)
            PlatformLog.Error($"[{loader}] {name}: 数据异常 size={data?.Length ?? -1} rows={rows}");
    }

    public object?[]? Rows() => _data is null ? null : MessagePackSerializer.Deserialize<object?[]?>(_data);

    private static int Count(byte[]? data)
    {
        if (data is null)
            return -1;
        try
        {
            var reader = new MessagePackReader(data);
            return reader.TryReadNil() ? -1 : reader.ReadArrayHeader();
        }
        catch (EndOfStreamException e)
        {
            throw new MessagePackSerializationException("the table is cut off", e);
        }
    }
}

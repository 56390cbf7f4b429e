namespace Hexmarch;

using MessagePack;

/// <summary>
/// A table file as passed to both modules. The constructor only reads the row count; the module that knows the table
/// decodes it.
/// </summary>
public readonly struct TableFile
{
    private const int MinBytes = 10;
    private readonly byte[]? _data;

    public TableFile(string loader, string name, byte[]? data)
    {
        _data = data;
        var rows = Count(data);
        if (data is not { Length: >= MinBytes } || rows < 1)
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

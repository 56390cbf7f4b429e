namespace Kiv;

using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using global::Core;
using Hexmarch;

// A request's answer is the first element of the reply. A failure goes to Error, and the callback is not called.
// With `mock`, the request is answered at once without the server.
public sealed partial class ConnectDefine
{
    private const int MockListLength = 20;

    public static bool IsEmpty([NotNullWhen(false)] object?[]? objs) => objs is null or [] or [null, ..];

    /// <summary>Sends an event that has no reply.</summary>
    public void Emit(byte key, object?[]? data)
    {
        Send(key, StringTools.ToArray(data));
        Bound.Emit(key, data);
    }

    public void Request(byte key, object?[]? data, Action<int> cb, bool mock = false, int mockData = 0) =>
        Ask(key, data, Field.Int, answer => cb(answer.Int), mock ? (Json)mockData : null);

    public void Request(byte key, object?[]? data, Action<bool> cb, bool mock = false, bool mockData = false) =>
        Ask(key, data, Field.Boolean, answer => cb(answer.Flag), mock ? (Json)mockData : null);

    public void Request(
        byte key,
        object?[]? data,
        Action<Vector2Int> cb,
        bool mock = false,
        Vector2Int mockData = default
    )
    {
        if (mock)
        {
            Mock(key, string.Format(CultureInfo.InvariantCulture, "({0}, {1})", mockData.X, mockData.Y));
            cb(mockData);
            return;
        }

        Ask(key, data, ReadCell, cell => cb(new(cell[0].Int, cell[1].Int)));
    }

    /// <summary>Asks for one record.</summary>
    public void Request(
        byte key,
        object?[]? data,
        IReadOnlyList<Field> fields,
        Action<Json> cb,
        bool mock = false,
        object?[]? mockData = null
    )
    {
        Ask(key, data, element => Define.Parse(fields, element), cb, mock ? MockRecord() : null);

        Json MockRecord() => mockData is null ? Define.Mock(fields) : Define.Parse(fields, mockData);
    }

    /// <summary>Asks for the key of a row, and answers with that row of the reference data.</summary>
    public void Request(
        byte key,
        object?[]? data,
        string type,
        Action<Json> cb,
        bool mock = false,
        string mockData = ""
    ) => Ask(key, data, element => FindRow(type, element), cb, mock ? Define.GetRefererData(type, mockData) : null);

    /// <summary>Asks for a list of records. A damaged one goes to the error log and is left out.</summary>
    public void RequestList(
        byte key,
        object?[]? data,
        IReadOnlyList<Field> fields,
        Action<Json> cb,
        bool mock = false,
        object?[]? mockData = null
    )
    {
        Ask(key, data, element => ReadRecords(key, fields, element), cb, mock ? MockList() : null);

        Json MockList() =>
            mockData is null
                ? Json.List(Enumerable.Range(0, MockListLength).Select(_ => Define.Mock(fields)))
                : ReadRecords(key, fields, mockData);
    }

    /// <summary>The same, where <paramref name="format"/> rearranges the list before it is logged and delivered.</summary>
    public void RequestList(
        byte key,
        object?[]? data,
        IReadOnlyList<Field> fields,
        Func<Json, Json>? format,
        Action<Json> cb
    ) => Ask(key, data, element => Format(ReadRecords(key, fields, element), format), cb);

    /// <summary>Asks for a list of keys, and answers with those rows of the reference data.</summary>
    public void RequestList(byte key, object?[]? data, string type, Func<Json, Json>? format, Action<Json> cb) =>
        Ask(key, data, element => Format(Define.List(element, rowKey => FindRow(type, rowKey)), format), cb);

    /// <summary>Asks for the changes to a list that this device keeps, and answers with the whole list.</summary>
    /// <param name="id">The key of the entry that identifies a record.</param>
    /// <param name="data">The parameters; without them the time of the last stored answer is sent.</param>
    public void Cache(byte key, string id, object?[]? data, IReadOnlyList<Field> fields, Action<Json> cb)
    {
        CacheTools.GetData($"api{key}", id, Fetch, Done);

        void Fetch(int updateTime, Action<Json?> merge) => RequestList(key, data ?? [updateTime], fields, merge);

        void Done(Json records)
        {
            Cache(key, records);
            cb(records);
        }
    }

    private void Ask(byte key, object?[]? data, Func<object?, Json> read, Action<Json> cb, Json? mockAnswer = null)
    {
        if (mockAnswer is not null)
        {
            Mock(key, mockAnswer);
            cb(mockAnswer);
            return;
        }

        Send(key, StringTools.ToArray(data));
        Bound.Emit(key, data, needSync: true, OnReply);

        void OnReply(object?[]? result, string? error)
        {
            if (error is not null || IsEmpty(result))
            {
                Error(key, error);
                return;
            }

            Deliver(key, read(result[0]), cb);
        }
    }

    private static Json ReadCell(object? element)
    {
        var cell = SerializeByte.Byte2Vector(element as byte[] ?? throw new ConversionException(element, "a cell"));
        return Json.List([cell.X, cell.Y]);
    }

    private static Json ReadRecords(byte key, IReadOnlyList<Field> fields, object? element) =>
        Define.ParseList(fields, element, $"reply {key}");

    private static Json FindRow(string type, object? rowKey)
    {
        var table = Define.GetRefererData(type);
        return table.Exists
            ? table[Field.String(rowKey).Text]
            : throw new InvalidOperationException($"the reference data \"{type}\" is not loaded");
    }

    private static Json Format(Json list, Func<Json, Json>? format) => format is null ? list : format(list);
}

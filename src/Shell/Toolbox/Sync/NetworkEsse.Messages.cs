namespace Kiv.Halvex.Logic;

using System.Reflection;
using Hexmarch;
using Kiv.Halvex.Network;
using static Kiv.Halvex.Utils.Extensions;

/// <summary>Calls of marked methods, which run on every client.</summary>
public sealed partial class NetworkEsse
{
    private readonly Queue<(byte Code, object?[] Values)> _outgoing = [];
    private bool _isReplaying;

    /// <summary>Is offered every message before its method.</summary>
    public MessageSyncListener? messagebehaviour { get; set; }
    public MessageCache? messageCache { get; private set; }

    /// <summary>
    /// The first line of a message method: <c>if (!esse.Message(nameof(Hit), damage)) return;</c>. A call by the game is
    /// sent, if this client has the method's role, and answers false. When it comes back it answers true.
    /// </summary>
    public bool Message(string method, params object?[] vs)
    {
        if (_isReplaying)
        {
            _isReplaying = false;
            return true;
        }
        if (messageCache is null || !messageCache.methodMap.TryGetValue(method, out var index))
        {
            PlatformLog.Error($"Method {method}, is missed");
            return false;
        }
        var mark = messageCache.messages[index];
        if (isExcuter(mark.me))
            _outgoing.Enqueue(((byte)(index | (byte)mark.type), SerializeStream(vs)));
        return false;
    }

    /// <summary>A copy in which the values that have a formatter are bytes.</summary>
    public static object?[] SerializeStream(object?[] data) => Array.ConvertAll(data, Serialized);

    /// <summary>A copy whose values are of the given types.</summary>
    /// <exception cref="InvalidDataException">The values do not fit the types.</exception>
    public static object?[] DeSerializeStream(object?[] data, Type[] types)
    {
        if (data.Length != types.Length)
            throw new InvalidDataException($"{data.Length} values do not fit {types.Length} parameters");
        return [.. data.Zip(types, Deserialized)];
    }

    /// <summary>The oldest waiting message; one leaves in a pass.</summary>
    internal MessagePart? OnMessageWrite() =>
        _outgoing.TryDequeue(out var message) ? new(message.Code, message.Values, version) : null;

    private void OnMessageRead(byte code, object?[] data)
    {
        if (messagebehaviour?.OnMessage(code, new(data)) == true)
            return;
        if (messageCache is not { } table || code >= table.methodInfos.Length)
            throw new InvalidDataException($"{this} has no message {code}");

        var method = table.methodInfos[code];
        var types = table.methodParams[code];
        try
        {
            var arguments = DeSerializeStream(data, types);
            _isReplaying = true;
            method.Invoke(syncObject, BindingFlags.DoNotWrapExceptions, null, arguments, null);
        }
        catch (Exception error)
        {
            NetworkLog.Caught(
                $"Message({table.originType}):index {code}, method {method.Name}, send: {data.Length}, need: {types.Length}",
                error
            );
        }
        finally
        {
            _isReplaying = false;
        }
    }

    private static object? Serialized(object? value) =>
        value is not null && SerializeTypes.GetFormatter(value.GetType()) is { } formatter
            ? formatter.Serialize(value)
            : value;

    private static object? Deserialized(object? value, Type type) =>
        value is not null && SerializeTypes.GetFormatter(type) is { } formatter
            ? formatter.Deserialize(ConvertTo<byte[]>(value))
            : Items.ConvertTo(value, type);

    private void ResetMessages()
    {
        _outgoing.Clear();
        messagebehaviour = null;
        messageCache = null;
    }
}

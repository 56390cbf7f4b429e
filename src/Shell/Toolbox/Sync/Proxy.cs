namespace Kiv.Halvex.Logic;

using System.Reflection;

/// <summary>The message methods of one class, by the index under which they travel.</summary>
public sealed class MessageCache
{
    internal MessageCache(Type type, MethodInfo[] methods)
    {
        originType = type;
        methodInfos = methods;
        messages = Array.ConvertAll(methods, method => Proxy.MarkOf(method)!);
        methodParams = Array.ConvertAll(methods, ParameterTypes);
        for (byte index = 0; index < methods.Length; index++)
        {
            var name = messages[index].method;
            methodMap[string.IsNullOrEmpty(name) ? methods[index].Name : name] = index;
        }
    }

    public Type originType { get; }
    public MethodInfo[] methodInfos { get; }
    public Message[] messages { get; }
    public Type[][] methodParams { get; }
    public Dictionary<string, byte> methodMap { get; } = [];

    private static Type[] ParameterTypes(MethodInfo method) =>
        Array.ConvertAll(method.GetParameters(), parameter => parameter.ParameterType);
}

/// <summary>
/// Finds the methods that carry the <see cref="Message"/> attribute. They are all that another client can call.
/// </summary>
public static class Proxy
{
    /// <summary>The two high bits of a message's code are flags.</summary>
    private const int MostMessages = (int)MessageType.Both + 1;

    private static readonly Dictionary<Type, MessageCache> MessageCacheMap = [];

    /// <summary>Builds the table of a class ahead of its first use.</summary>
    public static void RegisterMessageObject(Type t) => parseObjectMessage(t);

    public static MessageCache parseObjectMessage(Type t)
    {
        if (MessageCacheMap.TryGetValue(t, out var known))
            return known;

        // Every client needs the same indexes, and reflection promises no order.
        var methods = t.GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
            .Where(method => MarkOf(method) is not null)
            .OrderBy(method => method.DeclaringType!.FullName, StringComparer.Ordinal)
            .ThenBy(method => method.MetadataToken)
            .ToArray();
        if (methods.Length > MostMessages)
            throw new InvalidOperationException($"{t} has {methods.Length} message methods; {MostMessages} can travel");
        return MessageCacheMap[t] = new(t, methods);
    }

    internal static Message? MarkOf(MethodInfo method) =>
        method.GetCustomAttributes<Message>(inherit: false).FirstOrDefault();
}

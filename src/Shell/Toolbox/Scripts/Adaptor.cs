namespace Kiv.ScriptVmExt.Adapt;

using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;

/// <summary>
/// Lets any object of a script stand for a listener, page or component of ours: each call goes to its public method with the
/// same name and number of arguments. Where it has none, nothing happens.
/// </summary>
public class Adaptor : DispatchProxy
{
    private readonly ConcurrentDictionary<MethodInfo, MethodInfo?> _methods = [];
    private object _script = null!;

    /// <typeparam name="T">an interface, such as <c>NamespaceListener</c></typeparam>
    public static T Of<T>(object script)
        where T : class
    {
        var adaptor = Create<T, Adaptor>();
        (adaptor as Adaptor)!._script = script;
        return adaptor;
    }

    protected override object? Invoke(MethodInfo? operation, object?[]? arguments)
    {
        var method = _methods.GetOrAdd(operation!, Find);
        var result = method?.Invoke(_script, BindingFlags.DoNotWrapExceptions, null, arguments, null);
        var type = operation!.ReturnType;
        if (type == typeof(string))
            return $"{result}";
        return result is null && type.IsValueType && type != typeof(void)
            ? RuntimeHelpers.GetUninitializedObject(type)
            : result;
    }

    private MethodInfo? Find(MethodInfo operation) =>
        Array.Find(
            _script.GetType().GetMethods(),
            method => method.Name == operation.Name && method.GetParameters().Length == operation.GetParameters().Length
        );
}

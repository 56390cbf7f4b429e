namespace Kiv.ScriptVmExt.Adapt;

using System.Reflection;

/// <summary>
/// Lets any object of a script stand for a listener, page or component of ours: each call goes to its public method with the
/// same name and number of arguments. Where it has none, nothing happens.
/// </summary>
public class Adaptor : DispatchProxy
{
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
        var method = Array.Find(
            _script.GetType().GetMethods(),
            method => method.Name == operation!.Name && method.GetParameters().Length == arguments!.Length
        );
        var result = method?.Invoke(_script, BindingFlags.DoNotWrapExceptions, null, arguments, null);
        return operation!.ReturnType == typeof(string) ? $"{result}" : result;
    }
}

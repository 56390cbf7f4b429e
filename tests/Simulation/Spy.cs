namespace Hexmarch.Tests;

using System.Reflection;
using global::Core.Defines;

/// <summary>A test double for any interface that logs its calls, such as "HandleHash(anna, 10, 77)".</summary>
public class Spy : DispatchProxy
{
    private List<string> _calls = [];

    public static T On<T>(List<string> calls)
        where T : class
    {
        var spy = Create<T, Spy>();
        ((Spy)(object)spy)._calls = calls;
        return spy;
    }

    protected override object? Invoke(MethodInfo? method, object?[]? arguments)
    {
        lock (_calls)
            _calls.Add($"{method!.Name}({string.Join(", ", (arguments ?? []).Select(Text))})");
        return method.ReturnType.IsValueType && method.ReturnType != typeof(void)
            ? Activator.CreateInstance(method.ReturnType)
            : null;
    }

    private static string Text(object? value) =>
        value switch
        {
            null => "-",
            string text => text,
            EventMessage message => message.Event.ToString(),
            object?[] list => $"[{string.Join(", ", list.Select(Text))}]",
            _ => value.ToString()!,
        };
}

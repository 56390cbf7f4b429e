/*
 * Turns calls on an interface into text lines in a queue that the caller passes in, which several
 * proxies can share. Invoke writes the method's name and then what Show makes of each argument.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Numerics;
using System.Reflection;

/// <summary>
/// Implements any interface by noting its calls as lines. A callback that takes a success flag gets true.
/// </summary>
public class Recorder : DispatchProxy
{
    private ConcurrentQueue<string> _heard = [];

    public static T Of<T>(ConcurrentQueue<string> heard)
        where T : class
    {
        var proxy = Create<T, Recorder>();
        (proxy as Recorder)!._heard = heard;
        return proxy;
    }

    /// <summary>
    /// The byte[] arm has to stand before Array, which would match it too: bytes 1 and 255 give
    /// 01FF, while ints 1 and 2 give [1 2].
    /// </summary>
    public static string Show(object? value) =>
        value switch
        {
            null => "nil",
            byte[] bytes => Convert.ToHexString(bytes),
            Array items => $"[{string.Join(' ', items.Cast<object?>().Select(Show))}]",
            Kiv.Halvex.Logic.GamePlayer player => player.UserId,
            Kiv.Halvex.Logic.TaskItem task => $"task {task.Index} of {task.MapNoId}",
            Vector2Int cell => $"{cell.X},{cell.Y}",
            string or IFormattable or bool or Vector3 => $"{value}",
            _ => "_",
        };

    protected override object? Invoke(MethodInfo? method, object?[]? arguments)
    {
        if (method!.ReturnType == typeof(Type))
            return typeof(Recorder);
        // Arguments that Show knows no text for, such as callbacks, are dropped from the line.
        _heard.Enqueue(string.Join(' ', arguments!.Select(Show).Where(text => text != "_").Prepend(method.Name)));
        arguments!.OfType<Action<bool>>().FirstOrDefault()?.Invoke(true);
        return method.ReturnType == typeof(bool) ? true : null;
    }
}

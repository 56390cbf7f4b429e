namespace Hexmarch.Backend;

using System.Collections;

/// <summary>What the backend client needs of the program around it. The shell supplies it at start.</summary>
public interface IBackendHost
{
    /// <summary>Runs the work on the main thread, in the order of the calls. May be called from any thread.</summary>
    void Enqueue(Func<Task> work);

    /// <summary>Runs a routine on the main thread. It survives scene changes.</summary>
    void StartRoutine(IEnumerator steps);
}

public static class BackendHost
{
    /// <summary>Null until the program has started.</summary>
    public static IBackendHost? Current { get; set; }

    internal static IBackendHost Required =>
        Current
        ?? throw new InvalidOperationException("the backend client has no host: set BackendHost.Current at start");
}

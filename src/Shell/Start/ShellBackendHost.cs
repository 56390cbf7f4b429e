namespace Hexmarch;

using System.Collections;
using Hexmarch.Backend;
using Hexmarch.Engine;
using Kiv;

/// <summary>Gives the backend client the main thread's queue and its routines.</summary>
internal sealed class ShellBackendHost : IBackendHost
{
    public void Enqueue(Func<Task> work) => ProjectUpdateManager.single.Queue.Enqueue(work);

    public void StartRoutine(IEnumerator steps) => Stage.Routines.Start(steps, "backend request");
}

namespace Hexmarch.Tests;

using Game.Defines;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>The program as it runs without a window, with a data folder of its own.</summary>
public abstract class ShellTest : IDisposable
{
    protected DataFolder Folder { get; } = new();

    protected ShellTest()
    {
        Start();
        // The tables are read once a process, in the first frames.
        Frames.Until(() => GameCoreManager.single.GetAll<BuildDefine>().Count > 0);
    }

    public virtual void Dispose()
    {
        Stage.End();
        Project.SetPage(null);
        ProjectUpdateManager.single.Queue.Clear();
        Resource.Reset();
        Resources.Clear();
        BuiltIn.Source = null;
        Folder.Dispose();
        GC.SuppressFinalize(this);
    }

    protected internal static void Start()
    {
        Stage.Begin();
        GameCenter.Init();
        Composition.ConnectAreas();
    }

    protected static void Run(int frames = 1, float seconds = 0.1f)
    {
        for (var i = 0; i < frames; i++)
            Stage.Step(seconds);
    }
}

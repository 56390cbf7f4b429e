namespace Hexmarch.Tests;

using Hexmarch.Engine;

/// <summary>An empty stage for each test, without a window. Hook calls are recorded in <see cref="Seen"/>.</summary>
public abstract class StageTest : IDisposable
{
    protected StageTest()
    {
        Seen.Clear();
        Stage.Begin();
    }

    public static List<string> Seen { get; } = [];

    public virtual void Dispose()
    {
        Stage.End();
        GC.SuppressFinalize(this);
    }

    protected static void Step(int frames = 1, float seconds = 0.1f)
    {
        for (var i = 0; i < frames; i++)
            Stage.Step(seconds);
    }

    /// <summary>The calls recorded since the last time this was read.</summary>
    protected static string[] Told()
    {
        string[] told = [.. Seen];
        Seen.Clear();
        return told;
    }
}

/// <summary>Records its hook calls.</summary>
public class Teller : Component
{
    public string? fails;

    protected override void WhenCreated() => Tell("created");

    protected override void WhenShown() => Tell("shown");

    protected override void WhenStarted() => Tell("started");

    protected override void EachFrame() => Tell("frame");

    protected override void EachLateFrame() => Tell("late");

    protected override void WhenHidden() => Tell("hidden");

    protected override void WhenDestroyed() => Tell("destroyed");

    protected void Tell(string hook)
    {
        StageTest.Seen.Add($"{SceneObject.Name} {hook}");
        if (fails == hook)
            throw new InvalidOperationException("oh");
    }
}

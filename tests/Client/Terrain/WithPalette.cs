namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

/// <summary>A stage without a window, on which everything that maps are made of is at hand.</summary>
public abstract class WithPalette : IDisposable
{
    protected readonly LogCapture Log = PlatformLog.Capture();

    protected WithPalette()
    {
        Stage.Begin();
        Palette.Use();
    }

    public void Dispose()
    {
        EditorElements.Present = null;
        Stage.End();
        Log.Dispose();
        GC.SuppressFinalize(this);
    }
}

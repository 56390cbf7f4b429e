namespace project.game.page;

using Kiv;

/// <summary>A battle or a castle in which an editor tries its map out. It leads back to that editor.</summary>
public static class Trial
{
    public static bool IsRunning => History.Prev() is Menu.EditorScene or Menu.MakerScene;

    /// <summary>Where the way out leads.</summary>
    public static string Exit => IsRunning ? History.Prev() : "Main";
}

namespace Game.Spaces;

using Game.Managers;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Writes unsaved work beside the map's file every ten seconds, so that a crash costs no more than that. The map editor and the
/// castle find it when they open the map again.
/// </summary>
/// <param name="write">writes the draft to a path</param>
public sealed class UnsavedWork(MapDraft draft, string mapFile, Action<string> write)
{
    private const double Interval = 10;

    private readonly string _path = mapFile + GameSingleManager.UnsavedEnding;
    private double _lastWrite;

    /// <summary>
    /// Puts back what a crash has left. False when there is nothing, or nothing that can be read; a damaged file is set aside.
    /// </summary>
    public bool Restore(Action<SavedMap> load)
    {
        if (!File.Exists(_path) || !Try(() => Load(load)))
            return false;
        draft.MarkChanged();
        return true;
    }

    /// <summary>Call it in every frame in which no piece is lifted off the board.</summary>
    public void Keep()
    {
        var now = Stage.Clock.RealTime;
        if (!draft.HasChanges)
            _lastWrite = now;
        if (now - _lastWrite < Interval)
            return;
        _lastWrite = now;
        Try(() => write(_path));
    }

    /// <summary>
    /// Call it when the work is saved, before the draft counts as saved, and when the scene ends: by then the player has given
    /// the rest up. Only a log-out does not ask.
    /// </summary>
    public void Forget()
    {
        if (draft.HasChanges && GameSingleManager.single.IsLogin())
            SafeFile.Delete(_path);
    }

    private void Load(Action<SavedMap> load)
    {
        try
        {
            load(MapArchive.Read(_path));
        }
        catch (InvalidDataException)
        {
            SafeFile.SetAside(_path);
            throw;
        }
    }

    private static bool Try(Action step)
    {
        try
        {
            step();
            return true;
        }
        catch (Exception error) when (error is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "unsaved work could not be kept or read");
            return false;
        }
    }
}

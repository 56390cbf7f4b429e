namespace Kiv;

/// <summary>The ground's level of detail, which falls as the player zooms out.</summary>
public partial class GridTerrain
{
    /// <summary>The zoom step at which each level begins, ascending. The first level applies from the start.</summary>
    public List<int> levels = [1];

    private byte _lastLevel;
    private byte _cLevel;
    private bool _closeSync;

    /// <summary>
    /// Whether the scene holds the match's data back from the view. The terrain only stores this flag.
    /// </summary>
    public bool closeDataSync { get; private set; }

    /// <summary>One step towards the camera's zoom: the view never jumps over a level.</summary>
    public void UpdateProcess(float process)
    {
        var target = Math.Max((byte)1, unchecked((byte)(int)MathF.Ceiling(process)));
        if (_lastLevel == target)
            return;
        _lastLevel += (byte)(target > _lastLevel ? 1 : -1);
        ChangeLevel(_lastLevel);
    }

    public override void ChangeLevel(byte l)
    {
        var place = levels.FindIndex(1, from => from > l) is >= 1 and var next ? next - 1 : levels.Count - 1;
        var value = (byte)levels[place];
        if (value == level)
            return;
        LogTools.Info("[ Render ] Switch level: {0}", [value]);
        level = _cLevel = value;
        SystemInput.level = place;
        if (!_closeSync)
            base.ChangeLevel(value);
    }

    /// <summary>Switches the window of blocks off.</summary>
    public void CloseSync()
    {
        base.ChangeLevel(0);
        _closeSync = true;
    }

    /// <summary>The window opens with the next level that is chosen.</summary>
    public void OpenSync()
    {
        _closeSync = closeDataSync = false;
        ChangeLevel(_cLevel);
    }

    public void CloseDataSync() => closeDataSync = true;

    public void OpenDataSync() => closeDataSync = false;
}

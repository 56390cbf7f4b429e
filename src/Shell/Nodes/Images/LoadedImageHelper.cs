namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A picture that has to be loaded, which happens only when its image comes into view.</summary>
public abstract class LoadedImageHelper : PictureHelper
{
    private bool _needsLoad;
    private double _loadsAt;
    private Picture? _loaded;

    /// <summary>Shown for an empty value and when loading fails.</summary>
    public Texture? emptySprite;

    /// <summary>The value that is shown or on its way.</summary>
    public string path { get; private set; } = "";

    public override void BindData(string value)
    {
        value ??= "";
        if (value != "" && value == path)
            return;
        path = value;
        Reload();
        // Also while the new one loads: a reused row must not show another element's picture.
        SetEmpty();
        SceneObject.Active = true;
    }

    public void SetEmpty() => Refresh(null);

    /// <summary>Shows a picture that now belongs to this image, and frees the one before.</summary>
    public void Refresh(Picture? picture)
    {
        ShowPicture(picture ?? emptySprite);
        _loaded?.Release();
        _loaded = picture;
    }

    public bool IsImageVisible()
    {
        var low = OwnRect.WorldPoint(Vector2.Zero);
        var high = OwnRect.WorldPoint(Vector2.One);
        return high is { X: > 0, Y: > 0 } && low.X < Display.Size.X && low.Y < Display.Size.Y;
    }

    /// <summary>Begins to load; the result goes to <see cref="Finish"/>.</summary>
    protected abstract void Load(string value);

    /// <summary>Loads the present value again.</summary>
    /// <param name="at">the real time before which it waits</param>
    protected void Reload(double at = 0)
    {
        _needsLoad = path != "";
        _loadsAt = at;
    }

    /// <summary>A slow load may end after a newer value was bound: then its picture is dropped.</summary>
    protected void Finish(string value, Picture? picture)
    {
        if (value == path)
            Refresh(picture);
    }

    protected static Picture? ReadFile(string file)
    {
        try
        {
            return File.Exists(file) ? Picture.Read(File.ReadAllBytes(file)) : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"the picture \"{file}\" could not be read");
            return null;
        }
    }

    protected override void EachFrame()
    {
        if (!_needsLoad || Stage.Clock.RealTime < _loadsAt || !IsImageVisible())
            return;
        _needsLoad = false;
        Load(path);
    }

    protected override void WhenDestroyed() => _loaded?.Release();
}

namespace Fog;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The fog of the local side. Some times a second it draws what the viewers reveal, lets the shown fog drift towards that, and
/// hands the picture to the renderer.
/// </summary>
public class FogOfWarTeam : Component
{
    /// <summary>Pixels and world units along a side of the square that follows the camera.</summary>
    public int resolution = 256;
    public float size = 128;

    /// <summary>What hidden ground fades into; the alpha says how far.</summary>
    public Colour colour = new(0.16f, 0.18f, 0.24f, 0.6f);

    /// <summary>Seconds between two drawings, and for a place to clear or to darken completely.</summary>
    public float interval = 0.05f,
        fadeTime = 0.4f;

    private readonly FogOfWarDrawer _drawer = new SoftwareFogDrawer();
    private Picture? _picture;
    private byte[] _shown = [];
    private Vector2 newOffset;
    private float _sinceDrawing;
    private bool _isOpen,
        _isStale;

    public HashSet<FogOfWar> Viewers { get; } = [];

    /// <summary>Where the shown picture lies. It follows a new offset together with the first drawing made there.</summary>
    public Vector2 mapOffset { get; private set; }

    public void Open()
    {
        _isOpen = _isStale = true;
        GroundFog.IsOn = true;
    }

    public void Close()
    {
        _isOpen = false;
        GroundFog.IsOn = false;
    }

    /// <summary>Grows the square to this width, with pixels as fine as before up to a limit.</summary>
    public void Cover(float width)
    {
        const int MostPixels = 1024;
        if (width <= size)
            return;
        resolution = Math.Min(MostPixels, (int)MathF.Ceiling(resolution * width / size));
        size = width;
        _picture = null;
        _isStale = true;
        SetOffset(newOffset);
    }

    public void SetOffset(Vector2 offset)
    {
        Initialise();
        // On whole pixels, or the edges of the fog would shimmer when the square moves.
        var pixel = size / resolution;
        newOffset = Vector2.Round(offset / pixel) * pixel;
        _drawer.UpdateOffset(newOffset);
    }

    /// <summary>How hidden a place is, from 0 to 1.</summary>
    public float FogAt(Vector3 place)
    {
        if (!_isOpen || _picture is null)
            return 0;
        var pixel = (new Vector2(place.X, place.Z) - mapOffset) * resolution / size + new Vector2(resolution / 2f);
        return pixel.X < 0 || pixel.Y < 0 || pixel.X >= resolution || pixel.Y >= resolution
            ? 1
            : _picture[(int)pixel.X, (int)pixel.Y].R;
    }

    protected override void EachLateFrame()
    {
        _sinceDrawing += Stage.Clock.RealDelta;
        if (!_isOpen || (_sinceDrawing < interval && !_isStale))
            return;
        Initialise();
        _drawer.Clear(byte.MaxValue);
        foreach (var viewer in Viewers)
            _drawer.Draw(viewer.Shape);

        // What was shown elsewhere, or before the fog was closed, is nothing to fade from.
        var atOnce = _isStale || mapOffset != newOffset;
        var step = atOnce ? byte.MaxValue : (int)Math.Ceiling(byte.MaxValue * _sinceDrawing / fadeTime);
        Fade(_drawer.GetValues(), step);
        mapOffset = newOffset;
        _sinceDrawing = 0;
        _isStale = false;

        GroundFog.Picture = _picture;
        GroundFog.Centre = mapOffset;
        GroundFog.Size = new(size);
        GroundFog.Colour = colour;
    }

    protected override void WhenDestroyed()
    {
        Close();
        GroundFog.Picture = null;
    }

    private void Initialise()
    {
        if (_picture is not null)
            return;
        _drawer.Initialise(new(new(resolution, resolution), size));
        _picture = new(resolution, resolution);
        _shown = new byte[resolution * resolution];
    }

    private void Fade(ReadOnlySpan<byte> wanted, int step)
    {
        var pixels = _picture!.Pixels;
        var changed = false;
        for (var i = 0; ; i++)
        {
            // Nearly all pixels are as they should be: skip them many at a time.
            i += wanted[i..].CommonPrefixLength(_shown.AsSpan(i));
            if (i == wanted.Length)
                break;
            _shown[i] = (byte)(_shown[i] + Math.Clamp(wanted[i] - _shown[i], -step, step));
            pixels[i * 4] = _shown[i];
            changed = true;
        }
        if (changed)
            _picture.Set(resolution, resolution, pixels);
    }
}

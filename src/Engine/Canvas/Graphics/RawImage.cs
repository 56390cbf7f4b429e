namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;

/// <summary>Draws a whole texture, such as a camera's render texture.</summary>
public sealed class RawImage : Graphic
{
    private Texture? _texture;
    private int _shownVersion;

    [Saved]
    public Texture? Texture
    {
        get => _texture;
        set => Change(ref _texture, value);
    }

    /// <summary>Repaints in every frame, for a texture whose content keeps changing.</summary>
    [Saved]
    public bool IsLive { get; set; }

    protected override void EachLateFrame()
    {
        if (!IsLive && _texture?.Version == _shownVersion)
            return;
        _shownVersion = _texture?.Version ?? 0;
        Repaint();
    }

    protected internal override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        if (_texture is not null)
            painter.Box(place, crisp, size, new() { Picture = _texture, Tint = OwnColour });
    }
}

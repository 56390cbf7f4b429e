namespace Kiv;

using System.Numerics;
using Game.Scripts.Panel;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv.Elements;

/// <summary>Stands for an element on a minimap.</summary>
public class MiniMapItem : CanvasPart
{
    /// <summary>Its element never moves.</summary>
    public bool isFixed;

    /// <summary>The picture, and what is filled with the owner's colour.</summary>
    public Image? image,
        background;

    /// <summary>Any other key shows the building icon of that name.</summary>
    public List<KeyedPicture> pictures = [];

    private MiniMap? _map;

    public bool show { get; private set; }
    public Element? element { get; set; }

    public void Init(MiniMap map)
    {
        _map = map;
        UpdatePosition(map);
    }

    public void Show() => SceneObject.Active = show = true;

    public void Hide() => SceneObject.Active = show = false;

    public void Set(string key) =>
        image?.Sprite = pictures.Find(picture => picture.key == key)?.sprite ?? Plates.Icon("Build", key);

    public void SetColor(Colour colour) => background?.Colour = colour;

    public void Refresh()
    {
        if (!isFixed && _map is not null)
            UpdatePosition(_map);
    }

    public virtual void UpdatePosition(MiniMap map)
    {
        if (element is not null)
            PlaceAt(element.GetPosition(), map);
    }

    protected void PlaceAt(Vector3 world, MiniMap map) =>
        Rect.AnchoredPosition = Vector2.Clamp(
            new Vector2(world.X, world.Z) * map.ratio - map.offset,
            -map.size,
            map.size
        );
}

/// <summary>The frame around what the main camera sees. It is cut at the edge of the minimap.</summary>
public class MiniMapCamera : MiniMapItem
{
    public override void UpdatePosition(MiniMap map)
    {
        // A camera that may be turned publishes a square, of which the window shows a band.
        var screen = SystemInput.screenSize;
        var depth =
            screen.X > 0 ? Math.Min(SystemInput.size.Z, SystemInput.size.X * screen.Y / screen.X) : SystemInput.size.Z;
        var half = new Vector2(SystemInput.size.X, depth) * map.ratio / 2;
        var middle = new Vector2(SystemInput.center.X, SystemInput.center.Z) * map.ratio - map.offset;
        var low = Vector2.Clamp(middle - half, -map.size / 2, map.size / 2);
        var high = Vector2.Clamp(middle + half, -map.size / 2, map.size / 2);
        Rect.AnchoredPosition = (low + high) / 2;
        Rect.SizeDelta = high - low;
    }
}

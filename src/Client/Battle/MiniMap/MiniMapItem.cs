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

    public void SetColor(Colour colour)
    {
        background?.Colour = colour;
        image?.Colour = SideLook.InkOn(colour);
    }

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
    private static readonly Vector2[] EdgeMiddles = [new(0, 0.5f), new(1, 0.5f), new(0.5f, 0), new(0.5f, 1)];

    public override void UpdatePosition(MiniMap map)
    {
        if (Camera.Main is not { } eye)
            return;
        // The camera looks at a slant, so it sees further ahead than behind: the frame goes through the middles of the window's edges.
        var low = map.size / 2;
        var high = -low;
        foreach (var edge in EdgeMiddles)
        {
            var ground = eye.ToRay(edge * SystemInput.screenSize).MeetsGround() ?? SystemInput.center;
            var place = Vector2.Clamp(
                MathTools.ToVector2(ground) * map.ratio - map.offset,
                -map.size / 2,
                map.size / 2
            );
            low = Vector2.Min(low, place);
            high = Vector2.Max(high, place);
        }
        Rect.AnchoredPosition = (low + high) / 2;
        Rect.SizeDelta = high - low;
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch;
using Kiv.Elements;

public enum MiniMapMode
{
    /// <summary>The minimap follows a target.</summary>
    TARGET,
    FULL,
}

/// <summary>Holds the scene's minimap and keeps its markers on their elements.</summary>
public sealed class MiniMapService : GameService
{
    /// <summary>Canvas units a world unit on the minimap of a duel.</summary>
    private const float UsualRatio = 7;

    public MiniMapCamera? camera;
    public MiniMap? Map;
    public MiniMapMode mode = MiniMapMode.FULL;
    public EngineObject? target;

    public static MiniMapService single { get; private set; } = new();

    /// <summary>The open markers.</summary>
    public List<MiniMapItem> itemList { get; } = [];

    public void OnInit() => itemList.Clear();

    public void OnUpdate()
    {
        if (Map is null)
            return;
        mode = Map.full ? MiniMapMode.FULL : MiniMapMode.TARGET;
        camera?.Refresh();
        foreach (var item in itemList)
            Refresh(item);
        foreach (var item in Map.itemList)
            Refresh(item);
    }

    public void OnDestroy() => single = new();

    /// <summary>Enlarges the dots of troops on a large map, where they would be smaller than a pixel.</summary>
    public float DotScale => Map is null ? 1 : Math.Max(1, UsualRatio / Map.ratio);

    public void SetMap(MiniMap? map) => Map = map;

    /// <summary>Fits the minimap to a map of this extent in world units.</summary>
    public void InitSize(float x, float y) => Map?.OnInit(x, y);

    public void SetTarget(EngineObject? obj)
    {
        target = obj;
        Map?.SetTarget(obj);
    }

    public void OpenMiniMapItem(string type, ref MiniMapItem? item, Element element) =>
        OpenMiniMapItem(type, Map, ref item, element);

    /// <summary>The element keeps the marker in its slot. Without a minimap or a template the slot stays empty.</summary>
    public void OpenMiniMapItem(string type, MiniMap? map, ref MiniMapItem? item, Element element)
    {
        if (map is null)
            return;
        if (item is null)
        {
            item = ObjectService.single.MakeBase<MiniMapItem>($"MiniMap/Item/{type}");
            if (item is null)
                return;
            item.SceneObject.SetParent(map.Body, keepWorld: true);
            item.SceneObject.LocalScale = Vector3.One;
        }
        item.element = element;
        item.Show();
        item.Init(map);
        if (!itemList.Contains(item))
            itemList.Add(item);
    }

    public void CloseMiniMapItem(MiniMapItem? item)
    {
        if (item is null)
            return;
        item.Hide();
        itemList.Remove(item);
    }

    private void Refresh(MiniMapItem item)
    {
        if (!item.show)
            return;
        if (target is not null && item.element == target)
            UpdateTarget(item, target);
        else
            item.Refresh();
    }

    private void UpdateTarget(MiniMapItem item, EngineObject followed)
    {
        // A minimap that follows its target has it in the middle.
        if (mode == MiniMapMode.TARGET)
            item.SceneObject.LocalPosition = Vector3.Zero;
        else
            item.Refresh();
        var heading = EulerAngles.Of(followed.GetRotation()).Y;
        item.image?.SceneObject.Angles = new(0, 180, heading);
    }
}

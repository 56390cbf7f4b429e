namespace Game.Scripts.Helper;

using System.Globalization;
using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>
/// Points the player at the thing that its value names: "key", or "key:2" for the third row of a list. A node of the
/// interface is copied above the tip's layer, with an arrow and a text box; an object of the world gets a marker.
/// </summary>
public class GuideTipHelper : NodeHelper
{
    [Saved]
    public class GuideItem
    {
        public string key = "";
        public SceneObject? obj;

        /// <summary>The flag that the copy is given.</summary>
        public bool data;

        /// <summary>"list": the target is a child of the object.</summary>
        public string type = "";

        /// <summary>The child that is meant when the value names none.</summary>
        public int index;
        public bool is3d;

        /// <summary>The copy is bound to the target's object instead.</summary>
        public bool sync;

        /// <summary>Of arrow and box, in pixels.</summary>
        public Vector3 offset;
    }

    private string _value = "";
    private Vector3 _itemOffset;

    public List<GuideItem> list = [];

    /// <summary>The parent of the copy.</summary>
    public SceneObject? body;

    /// <summary>The marker in the world.</summary>
    public SceneObject? tag3d;

    /// <summary>The tip's layer of the interface.</summary>
    public SceneObject? ui;

    /// <summary>Stands at the point; the node's own object when it is not set.</summary>
    public SceneObject? uiItem;
    public SceneObject? arrow;

    /// <summary>The text box.</summary>
    public SceneObject? content;
    public SceneObject? contentArrow;

    /// <summary>Where box and its arrow stand for a point on the left half; they are mirrored on the right.</summary>
    public Vector3 contentOffset;
    public Vector3 contentArrowOffset;

    /// <summary>The target.</summary>
    public SceneObject? obj { get; private set; }

    /// <summary>The copy of the target.</summary>
    public SceneObject? item { get; private set; }
    public bool open { get; private set; }
    public bool is3dMode { get; private set; }

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        // The same tip stays as it is: a new copy would lose a press that has begun on the old one.
        var (tip, target) = Find(value);
        if (open && value == _value && target == obj)
        {
            BindCopy(tip!);
            return;
        }
        _value = value;
        Close();
        if (tip is null || !target.Exists())
            return;
        obj = target;
        _itemOffset = tip.offset;
        is3dMode = tip.is3d;
        if (!is3dMode)
            CreateItem(tip);
        open = true;
        Show();
        Follow();
    }

    public void Register3DItem(string name, SceneObject target)
    {
        if (list.Find(tip => tip.key == name) is not { } known)
            list.Add(known = new() { key = name });
        known.obj = target;
        known.is3d = true;
    }

    /// <summary>What this value would point at.</summary>
    public SceneObject? TargetOf(string value) => Find(value).Target;

    public void UnregisterItem(string name) => list.RemoveAll(tip => tip.key == name);

    public void Show()
    {
        ui?.Active = !is3dMode;
        tag3d?.Active = is3dMode;
    }

    public void Hide()
    {
        ui?.Active = false;
        tag3d?.Active = false;
    }

    public void ClearItem()
    {
        item?.Destroy();
        item = null;
        is3dMode = false;
        Hide();
    }

    protected override void EachFrame()
    {
        if (!open)
            return;
        if (obj.Exists())
            Follow();
        else
            Close();
    }

    private void Close()
    {
        open = false;
        ClearItem();
    }

    private (GuideItem? Tip, SceneObject? Target) Find(string value)
    {
        var parts = value.Split(':');
        if (value == "" || list.Find(known => known.key == parts[0]) is not { obj: { } owner } tip)
            return default;
        var start = tip.index;
        if (parts.Length > 1)
        {
            if (!byte.TryParse(parts[1], NumberStyles.None, CultureInfo.InvariantCulture, out var given))
                return default;
            start = given;
        }
        if (tip.type != "list")
            return (tip, owner);
        var rows = owner.Children.Skip(start).ToList();
        return (tip, rows.Find(row => row.Active) ?? rows.FirstOrDefault());
    }

    private void CreateItem(GuideItem tip)
    {
        item = ModelTools.Create(obj!, body ?? SceneObject);
        // The tip places the copy; the layout must not.
        if (item.Get<StyledBox>() is { } box)
            box.Float(obj!.Get<RectNode>()!.Size);
        BindCopy(tip);
        item.Active = true;
    }

    private void BindCopy(GuideItem tip)
    {
        if (item?.Get<NodeHelper>() is not { } copy)
            return;
        var original = obj!.Get<NodeHelper>()!;
        // A widget shows nothing without its data.
        if (!tip.sync && copy is not BoxHelper)
            copy.SetData(tip.data);
        else if (!original.data.IsMissing)
            BindItem(copy, original.index, original.data);
    }

    private void Follow()
    {
        var target = obj!;
        if (is3dMode)
        {
            tag3d?.Position = target.Position;
            return;
        }
        if (item?.Get<RectNode>() is { } copy && target.Get<RectNode>() is { } original)
            copy.Resize(original.Size);
        var aim = target.Get<GuideTipItemHelper>()?.obj ?? target;
        var point = (aim.Get<RectNode>() is { } rect ? new(rect.WorldPoint(new(0.5f)), 0) : aim.Position) + _itemOffset;
        (uiItem ?? SceneObject).Position = point;
        item?.Position = target.Position;
        arrow?.Position = point;
        arrow?.LocalAngles = Turned(point.Y > SystemInput.screenSize.Y * 0.75f);
        PlaceBox(isOnLeft: point.X < SystemInput.screenCenter.X);
    }

    private void PlaceBox(bool isOnLeft)
    {
        var mirror = new Vector3(isOnLeft ? 1 : -1, 1, 1);
        content?.GetOrAdd<RectNode>().Pivot = new(isOnLeft ? 0 : 1, 1);
        content?.LocalPosition = contentOffset * mirror;
        contentArrow?.LocalPosition = contentArrowOffset * mirror;
        contentArrow?.LocalAngles = Turned(!isOnLeft);
    }

    private static Vector3 Turned(bool isTurned) => new(0, 0, isTurned ? 180 : 0);
}

/// <summary>Lets a tip aim at another object than the node that it names.</summary>
public class GuideTipItemHelper : NodeHelper
{
    public SceneObject? obj;
}

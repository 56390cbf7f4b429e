namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv.Elements;

/// <summary>
/// Keeps the panels of elements over them on the screen, and pools the texts that float up from those panels.
/// </summary>
public sealed class OverlayService : GameService
{
    private static GameClock? _stage;

    private readonly Dictionary<string, Queue<OverlayText>> _freeTexts = [];
    private SceneObject? _body;
    private Camera? _camera;
    private Action<string, OverlayItem>? _click;
    private OverlayItem? _item;

    public static OverlayService single { get; private set; } = new();

    /// <summary>The open items, in the order in which they were opened.</summary>
    public List<OverlayItem> overlayItemList { get; } = [];

    /// <summary>
    /// The lower left and the upper right corner of what the HUD always shows over the map and what takes no presses, in pixels. Plates
    /// keep clear of it.
    /// </summary>
    public (Vector2 Min, Vector2 Max) Bars { get; set; }

    public void OnInit()
    {
        overlayItemList.Clear();
        _freeTexts.Clear();
    }

    /// <summary>
    /// The items are placed just before the canvases are laid out. The camera and the elements move later in the frame
    /// than the services run, and panels placed now would trail behind them.
    /// </summary>
    public void OnUpdate()
    {
        if (Stage.IsNewTo(ref _stage))
            Stage.At(FrameStep.Layout, static () => single.PlaceItems(), order: -1);
    }

    /// <summary>From pixels to the units in which items are placed.</summary>
    public Vector2 ToCanvas(Vector2 pixel)
    {
        // A canvas is never rotated, which saves a matrix inversion for each item.
        var canvas = _body?.Matrix ?? Matrix4x4.Identity;
        return (pixel - new Vector2(canvas.M41, canvas.M42)) / canvas.M11;
    }

    public void PlaceItems()
    {
        for (var i = 0; i < overlayItemList.Count; i++)
        {
            if (overlayItemList[i].show)
                Update(overlayItemList[i]);
        }
    }

    public void OnDestroy() => single = new();

    public void SetCanvasAndCamera(SceneObject body, Camera camera)
    {
        _body = body;
        _camera = camera;
    }

    /// <summary>
    /// The element keeps the item in its slot and opens the same one again later. Without a template the slot stays
    /// empty.
    /// </summary>
    public void OpenOverlayItem(string type, ref OverlayItem? item, Element element)
    {
        if (item is null)
        {
            item = ObjectService.single.MakeBase<OverlayItem>($"Overlay/Item/{type}");
            if (item is null)
                return;
            item.SceneObject.SetParent(_body, keepWorld: true);
            item.SceneObject.LocalScale = Vector3.One;
        }
        item.element = element;
        item.Show();
        if (!overlayItemList.Contains(item))
            overlayItemList.Add(item);
    }

    /// <summary>Its texts stay on the canvas until they close themselves.</summary>
    public void CloseOverlayItem(OverlayItem? item)
    {
        if (item is null)
            return;
        // The texts leave first: hidden with their item, they would lose their animations.
        foreach (var text in item.list)
        {
            text.item = null;
            text.SceneObject.SetParent(_body, keepWorld: true);
        }
        item.list.Clear();
        item.Hide();
        overlayItemList.Remove(item);
    }

    public void Show(OverlayItem? item) => item?.Show();

    public void Hide(OverlayItem? item) => item?.Hide();

    public void Update(OverlayItem item)
    {
        if (_camera is not null)
            item.Refresh(_camera);
    }

    public void OnRefresh(OverlayItem item) => Update(item);

    public void SetClick(Action<string, OverlayItem>? callback) => _click = callback;

    public void OnClick(string key, OverlayItem item)
    {
        _click?.Invoke(key, item);
        if (_item != item)
            _item?.Cancel();
        OnSelect(item);
        _item = item;
    }

    /// <summary>Makes the item the last child, which is drawn above the others.</summary>
    public void OnSelect(OverlayItem item) => item.SceneObject.SetParent(_body, keepWorld: true);

    public void CancelSelect() => _item?.Cancel();

    /// <summary>Puts a text of this type on a shown item and hands it to the callback to be played.</summary>
    public void ApplyOverlayText(string type, OverlayItem? item, Action<OverlayText> callback)
    {
        if (item is not { show: true } || TakeText(type) is not { } text)
            return;
        text.item = item;
        item.list.Add(text);
        var obj = text.SceneObject;
        obj.SetParent(item.SceneObject);
        obj.Active = true;
        obj.LocalScale = Vector3.One;
        obj.LocalPosition = Vector3.Zero;
        callback(text);
    }

    public void ReturnOverlayText(OverlayText text)
    {
        text.item?.list.Remove(text);
        text.item = null;
        text.SceneObject.Active = false;
        text.SceneObject.SetParent(_body);
        var free = FreeTexts(text.type);
        // A text that plays several numbers closes once for each of them.
        if (!free.Contains(text))
            free.Enqueue(text);
    }

    private OverlayText? TakeText(string type)
    {
        if (FreeTexts(type).TryDequeue(out var text))
            return text;
        text = ObjectService.single.MakeBase<OverlayText>($"Overlay/Text/{type}");
        text?.type = type;
        return text;
    }

    private Queue<OverlayText> FreeTexts(string type)
    {
        if (!_freeTexts.TryGetValue(type, out var free))
        {
            free = [];
            _freeTexts.Add(type, free);
        }
        return free;
    }
}

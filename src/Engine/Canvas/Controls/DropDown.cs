namespace Hexmarch.Engine.Canvases;

using System.Numerics;

/// <summary>
/// One of several texts. A click opens the list: a copy of the row for each option, over everything else of the canvas; a
/// press elsewhere closes it.
/// </summary>
public sealed class DropDown : Control, IPointerClick
{
    private int _value;
    private List<string> _options = [];
    private SceneObject? _home;

    public Text? label;

    /// <summary>The popup list. It and the row template start inactive.</summary>
    public RectNode? list;

    /// <summary>An object with a <see cref="Button"/> and a <see cref="Text"/> on it or below.</summary>
    public SceneObject? row;

    /// <summary>The parent of the rows, where that is not the list itself.</summary>
    public SceneObject? rows;

    public event Action<int>? Changed;

    [Saved]
    public List<string> Options
    {
        get => _options;
        set
        {
            _options = value;
            ShowValue();
        }
    }

    /// <summary>The index of the chosen option. A change raises the event, also when code sets it.</summary>
    [Saved]
    public int Value
    {
        get => _value;
        set
        {
            if (_value == value)
                return;
            _value = value;
            ShowValue();
            Changed?.Invoke(value);
        }
    }

    public bool IsOpen => _home is not null;

    protected override void WhenShown()
    {
        base.WhenShown();
        ShowValue();
    }

    private void ShowValue() => label?.Content = _options.ElementAtOrDefault(_value) ?? "";

    public void OnPointerClick(PointerInfo pointer)
    {
        if (IsOpen)
            Close();
        else if (IsInteractable)
            Open();
    }

    private void Open()
    {
        if (list is null || row is null || SceneObject.FindAbove<Canvas>() is not { } canvas)
            return;
        for (var i = 0; i < _options.Count; i++)
        {
            var (number, copy) = (i, row.Clone(rows ?? list.SceneObject));
            copy.Find<Text>()?.Content = _options[i];
            copy.Find<Button>()
                ?.clicked.Add(() =>
                {
                    Close();
                    Value = number;
                });
            copy.Get<StyledBox>()?.SetClass("selected", i == _value);
            copy.Active = true;
        }
        _home = list.SceneObject.Parent;
        list.SceneObject.Active = true;
        list.SceneObject.SetParent(canvas.SceneObject, keepWorld: true);
        if (list.Box is { } box)
            PlaceStyledList(box, canvas);
    }

    /// <summary>Below the control and at least as wide; above it where the window ends.</summary>
    private void PlaceStyledList(StyledBox box, Canvas canvas)
    {
        box.Element.Style.MinWidth = Rect.Width;
        canvas.Update();
        var size = list!.Size * canvas.Scale;
        var corner = Rect.WorldPoint(Vector2.Zero);
        if (corner.Y < size.Y)
            corner.Y = Rect.WorldPoint(Vector2.One).Y + size.Y;
        var window = canvas.Rect.WorldPoint(Vector2.One);
        corner = Vector2.Min(corner, window with { X = window.X - size.X });
        list.SceneObject.LocalScale = Vector3.One;
        list.SceneObject.Position = new(corner + (list.Pivot - Vector2.UnitY) * size, 0);
        if (rows?.Children.FirstOrDefault(copy => copy.Get<StyledBox>()?.HasClass("selected") == true) is { } chosen)
            rows.FindAbove<ScrollArea>()?.Reveal(chosen.Get<RectNode>()!);
    }

    internal void Close()
    {
        if (_home is null)
            return;
        list!.SceneObject.SetParent(_home, keepWorld: true);
        list.SceneObject.Active = false;
        _home = null;
        foreach (var child in (rows ?? list.SceneObject).Children)
        {
            if (child != row)
                child.Destroy();
        }
    }

    protected override void EachFrame()
    {
        if (!IsOpen)
            return;
        foreach (var touch in Controls.Touches)
        {
            if (touch.Phase == TouchPhase.Began && !list!.Contains(touch.Position) && !Rect.Contains(touch.Position))
                Close();
        }
    }

    protected override void WhenHidden()
    {
        base.WhenHidden();
        Close();
    }
}

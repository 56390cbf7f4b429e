namespace Hexmarch.Engine.Canvases;

/// <summary>A number within a range, set by dragging from left to right.</summary>
public sealed class Slider : Control, IDrag
{
    private float _min,
        _max = 1,
        _value,
        _wanted;

    /// <summary>Stretched from the left end to the value.</summary>
    public RectNode? fill;

    /// <summary>Stands at the value.</summary>
    public RectNode? handle;
    public bool wholeNumbers;
    public event Action<float>? Changed;

    // The unclamped value is kept, so value and range may be set in any order.
    [Saved]
    public float Min
    {
        get => _min;
        set
        {
            _min = value;
            Value = _wanted;
        }
    }

    [Saved]
    public float Max
    {
        get => _max;
        set
        {
            _max = value;
            Value = _wanted;
        }
    }

    /// <summary>Clamped to the range. A change raises the event, also when code sets it.</summary>
    [Saved]
    public float Value
    {
        get => _value;
        set
        {
            if (float.IsNaN(value))
                value = _min;
            _wanted = value;
            value = Math.Max(_min, Math.Min(_max, wholeNumbers ? MathF.Round(value) : value));
            var changed = value != _value;
            _value = value;
            ShowValue();
            if (changed)
                Changed?.Invoke(value);
        }
    }

    protected override void WhenShown()
    {
        base.WhenShown();
        ShowValue();
    }

    private void ShowValue()
    {
        if (!IsShown && SceneObject?.Get<StyledBox>() is not null)
            return;
        var part = _max > _min ? (_value - _min) / (_max - _min) : 0;
        if (SceneObject?.Get<StyledBox>() is not null)
        {
            fill?.SceneObject.Get<StyledBox>()?.Element.Style.Width = Documents.Length.Percent(part * 100);
            handle?.SceneObject.Get<StyledBox>()?.Element.Style.Left = Documents.Length.Percent(part * 100);
            return;
        }
        fill?.AnchorMax = new(part, fill.AnchorMax.Y);
        if (handle is null)
            return;
        handle.AnchorMin = new(part, handle.AnchorMin.Y);
        handle.AnchorMax = new(part, handle.AnchorMax.Y);
    }

    public override void OnPointerDown(PointerInfo pointer)
    {
        base.OnPointerDown(pointer);
        OnDrag(pointer);
    }

    public void OnDrag(PointerInfo pointer)
    {
        if (!IsInteractable)
            return;
        var part = Math.Clamp(Rect.ToPart(pointer.Position).X, 0, 1);
        Value = _min + (_max - _min) * part;
    }
}

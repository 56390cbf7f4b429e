namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Says what a widget is for when the pointer rests on it. The tip stands above everything on the canvas.</summary>
public sealed class TooltipHelper : NodeHelper, IPointerEnter, IPointerLeave
{
    private const float Delay = 0.35f;
    private const float Gap = 10;

    private double? _enteredAt;
    private SceneObject? _tip;

    /// <summary>The key of the text; a bound value replaces it.</summary>
    public string text = "";

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value) => text = value;

    public void OnPointerEnter(PointerInfo pointer) => _enteredAt = Stage.Clock.RealTime;

    public void OnPointerLeave(PointerInfo pointer) => Close();

    protected override void WhenHidden() => Close();

    protected override void EachFrame()
    {
        if (_enteredAt is null)
            return;
        if (Controls.Held(MouseButton.Left))
            Close();
        else if (_tip is null && text != "" && Stage.Clock.RealTime - _enteredAt >= Delay)
            Open();
    }

    private void Open()
    {
        if (SceneObject.FindAbove<Canvas>() is not { } canvas)
            return;
        _tip = Templates.Find("Widgets/Tooltip")!.Clone(canvas.SceneObject);
        _tip.Get<Text>()!.Content = NodeTexts.Local(text);
        canvas.Update();

        // Above the widget, below it at the top of the window, and always inside the window.
        var half = (_tip.Get<RectNode>()!.Size / 2 + new Vector2(Gap)) * canvas.Scale;
        var window = canvas.Rect.WorldPoint(Vector2.One);
        var place = OwnRect.WorldPoint(new(0.5f, 1)) + new Vector2(0, half.Y);
        if (place.Y + half.Y > window.Y)
            place.Y = OwnRect.WorldPoint(Vector2.Zero).Y - half.Y;
        place.X = Math.Max(half.X, Math.Min(place.X, window.X - half.X));
        _tip.Position = new(place, 0);
    }

    private void Close()
    {
        _enteredAt = null;
        _tip?.Destroy();
        _tip = null;
    }
}

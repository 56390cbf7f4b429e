namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;

/// <summary>
/// A single-line text field. A press on it takes the keyboard focus, and a press elsewhere releases it.
/// </summary>
public sealed class InputField : Graphic, IPointerDown, IDrag, IBoxContent
{
    private static InputField? _focus;

    private readonly LineEditor _editor;
    private float _fontSize = 28;
    private double _nextBlink;
    private bool _isJustShown;

    public InputField() => _editor = new() { Written = _ => Changed?.Invoke(Text), Changed = Repaint };

    /// <summary>A change raises the event, also when code sets it.</summary>
    public event Action<string>? Changed;
    public Signal submitted = new();

    [Saved]
    public int MaxLength
    {
        get => _editor.MaxLength;
        set => _editor.MaxLength = value;
    }

    [Saved]
    public float FontSize
    {
        get => _fontSize;
        set => Change(ref _fontSize, value);
    }

    [Saved]
    public string Text
    {
        get => _editor.Text;
        set
        {
            if (_editor.Text == value)
                return;
            _editor.Text = value;
            Changed?.Invoke(value);
        }
    }

    /// <summary>The placeholder of an empty field.</summary>
    [Saved]
    public string Placeholder
    {
        get;
        set => Change(ref field, value);
    } = "";

    /// <summary>Takes the focus when it appears, so that a dialog that asks for a text needs no click first.</summary>
    [Saved]
    public bool AutoFocus { get; set; }

    public bool HasFocus => _focus == this;

    /// <summary>A text field has the focus, here or in a document, so keys are not shortcuts.</summary>
    public static bool IsAnyFocused => _focus is not null || Documents.Panel.Focus is not null;

    /// <summary>Enter submits the field that has the focus, so it presses no button.</summary>
    internal static bool TakesEnter => _focus is { submitted.IsHeard: true };

    (float Smallest, float Natural) IBoxContent.MeasureWidths() => (_fontSize, _fontSize * 10);

    float IBoxContent.MeasureHeight(float width) => new TextStyle(_fontSize).LineHeight * _fontSize;

    void IBoxContent.TakeStyle(Documents.ComputedStyle style) => FontSize = style.FontSize;

    public void TakeFocus()
    {
        if (HasFocus)
            return;
        Documents.Panel.Focus?.Unfocus();
        _focus?.Unfocus();
        _focus = this;
        Rect.Box?.Element.SetState(Documents.ElementState.Focus, true);
        Repaint();
    }

    public void Unfocus()
    {
        if (!HasFocus)
            return;
        _focus = null;
        SceneObject.Get<StyledBox>()?.Element.SetState(Documents.ElementState.Focus, false);
        _editor.Deselect();
    }

    public void OnPointerDown(PointerInfo pointer)
    {
        if (Rect.Box?.IsUsable == false)
            return;
        TakeFocus();
        PlaceCaret(pointer, select: Controls.Shift);
    }

    public void OnDrag(PointerInfo pointer) => PlaceCaret(pointer, select: true);

    private void PlaceCaret(PointerInfo pointer, bool select) =>
        _editor.PlaceCaret(Rect.ToPart(pointer.Position).X * Rect.Width, ContentBox(Rect.Size), TextAlign.Left, select);

    protected override void WhenShown()
    {
        base.WhenShown();
        _isJustShown = true;
    }

    protected override void EachFrame()
    {
        // A field of a document lies above. A late answer may show this one while the player types there.
        if (_isJustShown && AutoFocus && Documents.Panel.Focus is null)
        {
            // The click or key that opened the field is not meant for it.
            _isJustShown = false;
            TakeFocus();
            // What is typed now replaces a suggested text.
            _editor.SelectAll();
            return;
        }

        if (!HasFocus)
            return;
        foreach (var touch in Controls.Touches)
        {
            if (touch.Phase == TouchPhase.Began && !Rect.Contains(touch.Position))
            {
                Unfocus();
                return;
            }
        }

        if (Documents.Panel.Focus is not null)
        {
            Unfocus();
            return;
        }

        TextEntry.Claim(Rect.WorldPoint(Vector2.Zero));
        if (Controls.Text != "")
            _editor.Write(Controls.Text);
        foreach (var key in Controls.Strokes)
        {
            if (!_editor.Press(key) && key == Key.Enter)
                submitted.Raise();
        }

        if (Stage.Clock.RealTime < _nextBlink)
            return;
        _nextBlink = Stage.Clock.RealTime + LineEditor.BlinkMilliseconds / 1000.0;
        Repaint();
    }

    protected override void WhenHidden()
    {
        Unfocus();
        base.WhenHidden();
    }

    protected internal override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        painter.Canvas.Save();
        var box = ContentBox(size);
        painter.Clip(Matrix3x2.CreateTranslation(box.Left, 0) * place, crisp, size with { X = box.Width }, default);
        if (Text == "" && Placeholder != "")
        {
            var lines = new TextBlock(Placeholder, new(_fontSize)).Wrap();
            var corner = new Vector2(box.Left, box.Top + lines.Drop(box.Height, VerticalAlign.Middle));
            painter.Text(place, crisp, lines, corner, box.Width, TextAlign.Left, Shown.WithAlpha(Shown.A * 0.45f));
        }
        _editor.Style = new(_fontSize);
        _editor.Paint(painter, place, crisp, box, TextAlign.Left, Shown, HasFocus);
        painter.Canvas.Restore();
    }
}

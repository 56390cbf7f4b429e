namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// One line that the player writes in, with caret, selection, copy and paste. What may be written and what it means is
/// the business of <see cref="TextField"/> and <see cref="IntegerField"/>.
/// </summary>
public abstract class TextInput : Element
{
    private readonly LineEditor _editor;
    private string _placeholder = "";
    private TimedCall? _blinking;

    protected TextInput()
    {
        _editor = new()
        {
            Accepts = Accepts,
            Written = WhenWritten,
            Changed = Repaint,
        };
        TakesFocus = true;
        Style.Overflow = Overflow.Hidden;
        On<Focused>(_ => _blinking = Every(LineEditor.BlinkMilliseconds, Repaint));
        On<Unfocused>(_ =>
        {
            _blinking?.Stop();
            _editor.Deselect();
        });
        On<PointerDown>(down =>
        {
            if (down.Button != 0)
                return;
            PlaceCaret(down.Local.X, select: Controls.Shift);
            CapturePointer(down.Pointer);
        });
        On<PointerMove>(move =>
        {
            if (HasPointer(move.Pointer))
                PlaceCaret(move.Local.X, select: true);
        });
        On<Click>(click => PlaceCaret(click.Local.X, select: false));
        On<TextTyped>(typed =>
        {
            _editor.Write(typed.Text);
            typed.Stop();
        });
        On<KeyPressed>(pressed =>
        {
            if (_editor.Press(pressed.Key))
                pressed.Stop();
        });
    }

    /// <summary>Letters that fit; what is written or pasted beyond is cut off. 0 means any number.</summary>
    public int MaxLength
    {
        get => _editor.MaxLength;
        set => _editor.MaxLength = value;
    }

    /// <summary>False for a code of letters and digits, of which an input method would make words.</summary>
    public bool UsesInputMethod { get; set; } = true;

    /// <summary>Shown faintly while nothing is written.</summary>
    public string Placeholder
    {
        get => _placeholder;
        set
        {
            _placeholder = value;
            Repaint();
        }
    }

    /// <summary>The current text. Setting it raises no event.</summary>
    protected string Written
    {
        get => _editor.Text;
        set => _editor.Text = value;
    }

    /// <summary>Whether the text may become this.</summary>
    protected virtual bool Accepts(string text) => true;

    /// <summary>The player has changed the text.</summary>
    protected abstract void WhenWritten(string before);

    private void PlaceCaret(float x, bool select) => _editor.PlaceCaret(x, ContentBox, Computed.TextAlign, select);

    protected internal override bool HasContent => true;

    protected internal override (float Smallest, float Natural) MeasureWidths() =>
        (Computed.FontSize, Computed.FontSize * 10);

    protected internal override float MeasureHeight(float width) => _editor.Height;

    protected internal override void WhenTextStyleChanged() => _editor.Style = Computed.Text;

    protected internal override void PaintContent(Painter painter, SKRect box, in Matrix3x2 place)
    {
        if (Written == "" && _placeholder != "")
        {
            var lines = new TextBlock(_placeholder, Computed.Text).Wrap();
            var top = box.Top + (box.Height - lines.Size.Y) / 2;
            painter.Text(
                place,
                IsCrisp,
                lines,
                new(box.Left, top),
                box.Width,
                Computed.TextAlign,
                Computed.Color.WithAlpha(Computed.Color.A * 0.45f)
            );
        }
        _editor.Paint(painter, place, IsCrisp, box, Computed.TextAlign, Computed.Color, HasFocus);
    }

    protected internal override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        MaxLength = attributes.Value("max-length", 0);
        Placeholder = attributes.Text("placeholder");
    }
}

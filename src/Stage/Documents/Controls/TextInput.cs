/*
 * Turns pointer, key and typing events into edits of one string, and paints it with its selection
 * and caret. What the player types, pastes or deletes goes through Write, which replaces the span
 * between _anchor and _caret, asks Accepts and then tells WhenWritten; SetWritten does neither.
 * Both drop the cached line layout, which is built again when a position or height is next needed.
 * Positions are indices into the string, so a letter made of two surrogates takes up two.
 */
namespace Hexmarch.Documents;

using System.Numerics;
using Hexmarch.Painting;
using SkiaSharp;

/// <summary>
/// One line that the player writes in, with caret, selection, copy and paste. What may be written and what it means is the
/// business of <see cref="TextField"/> and <see cref="IntegerField"/>.
/// </summary>
public abstract class TextInput : Element
{
    private const int BlinkTime = 500;

    private string _text = "", _placeholder = "";
    private TextLines? _lines, _placeholderLines;
    /// <summary>
    /// The caret is the end that moves, the anchor the end that stays. Either may be the larger,
    /// and when they are equal nothing is selected.
    /// </summary>
    private int _caret, _anchor;
    /// <summary>
    /// How far a text too long for the box is moved to the left. It is kept between paints, so the
    /// text stays still while the caret moves inside the box.
    /// </summary>
    private float _shift;
    private bool _caretShows;
    private TimedCall? _blinking;

    protected TextInput()
    {
        TakesFocus = true;
        Style.Overflow = Overflow.Hidden;
        On<Focused>(_ => StartBlinking());
        On<Unfocused>(_ =>
        {
            _blinking?.Stop();
            // Gives up the selection, so that the next focus does not begin with the old one.
            _anchor = _caret;
            Repaint();
        });
        On<PointerDown>(down =>
        {
            if (down.Button != 0) return;
            PlaceCaret(down.Local, select: Controls.Shift);
            // PointerMove selects only while this element has the pointer, which tells a drag from
            // mere hovering.
            CapturePointer(down.Pointer);
        });
        On<PointerMove>(move => { if (HasPointer(move.Pointer)) PlaceCaret(move.Local, select: true); });
        On<Click>(click => PlaceCaret(click.Local, select: false));
        On<TextTyped>(typed => { Write(typed.Text); typed.Stop(); });
        On<KeyPressed>(pressed => { if (Press(pressed.Key)) pressed.Stop(); });
    }

    /// <summary>Letters that fit; what is written or pasted beyond is cut off. 0 means any number.</summary>
    public int MaxLength { get; set; }

    /// <summary>Shown faintly while nothing is written.</summary>
    public string Placeholder
    {
        get => _placeholder;
        set
        {
            _placeholder = value;
            Forget();
        }
    }

    protected string Written => _text;

    /// <summary>Replaces the whole text and tells nobody.</summary>
    protected void SetWritten(string text)
    {
        // The same text again leaves caret and selection where the player put them.
        if (text == _text) return;
        _text = text;
        _caret = _anchor = text.Length;
        Forget();
    }

    /// <summary>Whether the text may become this.</summary>
    protected virtual bool Accepts(string text) => true;
    /// <summary>
    /// Called after text and caret have changed, with the text as it was before.
    /// </summary>
    protected abstract void WhenWritten(string before);

    // ---- editing

    public void SelectAll() => Select(0, _text.Length);

    private void Select(int anchor, int caret)
    {
        (_anchor, _caret) = (anchor, caret);
        // A caret that has just moved shows at once, whatever the blinking was about to do.
        _caretShows = true;
        Repaint();
    }

    private (int From, int To) Selection => (Math.Min(_anchor, _caret), Math.Max(_anchor, _caret));

    /// <summary>Puts text in place of the selection.</summary>
    private void Write(string text)
    {
        var (from, to) = Selection;
        // Line breaks are control characters too, so a pasted "a\nb" becomes "ab" and the text
        // stays one line.
        text = string.Concat(text.Where(letter => !char.IsControl(letter)));
        if (MaxLength > 0)
        {
            // The selection makes room because it is about to go: with MaxLength 5, "hello"
            // written and two letters selected, 5 - 5 + 2 = 2 letters fit. A text set longer than
            // MaxLength would give less than zero, hence the lower bound.
            var room = Math.Max(0, MaxLength - _text.Length + to - from);
            // Never half of a letter that consists of two halves.
            if (text.Length > room) text = text[..(room > 0 && char.IsHighSurrogate(text[room - 1]) ? room - 1 : room)];
        }
        var next = _text[..from] + text + _text[to..];
        if (next == _text || !Accepts(next)) return;
        var before = _text;
        _text = next;
        Forget();
        Select(from + text.Length, from + text.Length);
        // Comes last, so that an override which calls SetWritten has the final word on text and
        // caret.
        WhenWritten(before);
    }

    /// <summary>False for keys that mean nothing to a text, such as Enter and Escape: they go on to the view.</summary>
    private bool Press(Key key)
    {
        var (from, to) = Selection;
        switch (key)
        {
            case Key.A when Controls.Command: SelectAll(); break;
            case Key.C when Controls.Command: Copy(); break;
            case Key.X when Controls.Command: Copy(); Write(""); break;
            case Key.V when Controls.Command: Write(Clipboard.Text); break;
            // Without Shift an arrow first collapses a selection to its end on that side; only
            // then does it step.
            case Key.Left: Move(from != to && !Controls.Shift ? from : Step(-1)); break;
            case Key.Right: Move(from != to && !Controls.Shift ? to : Step(1)); break;
            case Key.Home: Move(0); break;
            case Key.End: Move(_text.Length); break;
            case Key.Backspace: Delete(-1); break;
            case Key.Delete: Delete(1); break;
            case Key.Enter or Key.Escape or Key.Tab or Key.Up or Key.Down: return false;
        }
        return true;

        void Move(int caret) => Select(Controls.Shift ? _anchor : caret, caret);

        void Delete(int way)
        {
            // With nothing selected, the step itself becomes the selection that Write removes. At
            // the very end of the text the step leads nowhere, and Write finds nothing to change.
            if (from == to) _anchor = Step(way);
            Write("");
        }

        void Copy()
        {
            if (from != to) Clipboard.Text = _text[from..to];
        }
    }

    /// <summary>The place of the next letter to the left or right of the caret; of the next word with the command key.</summary>
    private int Step(int way)
    {
        var at = _caret;
        // Goes at least one place, then on while it stands inside a surrogate pair or, with the
        // command key, not at a word's beginning. In "ab cd" from 5 to the left: 4 is inside "cd",
        // 3 follows a space, so it stops at 3.
        do at += way;
        while (at > 0 && at < _text.Length && (char.IsLowSurrogate(_text[at]) || (Controls.Command && !(_text[at - 1] == ' ' && _text[at] != ' '))));
        return Math.Clamp(at, 0, _text.Length);
    }

    // ---- looks

    private TextLines Lines => _lines ??= new TextBlock(_text, Computed.Text).Wrap();

    private void Forget()
    {
        // Both layouts depend on the text style as well, which is why a change of style ends up
        // here too.
        _lines = _placeholderLines = null;
        Repaint();
    }

    private void StartBlinking()
    {
        // Without this a second focus would leave two timers running against each other.
        _blinking?.Stop();
        _caretShows = true;
        _blinking = Every(BlinkTime, () =>
        {
            _caretShows = !_caretShows;
            Repaint();
        });
        Repaint();
    }

    private void PlaceCaret(Vector2 at, bool select)
    {
        // Taking off TextLeft turns the pointer's place into one along the line, whether the text
        // is indented or shifted. Height does not matter with a single line.
        var caret = Lines.IndexAt(new(at.X - TextLeft, 0));
        Select(select ? _anchor : caret, caret);
    }

    private float CaretX(int index) => Lines.BoxOf(index).Left;

    /// <summary>Left end of the text: at its alignment while it fits, else moved just far enough to show the caret.</summary>
    private float TextLeft
    {
        get
        {
            const float caretWidth = 2;
            var (box, line, caret) = (ContentBox, Lines.Lines[0], CaretX(_caret));
            if (line.Width + caretWidth <= box.Width)
            {
                _shift = 0;
                return box.Left + TextLines.Indent(line, box.Width, Computed.TextAlign);
            }
            // In a box 100 wide a caret at 150 needs a shift of 150 + 2 - 100 = 52. Going back to
            // 30 lowers it to 30, which puts the caret at the left edge; anywhere between, the
            // shift stays.
            _shift = Math.Max(Math.Min(_shift, caret), caret + caretWidth - box.Width);
            return box.Left - _shift;
        }
    }

    protected internal override bool HasContent => true;
    /// <summary>
    /// Depends on the font alone, so the field does not grow or shrink while somebody writes.
    /// </summary>
    protected internal override (float Smallest, float Natural) MeasureWidths() => (Computed.FontSize, Computed.FontSize * 10);
    protected internal override float MeasureHeight(float width) => Lines.Size.Y;
    protected internal override void WhenTextStyleChanged() => Forget();

    protected internal override void PaintContent(Painter painter, SKRect box, in Matrix3x2 place)
    {
        painter.Canvas.Save();
        painter.Clip(place, IsCrisp, Size, Computed.Radii);
        var top = box.Top + (box.Height - Lines.Size.Y) / 2;
        // Reading this also updates _shift, and selection, text and caret must share the one
        // result.
        var left = TextLeft;
        var colour = Computed.Color;
        if (HasFocus && _anchor != _caret)
        {
            var (from, to) = Selection;
            painter.Rectangle(place, IsCrisp, new(left + CaretX(from), top, left + CaretX(to), top + Lines.Size.Y), colour.WithAlpha(0.25f));
        }
        // Indent and shift are already in left, so the text is drawn from there without a width;
        // the placeholder is aligned in the box instead.
        if (_text != "") painter.Text(place, IsCrisp, Lines, new(left, top), 0, TextAlign.Left, colour);
        else if (_placeholder != "")
        {
            _placeholderLines ??= new TextBlock(_placeholder, Computed.Text).Wrap();
            painter.Text(place, IsCrisp, _placeholderLines, new(box.Left, top), box.Width, Computed.TextAlign, colour.WithAlpha(colour.A * 0.45f));
        }
        if (HasFocus && _caretShows)
        {
            var caret = left + CaretX(_caret);
            painter.Rectangle(place, IsCrisp, new(caret, top + Lines.Size.Y * 0.12f, caret + Computed.FontSize / 14, top + Lines.Size.Y * 0.88f), colour);
        }
        painter.Canvas.Restore();
    }

    protected internal override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        MaxLength = attributes.Value("max-length", 0);
        Placeholder = attributes.Text("placeholder");
    }
}

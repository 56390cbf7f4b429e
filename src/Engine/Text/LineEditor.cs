namespace Hexmarch.Engine.Painting;

using System.Globalization;
using System.Numerics;
using SkiaSharp;

/// <summary>
/// The editing of one line of text with a caret and a selection, for both UI toolkits. The field that owns it validates
/// and draws the text.
/// </summary>
internal sealed class LineEditor
{
    private const double BlinkTime = 0.5;

    private string _text = "";
    private TextLines? _lines;
    private TextStyle _style = new(24);
    private int _caret;
    private int _anchor;
    private float _shift;
    private double _shownAt;

    /// <summary>Whether the text may become this.</summary>
    public Func<string, bool> Accepts { get; init; } = _ => true;

    /// <summary>The player has changed the text, which was this before.</summary>
    public Action<string> Written { get; init; } = _ => { };

    /// <summary>It needs a repaint.</summary>
    public Action Changed { get; init; } = () => { };

    /// <summary>Letters that fit; what is written or pasted beyond is cut off. 0 means any number.</summary>
    public int MaxLength { get; set; }

    public string Text
    {
        get => _text;
        set
        {
            if (_text == value)
                return;
            _text = value;
            _lines = null;
            Select(value.Length, value.Length);
        }
    }

    public TextStyle Style
    {
        set
        {
            if (_style == value)
                return;
            _style = value;
            _lines = null;
        }
    }

    public float Height => Lines.Size.Y;

    public void SelectAll() => Select(0, _text.Length);

    public void Deselect() => Select(_caret, _caret);

    private void Select(int anchor, int caret)
    {
        _anchor = anchor;
        _caret = caret;
        _shownAt = Stage.Clock.RealTime;
        Changed();
    }

    private (int From, int To) Selection => (Math.Min(_anchor, _caret), Math.Max(_anchor, _caret));

    /// <summary>Puts text in place of the selection.</summary>
    public void Write(string text)
    {
        var (from, to) = Selection;
        text = string.Concat(text.Where(letter => !char.IsControl(letter)));
        if (MaxLength > 0)
        {
            var room = Math.Max(0, MaxLength - _text.Length + to - from);
            // Never split a surrogate pair.
            if (text.Length > room)
                text = text[..(room > 0 && char.IsHighSurrogate(text[room - 1]) ? room - 1 : room)];
        }
        var next = _text[..from] + text + _text[to..];
        if (next == _text || !Accepts(next))
            return;
        var before = _text;
        _text = next;
        _lines = null;
        Select(from + text.Length, from + text.Length);
        Written(before);
    }

    /// <summary>False for keys that mean nothing to a text, such as Enter and Escape: they go on to the view.</summary>
    public bool Press(Key key)
    {
        var (from, to) = Selection;
        switch (key)
        {
            case Key.A when Controls.Command:
                SelectAll();
                break;
            case Key.C when Controls.Command:
                Copy();
                break;
            case Key.X when Controls.Command:
                Copy();
                Write("");
                break;
            case Key.V when Controls.Command:
                Write(InOneLine(Clipboard.Text));
                break;
            case Key.Left:
                Move(from != to && !Controls.Shift ? from : Step(-1));
                break;
            case Key.Right:
                Move(from != to && !Controls.Shift ? to : Step(1));
                break;
            case Key.Home:
                Move(0);
                break;
            case Key.End:
                Move(_text.Length);
                break;
            case Key.Backspace:
                Delete(-1);
                break;
            case Key.Delete:
                Delete(1);
                break;
            case Key.Enter or Key.Escape or Key.Tab or Key.Up or Key.Down:
                return false;
        }
        return true;

        void Move(int caret) => Select(Controls.Shift ? _anchor : caret, caret);

        void Delete(int way)
        {
            if (from == to)
                _anchor = Step(way);
            Write("");
        }

        void Copy()
        {
            if (from != to)
                Clipboard.Text = _text[from..to];
        }
    }

    /// <summary>Copied lines, and columns of a table, with a space between them.</summary>
    private static string InOneLine(string text) =>
        string.Join(' ', text.Split(['\r', '\n', '\t'], StringSplitOptions.RemoveEmptyEntries));

    /// <summary>
    /// The place of the next letter to the left or right of the caret; of the next word with the command key.
    /// </summary>
    private int Step(int way)
    {
        var at = _caret;
        // A letter with its accents, or an emoji, may have many characters.
        var letters = StringInfo.ParseCombiningCharacters(_text);
        do
        {
            at += way;
        } while (
            at > 0
            && at < _text.Length
            && (!letters.Contains(at) || (Controls.Command && !(_text[at - 1] == ' ' && _text[at] != ' ')))
        );
        return Math.Clamp(at, 0, _text.Length);
    }

    /// <summary>Moves the caret to a clicked point, or extends the selection there.</summary>
    public void PlaceCaret(float x, SKRect box, TextAlign align, bool select)
    {
        var caret = Lines.IndexAt(new(x - Left(box, align), 0));
        Select(select ? _anchor : caret, caret);
    }

    private TextLines Lines => _lines ??= new TextBlock(_text, _style).Wrap();

    private float CaretX(int index) => Lines.BoxOf(index).Left;

    private const float CaretWidth = 2;

    private bool Fits(SKRect box) => Lines.Lines[0].Width + CaretWidth <= box.Width;

    /// <summary>Left end of the text as it is seen now: at its alignment while it fits.</summary>
    private float Left(SKRect box, TextAlign align) =>
        Fits(box) ? box.Left + TextLines.Indent(Lines.Lines[0], box.Width, align) : box.Left - _shift;

    /// <summary>
    /// A long text shows its beginning; while it is edited, it scrolls just far enough to show the caret.
    /// </summary>
    private void Follow(SKRect box, bool hasFocus)
    {
        var caret = CaretX(_caret);
        _shift = hasFocus && !Fits(box) ? Math.Max(Math.Min(_shift, caret), caret + CaretWidth - box.Width) : 0;
    }

    /// <summary>The caret's blink interval: repaint this often while the field has the focus.</summary>
    public const int BlinkMilliseconds = (int)(BlinkTime * 1000);

    public void Paint(
        Painter painter,
        in Matrix3x2 place,
        bool crisp,
        SKRect box,
        TextAlign align,
        Colour colour,
        bool hasFocus
    )
    {
        Follow(box, hasFocus);
        var top = box.Top + (box.Height - Lines.Size.Y) / 2;
        var left = Left(box, align);
        if (hasFocus && _anchor != _caret)
        {
            var (from, to) = Selection;
            painter.Rectangle(
                place,
                crisp,
                new(left + CaretX(from), top, left + CaretX(to), top + Lines.Size.Y),
                colour.WithAlpha(0.25f)
            );
        }
        painter.Text(place, crisp, Lines, new(left, top), 0, TextAlign.Left, colour);
        if (!hasFocus || (int)((Stage.Clock.RealTime - _shownAt + 0.01) / BlinkTime) % 2 != 0)
            return;
        var caret = left + CaretX(_caret);
        painter.Rectangle(
            place,
            crisp,
            new(caret, top + Lines.Size.Y * 0.12f, caret + _style.Size / 14, top + Lines.Size.Y * 0.88f),
            colour
        );
    }
}

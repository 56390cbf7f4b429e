namespace project.core.view;

using Hexmarch.Engine.Documents;
using Hexmarch.Engine.Painting;
using Kiv;

/// <summary>
/// The label of every view. It shows literal text or the text of a key, follows a change of language, and can shrink
/// its font to fit a width.
/// </summary>
public class GameLabel : Element
{
    private const int SmallestFontSize = 12;

    private static event Action? OnLanguageChanged;

    private string? _locKey;
    private bool _autoFit;
    private int _maxFontSize;
    private int _fitWidth;

    public GameLabel()
    {
        AddClass("game-label");
        Inner = this.Append(new Label(), "game-label-inner");
        On<Attached>(_ => OnLanguageChanged += ApplyLocalization);
        On<Detached>(_ => OnLanguageChanged -= ApplyLocalization);
    }

    /// <summary>See <see cref="SetTextOrKey"/>. For what a player wrote, use <see cref="Plain"/>.</summary>
    public GameLabel(string textOrKey)
        : this() => SetTextOrKey(textOrKey);

    public GameLabel(string key, bool localize)
        : this()
    {
        if (localize)
            locKey = key;
        else
            text = key;
    }

    public Label Inner { get; }

    /// <summary>The text that is shown. Setting it drops the key.</summary>
    public string text
    {
        get => Inner.Text;
        set
        {
            _locKey = null;
            Display(value);
        }
    }

    /// <summary>The key whose text is shown. An empty key leaves the text as it is.</summary>
    public string? locKey
    {
        get => _locKey;
        set
        {
            _locKey = value;
            ApplyLocalization();
        }
    }

    /// <summary>
    /// A label for names and other texts of players: never translated, and inline tags are shown as written.
    /// </summary>
    public static GameLabel Plain(string text) => new() { Inner = { IsRich = false }, text = text };

    /// <summary>Lets every label on screen look its key up again, after a change of language.</summary>
    public static void RefreshAll() => OnLanguageChanged?.Invoke();

    public static bool IsNumeric(string text) =>
        text != "" && text.All(letter => char.IsDigit(letter) || letter is '+' or ',' or '-' or '.');

    /// <summary>A number is shown as it is. Any other text is taken as a key, and shows itself if it is none.</summary>
    public void SetTextOrKey(string textOrKey)
    {
        if (textOrKey == "" || IsNumeric(textOrKey))
            text = textOrKey;
        else
            locKey = textOrKey;
    }

    /// <summary>Keeps the text on one line, in the largest font size up to the given one that fits the width.</summary>
    public void SetAutoFit(int fitWidth, int maxFontSize)
    {
        _fitWidth = fitWidth;
        _maxFontSize = maxFontSize;
        _autoFit = true;
        AddClass("game-label--autofit");
        Style.Overflow = Overflow.Hidden;
        Inner.Style.WhiteSpace = WhiteSpace.NoWrap;
        Inner.Style.TextAlign = TextAlign.Center;
        Inner.Style.VerticalAlign = VerticalAlign.Middle;
        ApplyAutoFit();
    }

    protected override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        var fitWidth = attributes.Value("fit-width", 0);
        var maxFontSize = attributes.Value("max-font-size", 0);
        if (attributes.Value("auto-fit", false))
            SetAutoFit(fitWidth, maxFontSize);
        if (attributes.Text("loc-key") is { Length: > 0 } key)
            locKey = key;
    }

    private void ApplyLocalization()
    {
        if (string.IsNullOrEmpty(_locKey))
            return;
        var isTableKey = _locKey.Contains(':') && !_locKey.Contains(' ');
        var found = isTableKey ? Localization.Instance.GetOnlineValue(_locKey) : ViewTools.L(_locKey);
        Display(found == "" ? _locKey : found);
    }

    private void Display(string shown)
    {
        Inner.Text = shown;
        var isNumber = IsNumeric(shown);
        Inner.SetClass("game-label--num", isNumber);
        Inner.SetClass("game-label--text", !isNumber);
        ApplyAutoFit();
    }

    // The width is estimated, not measured: the size is known before the first layout.
    private void ApplyAutoFit()
    {
        if (!_autoFit || _fitWidth < 1 || _maxFontSize < 1 || text == "")
            return;
        var estimate = text.Sum(EstimatedWidth) * _maxFontSize;
        var shrunk = Math.Max(SmallestFontSize, (int)(_fitWidth * _maxFontSize / estimate));
        Inner.RemoveClass("game-label-inner");
        Inner.AddClass("game-label-fitted");
        Inner.Style.FontSize = estimate > _fitWidth ? shrunk : _maxFontSize;
    }

    private static float EstimatedWidth(char letter) =>
        letter switch
        {
            > '\u00ff' => 1,
            ' ' => 0.3f,
            _ => 0.55f,
        };
}

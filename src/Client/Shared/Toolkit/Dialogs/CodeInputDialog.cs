namespace project.core.view;

using Hexmarch.Backend;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// Asks for the six characters of a room's password or for a player code, and hands it over as soon as the last one arrives. The player
/// types into an invisible field, which cells mirror.
/// </summary>
public sealed class CodeInputDialog : DialogView
{
    public const string TemplateName = "CodeInputDialog";
    public const int CodeLength = 6;

    /// <summary>A code may be pasted with everything around it.</summary>
    private const int LongestPaste = 80;

    private readonly List<Label> _cellLabels = [];
    private readonly Element _cells;
    private readonly TextField _codeInput;
    private Action<string>? _onCode;
    private bool _isPlayerCode;

    public CodeInputDialog()
    {
        LoadTemplate(TemplateName);
        _codeInput = Part<TextField>("code-input");
        _codeInput.On<Focused>(_ => UpdateCells());
        _codeInput.On<Unfocused>(_ => UpdateCells());
        _codeInput.On<Changed<string>>(change => OnChanged(change.Value));
        Part("close-btn").OnClick(Hide);
        _cells = Part("code-cells");
        _cells.OnClick(_codeInput.TakeFocus);
    }

    private int Length => _isPlayerCode ? PlayerCode.Length : CodeLength;

    public void Show(Action<string>? onCode) => Show(title: null, hint: null, onCode);

    /// <summary>Title and hint are shown as they are; null keeps the former text.</summary>
    public void Show(string? title, string? hint, Action<string>? onCode, bool isPlayerCode = false)
    {
        _onCode = onCode;
        _isPlayerCode = isPlayerCode;
        _codeInput.MaxLength = isPlayerCode ? LongestPaste : CodeLength;
        _codeInput.UsesInputMethod = !isPlayerCode;
        SetClass("code-input--long", isPlayerCode);
        BuildCells();
        SetLabel("title-label", title);
        SetLabel("hint-label", hint);
        _codeInput.SetValueWithoutNotify("");
        UpdateCells();
        ShowDialog();
        // On a phone the keyboard would cover the dialog: it comes with a tap on the cells.
        if (!GameCenter.IsMobile())
            FocusSoon(_codeInput);
    }

    public override void Hide()
    {
        _onCode = null;
        base.Hide();
    }

    private void BuildCells()
    {
        _cells.Clear();
        _cellLabels.Clear();
        for (var i = 0; i < Length; i++)
        {
            if (_isPlayerCode && i > 0 && i % PlayerCode.Group == 0)
                _cells.Append("code-input-gap");
            var cell = _cells.Append("code-input-cell");
            _cellLabels.Add(cell.Append(new Label(), "code-input-cell-text"));
        }
    }

    private void OnChanged(string text)
    {
        var code = _isPlayerCode ? string.Concat(PlayerCode.SignsOf(text).Take(Length)) : text;
        if (code != text)
            _codeInput.SetValueWithoutNotify(code);
        UpdateCells();
        if (code.Length == Length)
        {
            var onCode = _onCode;
            Hide();
            onCode?.Invoke(code);
        }
    }

    private void UpdateCells()
    {
        var code = _codeInput.Value;
        foreach (var (i, label) in _cellLabels.Index())
        {
            label.Text = i < code.Length ? $"{code[i]}" : "";
            label.Parent!.SetClass("code-input-cell--filled", i < code.Length);
            label.Parent.SetClass("code-input-cell--active", _codeInput.HasFocus && i == code.Length);
        }
    }

    private void SetLabel(string name, string? text)
    {
        if (text is not null)
            Part<GameLabel>(name).text = text;
    }
}

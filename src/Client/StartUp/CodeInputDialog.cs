namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// Asks for a code of six characters, and hands it over as soon as the last one arrives. The player types into an
/// invisible field, which six cells mirror.
/// </summary>
public sealed class CodeInputDialog : DialogView
{
    public const string TemplateName = "CodeInputDialog";
    public const int CodeLength = 6;

    private readonly List<Label> _cellLabels = [];
    private readonly TextField _codeInput;
    private Action<string>? _onCode;

    public CodeInputDialog()
    {
        LoadTemplate(TemplateName);
        _codeInput = Part<TextField>("code-input");
        _codeInput.MaxLength = CodeLength;
        _codeInput.On<Focused>(_ => UpdateCells());
        _codeInput.On<Unfocused>(_ => UpdateCells());
        _codeInput.On<Changed<string>>(change => OnChanged(change.Value));
        Part("close-btn").OnClick(Hide);
        var cells = Part("code-cells");
        cells.OnClick(_codeInput.TakeFocus);
        for (var i = 0; i < CodeLength; i++)
        {
            var cell = cells.Append("code-input-cell");
            _cellLabels.Add(cell.Append(new Label(), "code-input-cell-text"));
        }
    }

    public void Show(Action<string>? onCode) => Show(title: null, hint: null, onCode);

    /// <summary>Title and hint are shown as they are; null keeps the former text.</summary>
    public void Show(string? title, string? hint, Action<string>? onCode)
    {
        _onCode = onCode;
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

    private void OnChanged(string code)
    {
        UpdateCells();
        if (code.Length == CodeLength)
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

namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>A text field that reports every edit.</summary>
public class InputHelper : ControlHelper
{
    private Language _language = Language.None;

    /// <summary>The key of the text that the empty field shows.</summary>
    public string placeholder = "";

    public override BindDataType bindDataType => BindDataType.String;

    private InputField Field => SceneObject.GetOrAdd<InputField>();

    public override void BindData(string value) => Field.Text = value;

    protected override void SetUpControl(Json json)
    {
        if (placeholder != "" && NodeTexts.LanguageChanged(ref _language))
            Field.Placeholder = NodeTexts.Local(placeholder);
    }

    protected override void WhenStarted() => Field.Changed += Report;

    private void Report(string text)
    {
        if (Reports)
            Change(text);
    }
}

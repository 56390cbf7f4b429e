namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>Pours a value of several pieces between commas into a format, which a flag of the bound object may choose.</summary>
public class FormatTextHelper : NodeHelper
{
    private (string Value, string Format)? _shown;

    public SelectKey judgeKey = SelectKey.None;
    public string format = "";
    public string successFormat = "";
    public string failFormat = "";

    // Where a format is read that the template leaves empty.
    public SelectKey formatKey = SelectKey.None;
    public SelectKey successFormatKey = SelectKey.None;
    public SelectKey failFormatKey = SelectKey.None;
    public bool online;
    public bool auto;
    public TextExtend? textExtend;
    public AdaptiveSize? adaptiveSize;
    public RectNode? rectTransform;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        var chosen = online ? NodeTexts.Online(ChooseFormat()) : ChooseFormat();
        if (string.IsNullOrEmpty(value) || _shown == (value, chosen) || SceneObject.Get<Text>() is not { } label)
            return;
        _shown = (value, chosen);
        label.Content = NodeTexts.Format(chosen, value.Split(','));
        if (auto)
            (rectTransform ?? OwnRect).Resize(new(label.PreferredWidth, label.FontSize * label.LineHeight));
        textExtend?.Refresh();
        adaptiveSize?.Refresh();
    }

    private string ChooseFormat()
    {
        if (judgeKey.IsEmpty())
            return OrAt(format, formatKey);
        return Pick(judgeKey).Flag ? OrAt(successFormat, successFormatKey) : OrAt(failFormat, failFormatKey);
    }

    private string OrAt(string written, SelectKey select) => written != "" ? written : Pick(select).Text;
}

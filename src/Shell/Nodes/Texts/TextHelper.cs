namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Shows a text: translated, formatted, with a placeholder, a prefix and a suffix.</summary>
public class TextHelper : DimmableHelper
{
    public enum UnderlineType
    {
        None,
        Always,

        /// <summary>Under a value, but not under the placeholder.</summary>
        Exist,
    }

    private Language _language = Language.None;
    private string? _shown;

    public string disableText = "";
    public string originText = "";

    /// <summary>A fixed text, shown without any value.</summary>
    public string localText = "";

    /// <summary>Shown in place of an empty value.</summary>
    public string placeholder = "";
    public bool placeholderOnline;

    /// <summary>The value is a key of the program's texts.</summary>
    public bool local;

    /// <summary>The value is a key of the content's texts.</summary>
    public bool online;

    /// <summary>"{0}" stands for the value. It may itself be the key of a text.</summary>
    public string format = "";
    public string prefix = "";
    public string suffix = "";
    public SelectKey prefixKey = SelectKey.None;
    public SelectKey suffixKey = SelectKey.None;

    /// <summary>Sizes the rectangle to the text.</summary>
    public bool auto;

    /// <summary>With <see cref="auto"/>, keeps the width and grows by whole lines.</summary>
    public bool wrap;

    /// <summary>The node's own when it is not set.</summary>
    public RectNode? rectTransform;
    public UnderlineType underlineType;
    public TextExtend? textExtend;
    public AdaptiveSize? adaptiveSize;

    public override BindDataType bindDataType => BindDataType.String;

    public override void SetData(Json json)
    {
        CheckLanguage();
        ReadAffix(prefixKey, json, ref prefix);
        ReadAffix(suffixKey, json, ref suffix);
        base.SetData(json);
    }

    public override void BindData(string value)
    {
        CheckLanguage();
        UpdateText(value ?? "");
    }

    public override void BindData(bool value)
    {
        CheckLanguage();
        base.BindData(value);
    }

    public override void Enabled()
    {
        base.Enabled();
        if (originText != "")
            UpdateText(originText);
    }

    public override void Disabled()
    {
        base.Disabled();
        if (disableText != "")
            UpdateText(disableText);
    }

    public void UpdateText(string value)
    {
        if (cache && _shown == value)
            return;
        _shown = value;
        var text = GetText(value);
        textExtend?.useUnderline =
            underlineType == UnderlineType.Always || (underlineType == UnderlineType.Exist && text != "");
        if (text == "")
            text = GetPlaceholder(placeholder);
        else if (format != "")
            text = NodeTexts.Format(GetFormat(format), text);
        SetText(text);
    }

    public string GetText(string value) => NodeTexts.Translate(value, local, online);

    public string GetPlaceholder(string text) => placeholderOnline ? NodeTexts.Online(text) : text;

    public string GetFormat(string text) => NodeTexts.Local(text);

    /// <summary>Shows a text as it is, between prefix and suffix.</summary>
    public void SetText(string text)
    {
        Label?.Content = prefix + text + suffix;
        Refresh();
    }

    public void Refresh()
    {
        if (auto)
            Auto();
        textExtend?.Refresh();
        adaptiveSize?.Refresh();
    }

    public void Auto()
    {
        var rect = rectTransform ?? OwnRect;
        var size = new Vector2(GetWidth(), GetHeight());
        if (wrap)
            size = new(rect.Width, size.Y * Math.Max(1, MathF.Ceiling(size.X / rect.Width)));
        rect.Resize(size);
    }

    /// <summary>The width of the text on one line.</summary>
    public float GetWidth() => Label?.PreferredWidth ?? 0;

    /// <summary>The height of one line.</summary>
    public float GetHeight() => Label is { } label ? label.FontSize * label.LineHeight : 0;

    public void CheckLanguage()
    {
        if (!NodeTexts.LanguageChanged(ref _language))
            return;
        _shown = null;
        UpdateLocal();
    }

    /// <summary>Keeps what the label shows as the node's fixed text, a key of the program's texts.</summary>
    public void SaveLocal() => local |= KeepText();

    /// <summary>The same, as a key of the content's texts.</summary>
    public void SaveLocalByOnline() => online |= KeepText();

    public void UpdateLocal()
    {
        if (localText != "")
            UpdateText(localText);
    }

    /// <summary>A fixed text needs no binding to appear.</summary>
    protected override void WhenShown()
    {
        if (localText != "")
            CheckLanguage();
    }

    private bool KeepText()
    {
        if (Label is not { Content: not "" } label)
            return false;
        localText = label.Content;
        return true;
    }

    private void ReadAffix(SelectKey select, Json json, ref string affix)
    {
        if (select.IsEmpty())
            return;
        var text = Pick(select, json).Text;
        if (text != affix)
            _shown = null;
        affix = text;
    }
}

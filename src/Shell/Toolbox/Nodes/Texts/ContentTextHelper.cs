namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>A bubble that sizes itself to its text.</summary>
public class ContentTextHelper : NodeHelper
{
    private Language _language = Language.None;
    private string? _shown;

    public RectNode? imageRect;
    public RectNode? textRect;
    public Text? text;
    public bool online;
    public string localText = "";

    /// <summary>As wide as the longest line, without limits.</summary>
    public bool autoWidth;
    public int maxWidth;
    public int minWidth;
    public int minHeight;
    public int lineHeight;
    public float horizontalPadding;
    public float verticalPadding;
    public AdaptiveSize? adaptiveSize;

    public override BindDataType bindDataType => BindDataType.String;

    public override void SetData(Json json)
    {
        CheckLanguage();
        base.SetData(json);
    }

    public override void BindData(string value) => UpdateText(value ?? "");

    public void Show() => SceneObject.Active = true;

    public void Hide() => SceneObject.Active = false;

    public void CheckLanguage()
    {
        if (!NodeTexts.LanguageChanged(ref _language))
            return;
        _shown = null;
        if (localText != "")
            UpdateText(localText);
    }

    public void UpdateText(string value)
    {
        if (_shown == value)
            return;
        _shown = value;
        text?.Content = (online ? NodeTexts.Online(value) : value).Replace("\\n", "\n");
        Refresh();
    }

    /// <summary>Keeps what the bubble shows as its fixed text, a key of the content's texts.</summary>
    public void SaveLocalByOnline()
    {
        if (text is not { Content: not "" } label)
            return;
        localText = label.Content;
        online = true;
    }

    public void Refresh()
    {
        Auto();
        adaptiveSize?.Refresh();
    }

    public void Auto()
    {
        if (text is null)
            return;
        var widest = text.PreferredWidth;
        var width = widest;
        var rows = text.Content.Count('\n') + 1;
        if (!autoWidth)
        {
            var room = Math.Max(1, maxWidth - 2 * horizontalPadding);
            width = widest > room ? room : Math.Max(widest, minWidth - 2 * horizontalPadding);
            rows *= (int)MathF.Ceiling(widest / room);
        }
        var height = widest != 0 ? rows * lineHeight : Math.Max(minHeight - 2 * verticalPadding, 0);
        textRect?.Resize(new(width, height));
        imageRect?.Resize(new(width + 2 * horizontalPadding, height > 0 ? height + 2 * verticalPadding : 0));
    }
}

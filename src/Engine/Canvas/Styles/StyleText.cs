namespace Hexmarch.Engine.Canvases;

using Hexmarch.Engine.Documents;

/// <summary>Declarations as a template writes them on a box. They may use the words of the palette: <c>var(--ink)</c>.</summary>
public sealed class StyleText : IShared, IFromText<StyleText>
{
    private List<(StyleKey Key, StyleValue Value)> _values = [];

    public static StyleText FromText(string text)
    {
        var words = text.Contains("var(") ? Resources.Load<StyleSheet>(BoxLayout.BaseSheet) : null;
        return new()
        {
            _values = StyleReader.ReadAll(words is null ? text : StyleSheetReader.ReplaceWords(text, words)),
        };
    }

    internal void ApplyTo(InlineStyle style)
    {
        foreach (var (key, value) in _values)
            style.Set(key, value);
    }
}

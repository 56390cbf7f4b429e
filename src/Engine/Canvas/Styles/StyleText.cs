namespace Hexmarch.Engine.Canvases;

using Hexmarch.Engine.Documents;

/// <summary>The inline style of a box in a template. It may use the palette's variables: <c>var(--ink)</c>.</summary>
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

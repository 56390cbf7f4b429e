namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Shows several values in one format. Numbers stay numbers, so "{0:0.#}" and "{0:P0}" work; texts are translated.</summary>
public sealed class ValuesHelper : NodeHelper
{
    private Language _language = Language.None;
    private Json[] _shown = [];

    public List<SelectKey> keys = [];

    /// <summary>A format, or the key of one.</summary>
    public string format = "{0}";

    /// <summary>Texts are shown as they are: names that players chose.</summary>
    public bool verbatim;

    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj)
    {
        var changed = NodeTexts.LanguageChanged(ref _language);
        if (_shown.Length != keys.Count)
            _shown = [.. keys.Select(_ => Json.Missing)];
        for (var i = 0; i < keys.Count; i++)
        {
            var value = Pick(keys[i]);
            if (value.IsList)
                value = value.Count;
            changed |= !value.SameAs(_shown[i]);
            _shown[i] = value;
        }
        if (changed)
            SceneObject.Get<Text>()?.Content = Texts.Translate(format, Array.ConvertAll(_shown, ArgumentOf));
    }

    private object ArgumentOf(Json value)
    {
        if (value.IsNumber)
            return value.Number == value.Long ? value.Long : (object)value.Number;
        return verbatim ? value.Text : NodeTexts.Local(value.Text);
    }
}

namespace Kiv;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows one attribute as a player reads it: a rate, seconds, or a word for its range.</summary>
public class AttrHelper : NodeHelper
{
    public enum Handle
    {
        None,
        RateToSpeed,

        /// <summary>Milliseconds between actions become actions a minute.</summary>
        TimeToSpeed,
        ReplaceValue,

        /// <summary>Milliseconds become seconds.</summary>
        Time,
    }

    /// <summary>The word for values up to this one.</summary>
    [Saved]
    public class ReplaceValueItem
    {
        public int value;
        public string text = "";
    }

    public Handle handle;
    public string attrKey = "";

    /// <summary>Wins over <see cref="attrKey"/>.</summary>
    public string customAttrKey = "";
    public string placeholder = "0";
    public string format = "";
    public List<ReplaceValueItem> list = [];

    /// <summary>Shows the result, and may translate it.</summary>
    public TextHelper? TextHelper;

    public override BindDataType bindDataType => BindDataType.Object;

    public override void BindData(Json obj)
    {
        var raw = obj[customAttrKey != "" ? customAttrKey : attrKey];
        var text = Convert(raw is { Exists: true, Text: not "" } ? raw : placeholder);
        SetText(format == "" ? text : NodeTexts.Format(format, text));
    }

    public void SetText(string text)
    {
        if (TextHelper is not null)
            TextHelper.SetData(text);
        else
            SceneObject.Get<Text>()?.Content = text;
    }

    private string Convert(Json value) =>
        handle switch
        {
            Handle.TimeToSpeed => Digits(value.Float == 0 ? 0 : 60 / (value.Float / 1000)),
            Handle.Time => Digits(value.Float / 1000),
            Handle.ReplaceValue => (list.Find(entry => entry.value >= value.Float) ?? list[^1]).text,
            _ => value.Text,
        };

    private static string Digits(float number) => number.ToString("G7", CultureInfo.InvariantCulture);
}

namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Says how long ago a moment was, in a phrase of its table.</summary>
public class DateFormatHelper : NodeHelper
{
    /// <summary>The phrase from this age on.</summary>
    [Saved]
    public class ShowDateItem
    {
        public int second;
        public string text = "";
    }

    public bool online;

    /// <summary>The youngest age first.</summary>
    public List<ShowDateItem> list = [];

    public override BindDataType bindDataType => BindDataType.Int;

    public override void BindData(int value)
    {
        var age = DateTools.GetNowTime() - value;
        var phrase = (list.FindLast(entry => age >= entry.second) ?? list[0]).text;
        SceneObject.Get<Text>()?.Content = online ? NodeTexts.Online(phrase) : phrase;
    }
}

namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Shows an attribute against its base value. The formats get the base, the difference and the present value.</summary>
public class SuperAttrHelper : NodeHelper
{
    public enum Handle
    {
        None,
        RateToSpeed,
        TimeToSpeed,
    }

    public Handle handle;
    public string attrKey = "";
    public SelectKey attrDataKey = SelectKey.None;
    public SelectKey originalAttrDataKey = SelectKey.None;
    public string originalFormat = "{0}";
    public string changeFormat = "{2}";

    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj)
    {
        var present = Pick(attrDataKey)[attrKey].Int;
        var original = Pick(originalAttrDataKey)[attrKey].Int;
        var format = present == original ? originalFormat : changeFormat;
        var difference = Convert(present) - Convert(original);
        SetText(NodeTexts.Format(format, Convert(original), difference, Convert(present)));
    }

    public void SetText(string text) => SceneObject.Get<Text>()?.Content = text;

    public void SetColor(Colour colour) => SceneObject.Get<Text>()?.Colour = colour;

    private int Convert(int value)
    {
        if (handle != Handle.TimeToSpeed)
            return value;
        var seconds = value / 1000;
        return seconds == 0 ? 0 : 60 / seconds;
    }
}

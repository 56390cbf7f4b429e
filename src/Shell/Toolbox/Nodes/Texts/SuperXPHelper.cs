namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Shows the experience within the present level, as text and as a bar. Past the last level it is full.</summary>
public class SuperXPHelper : NodeHelper
{
    public BindDataType dataType = BindDataType.Int;
    public string xpKey = "";
    public string levelKey = "";

    /// <summary>The object that holds the experience.</summary>
    public SelectKey attrKey = SelectKey.None;

    /// <summary>The array of the total experience at which each level is complete.</summary>
    public SelectKey xpInfoKey = SelectKey.None;
    public string format = "{0}/{1}";
    public Text? Text;
    public Image? Image;
    public Slider? Slider;

    public override BindDataType bindDataType => dataType;

    public override void BindData(Json obj) => SetData(obj[levelKey].Int);

    public override void BindData(int value)
    {
        var table = Pick(xpInfoKey);
        var level = Math.Min(Math.Max(value, 1), table.Count);
        var start = table[level - 2].Int;
        var needed = table[level - 1].Int - start;
        var isFull = table.Count > 0 && (value > table.Count || needed <= 0);
        var gained = isFull ? needed : Pick(attrKey)[xpKey].Int - start;
        var fraction = isFull ? 1 : (float)gained / Math.Max(1, needed);
        SetText(NodeTexts.Format(format, gained, needed));
        Image?.FillAmount = fraction;
        Slider?.Value = fraction;
    }

    public void SetText(string text) => Text?.Content = text;
}

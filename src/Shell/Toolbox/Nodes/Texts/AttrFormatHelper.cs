namespace Kiv;

using Hexmarch;

/// <summary>Shows an attribute and its count in a format.</summary>
public class AttrFormatHelper : DimmableHelper
{
    public string attrKey = "";
    public string attrCountKey = "";
    public string format = "{0}";

    public override BindDataType bindDataType => BindDataType.Object;

    public override void BindData(Json obj) =>
        SetText(NodeTexts.Format(format, OrZero(obj[attrKey]), OrZero(obj[attrCountKey])));

    public void SetText(string text) => Label?.Content = text;

    private static string OrZero(Json value) => value is { Exists: true, Text: not "" } ? value.Text : "0";
}

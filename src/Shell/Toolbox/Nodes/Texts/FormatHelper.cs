namespace Kiv;

/// <summary>Formats its text and gives it to another node.</summary>
public class FormatHelper : NodeHelper
{
    public string format = "{0}";
    public NodeHelper? helper;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value) => helper?.SetData(NodeTexts.Format(format, value));
}

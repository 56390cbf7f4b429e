namespace Kiv;

/// <summary>Keeps the last text that it was given, for whoever reads the node; it shows nothing.</summary>
public class TextStreamHelper : NodeHelper
{
    public string Content { get; private set; } = "";

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string? s) => Content = s ?? "";
}

namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>Shows an outline while its value is true.</summary>
public class SelectOutlineHelper : NodeHelper
{
    /// <summary>A graphic that draws the outline, such as an image with only a border.</summary>
    public Graphic? outline;

    public override BindDataType bindDataType => BindDataType.Bool;

    public override void BindData(bool value) => outline?.IsEnabled = value;
}

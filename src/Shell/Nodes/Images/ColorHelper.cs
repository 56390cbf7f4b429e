namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>Tints the node's text or image with the colour of the settings that its value names.</summary>
public class ColorHelper : NodeHelper
{
    private string? _shown;

    /// <summary>The colour group, for example "Player".</summary>
    public string type = "";

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        if (_shown == value)
            return;
        _shown = value;
        Graphic.ContentOf(SceneObject)?.Colour = ColorTools.Get(type, value);
    }
}

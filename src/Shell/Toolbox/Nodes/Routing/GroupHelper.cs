namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Dims everything below the node while its value is false.</summary>
public class GroupHelper : NodeHelper
{
    /// <summary>The node's own when it is not set.</summary>
    public Fade? group;

    /// <summary>Only the alpha of the two colours counts.</summary>
    public Colour disableColor = Colour.White.WithAlpha(0.4f);
    public Colour originColor = Colour.White;
    public List<Graphic> outlines = [];

    public bool disabled { get; private set; }

    public override BindDataType bindDataType => BindDataType.Bool;

    public override void BindData(bool value)
    {
        disabled = !value;
        group ??= SceneObject.GetOrAdd<Fade>();
        group.Alpha = value ? originColor.A : disableColor.A;
        SetOutlines(value);
    }

    public void Enabled() => BindData(true);

    public void Disabled() => BindData(false);

    public void SetOutlines(bool shown)
    {
        foreach (var outline in outlines)
            outline.IsEnabled = shown;
    }
}

namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>Fills the node's image by its value's part of a whole.</summary>
public sealed class FractionHelper : NodeHelper
{
    public float whole = 1;

    /// <summary>Where the whole is read when it is not fixed.</summary>
    public SelectKey wholeKey = SelectKey.None;

    public override BindDataType bindDataType => BindDataType.Float;

    public override void BindData(float value)
    {
        var total = wholeKey.IsEmpty() ? whole : Pick(wholeKey).Float;
        SceneObject.Get<Image>()?.FillAmount = total > 0 ? value / total : 0;
    }
}

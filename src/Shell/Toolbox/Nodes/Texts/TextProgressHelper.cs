namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Shows "3/10", and takes another colour when the value has passed its maximum.</summary>
public class TextProgressHelper : NodeHelper
{
    public SelectKey maxKey = SelectKey.None;
    public Colour color = Colour.White;
    public Colour maxColor = Colour.White;

    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj)
    {
        if (SceneObject.Get<Text>() is not { } label)
            return;
        var value = Pick(dataKey);
        var max = Pick(maxKey);
        var isOver = max.Int < value.Int;
        label.Content = NodeTexts.Format("{0}/{1}", (isOver ? max : value).Number, max.Number);
        label.Colour = isOver ? maxColor : color;
    }
}

namespace Kiv;

/// <summary>Scales the node by its value, within bounds.</summary>
public class ScaleHelper : NodeHelper
{
    public float min;
    public float max;

    public override BindDataType bindDataType => BindDataType.Float;

    public override void BindData(float value) => SceneObject.LocalScale = new(Math.Min(Math.Max(value, min), max));
}

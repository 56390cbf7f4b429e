namespace Kiv;

using Hexmarch.Engine;

/// <summary>Shows as many copies of a template as its value says.</summary>
public class RepeatHelper : NodeHelper
{
    private readonly CopyPool _copies = new();

    public SceneObject? item;

    public override BindDataType bindDataType => BindDataType.Int;

    public override void BindData(int value) => _copies.Show(value, item!, SceneObject);
}

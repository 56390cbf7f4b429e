/*
 * Replaces the node's skin only when the bound name changes: the old one is destroyed before the
 * new one is made, and an empty name leaves none.
 */
namespace Kiv;

using Hexmarch.Engine;

/// <summary>Shows the skin that its value names under the node.</summary>
public class SkinHelper : NodeHelper
{
    private string? _name;

    public SceneObject? skin { get; private set; }

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        if (_name == value)
            return;
        _name = value;
        ObjectService.single.DestroyObj(skin);
        skin = value == "" ? null : ObjectService.single.MakeSkin(value, SceneObject);
    }
}

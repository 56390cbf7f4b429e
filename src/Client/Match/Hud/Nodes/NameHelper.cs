namespace Kiv;

/// <summary>Gives a row of a list the name that its data holds, under which guides and tests find it.</summary>
public sealed class NameHelper : NodeHelper
{
    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value) => SceneObject.Name = value;
}

namespace Kiv;

using Hexmarch;

/// <summary>Binds its children to the object at its data key.</summary>
public class DeepHelper : NodeHelper
{
    public override BindDataType bindDataType => BindDataType.Object;

    public override void BindData(Json obj) => SetChildData(obj);

    public override void AutoRefresh()
    {
        if (!data.IsMissing)
            SetData(data);
    }
}

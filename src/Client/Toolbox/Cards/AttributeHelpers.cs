namespace Game.Scripts.Helper;

using Hexmarch;
using Kiv;

/// <summary>Gives a badge the sum of several counters of its object.</summary>
public class ManyBadgeHelper : NodeHelper
{
    public List<string> keys = [];
    public NodeHelper? badgeHelper;

    public override BindDataType bindDataType => BindDataType.Object;

    public override void BindData(Json obj) => badgeHelper?.SetData(keys.Sum(name => obj[name].Int));
}

/// <summary>Binds its children to one member of its object.</summary>
public class RelationGroupAttrHelper : NodeHelper
{
    public string attrKey = "";

    public override BindDataType bindDataType => BindDataType.Object;

    public override void BindData(Json obj) => SetChildData(obj[attrKey]);
}

/// <summary>A button whose click carries the key of an attribute.</summary>
public class ShowDataAttrHelper : ButtonHelper
{
    public string attrKey = "";

    protected override void WhenStarted()
    {
        base.WhenStarted();
        clickData = attrKey;
    }
}

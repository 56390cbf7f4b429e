namespace Kiv;

/// <summary>Switches the minimap between its full and its small size.</summary>
public class MiniMapHelper : NodeHelper
{
    public MiniMap? Map;

    public override BindDataType bindDataType => BindDataType.Bool;

    public override void BindData(bool value) => Map?.SetFull(value);
}

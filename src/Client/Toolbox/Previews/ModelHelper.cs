namespace Kiv;

/// <summary>Shows the preview model that its value names.</summary>
public class ModelHelper : NodeHelper
{
    private string? _shown;

    public ShowModel? showModel;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        // Showing it again would restart its animation with every refresh.
        if (value == "" || _shown == value)
            return;
        _shown = value;
        showModel?.SetModel(value);
    }
}

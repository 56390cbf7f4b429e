namespace Game.Scripts.Helper;

using Kiv;

/// <summary>A tip that plays its animation once for each new text.</summary>
public class GameTextTipHelper : NodeHelper
{
    private string _shown = "";

    public AnimationManagerHelper? animation;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        if (value == "" || value == _shown)
            return;
        _shown = value;
        SetChildData(data);
        animation?.Forward();
    }
}

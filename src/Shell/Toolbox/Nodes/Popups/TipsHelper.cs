namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>A tip that appears at the pointer. A click anywhere on the node asks the page to close it.</summary>
public class TipsHelper : NodeHelper
{
    private bool _isShown;

    public RectNode? tipsItem;

    public override BindDataType bindDataType => BindDataType.Bool;
    public override IEnumerable<NodeAction> Actions => [UIEvent.Close];

    public override void BindData(bool value)
    {
        SceneObject.Active = value;
        if (value && !_isShown)
            tipsItem?.SceneObject.Position = new(SystemInput.cp, 0);
        _isShown = value;
        if (value)
            SetChildData(data);
    }

    public void Close() => Emit(UIEvent.Close);

    protected override void WhenStarted()
    {
        var button = SceneObject.GetOrAdd<Button>();
        button.ShowsState = false;
        button.clicked.Add(Close);
    }
}

/// <summary>A button that asks the page to show a tip with its title and description.</summary>
public class TipsItemHelp : NodeHelper
{
    public string localTitle = "";
    public string localDesc = "";

    public override BindDataType bindDataType => BindDataType.All;
    public override IEnumerable<NodeAction> Actions => [NodeAction.Change];

    public void Show()
    {
        var tip = Json.Object();
        if (localTitle != "")
            tip["title"] = Localization.Instance.GetLocalValue(localTitle);
        if (localDesc != "")
            tip["desc"] = Localization.Instance.GetLocalValue(localDesc);
        Change(tip);
    }

    protected override void WhenStarted() => SceneObject.GetOrAdd<Button>().clicked.Add(Show);
}

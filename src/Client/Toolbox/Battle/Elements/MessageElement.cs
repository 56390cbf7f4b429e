namespace Ashdrake.Elements;

using System.Numerics;
using Game.Scripts.Panel;
using Kiv;

/// <summary>An element that is only a text panel over a place of the map.</summary>
public class MessageElement : BaseElement
{
    private bool _init;
    private OverlayItem? _overlayItem;

    public MessagePanel? Panel { get; private set; }

    public override void OnInit()
    {
        _init = true;
        OverlayService.single.OpenOverlayItem("MessagePanel", ref _overlayItem, this);
        Panel = _overlayItem?.SceneObject.Get<MessagePanel>();
    }

    public override void Show()
    {
        OpenPanel();
        OverlayService.single.Show(_overlayItem);
    }

    public override void Hide()
    {
        OpenPanel();
        OverlayService.single.Hide(_overlayItem);
    }

    public void Message(string text, Vector3 position)
    {
        OpenPanel();
        Panel?.Set(text);
        SetPosition(position);
        UpdatePosition(position);
    }

    protected override void OnRecovery() => OverlayService.single.CloseOverlayItem(_overlayItem);

    private void OpenPanel()
    {
        if (!_init)
            OnInit();
    }
}

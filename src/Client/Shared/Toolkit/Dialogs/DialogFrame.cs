namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>The mask and the titled panel of a dialog that is built in code.</summary>
public sealed class DialogFrame
{
    private Element? _actions;

    public DialogFrame(Element host, string titleKey)
    {
        Mask = host.Append("dialog-mask");
        Panel = host.Append("dialog-panel");
        var header = Panel.Append("dialog-header");
        Title = header.Append(new GameLabel(titleKey, localize: true), "dialog-title");
        CloseButton = header.Append(new CloseButton());
        Panel.Append("dialog-title-line");
        Body = Panel.Append("dialog-body");
    }

    public Element Mask { get; }
    public Element Panel { get; }
    public GameLabel Title { get; }
    public Button CloseButton { get; }
    public Element Body { get; }

    /// <summary>The row of buttons under the body. It is made on first use.</summary>
    public Element Actions => _actions ??= Panel.Append("dialog-actions");

    /// <summary>The close button runs the action with the click sound, the mask without.</summary>
    public void OnDismiss(Action dismiss)
    {
        Mask.OnClick(dismiss);
        CloseButton.OnClick(SoundType.Click, dismiss);
    }

    /// <param name="look">"btn-confirm" or "btn-cancel"</param>
    public ActionButton AddAction(string key, string look, Action clicked)
    {
        var button = Actions.Append(new ActionButton(key), look);
        button.OnClick(SoundType.Click, clicked);
        return button;
    }
}

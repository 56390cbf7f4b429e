namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A short press of a key is a click.</summary>
public class InputKeyHelper : NodeHelper
{
    private const float ClickTime = 0.3f;

    private double? _pressedAt;

    public Key code;

    /// <summary>The key presses the button of the same object, if the pointer could, instead of raising a click itself.</summary>
    public bool presses;

    public override BindDataType bindDataType => BindDataType.String;
    public override IEnumerable<NodeAction> Actions => presses ? [] : [NodeAction.Click];

    /// <summary>Before the page shows its state, so that the next frame's press meets what the key has opened or closed.</summary>
    protected override void EachFrame()
    {
        var now = Stage.Clock.RealTime;
        // A letter that goes into a text field is no shortcut.
        if (Controls.Pressed(code) && !InputField.IsAnyFocused)
            _pressedAt = now;
        if (!Controls.Released(code))
            return;
        var isShort = now - _pressedAt < ClickTime;
        _pressedAt = null;
        if (!isShort)
            return;
        if (presses)
            PressButton();
        else
            Click();
    }

    private void PressButton()
    {
        var middle = OwnRect.WorldPoint(new(0.5f));
        var isCovered =
            SystemInput.dialogOpen
            || SceneObject.FindAbove<Canvas>()?.Pick(middle)?.SceneObject.IsInside(SceneObject) != true;
        if (!isCovered && SceneObject.Get<Button>() is { IsInteractable: true } button)
            button.clicked.Raise();
    }
}

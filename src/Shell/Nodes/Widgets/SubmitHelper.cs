namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>Raises a click or a UI event when the player presses Enter in the node's text field.</summary>
public sealed class SubmitHelper : NodeHelper
{
    public UIEvent uiEvent;

    public override IEnumerable<NodeAction> Actions => [uiEvent == UIEvent.None ? NodeAction.Click : uiEvent];

    protected override void WhenStarted() => SceneObject.GetOrAdd<InputField>().submitted.Add(Raise);

    private void Raise()
    {
        if (uiEvent == UIEvent.None)
            Click();
        else
            Emit(uiEvent);
    }
}

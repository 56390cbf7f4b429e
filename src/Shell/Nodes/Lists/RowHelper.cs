namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>What the rows of all lists share: a press that is raised with the row's index, and a flag that disables it.</summary>
public abstract class RowHelper : NodeHelper
{
    /// <summary>The row can be pressed.</summary>
    public bool button;

    /// <summary>Raised instead of a click.</summary>
    public UIEvent uiEvent;
    public SoundType soundType;
    public SoundClip? clip;
    public SelectKey disabledKey = SelectKey.None;
    public bool invert;

    public override IEnumerable<NodeAction> Actions
    {
        get
        {
            if (!button)
                return [];
            return [uiEvent == UIEvent.None ? NodeAction.Click : uiEvent];
        }
    }

    public override void SetData(Json json)
    {
        base.SetData(json);
        if (button && !disabledKey.IsEmpty())
            SceneObject.GetOrAdd<Button>().IsInteractable = Pick(disabledKey).Flag == invert;
    }

    public void BindClick()
    {
        if (uiEvent == UIEvent.None)
            Click();
        else
            Emit(uiEvent);
        PlaySound(soundType, clip);
    }

    protected override void WhenStarted()
    {
        if (button)
            SceneObject.GetOrAdd<Button>().clicked.Add(BindClick);
    }
}

namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Hears every press of a button, before the page does.</summary>
public interface ButtonNotice
{
    void Click();
}

/// <summary>A button that raises a click or a UI event. Its bound flag says whether it can be pressed.</summary>
public class ButtonHelper : NodeHelper
{
    public SoundClip? clip;
    public SoundType soundType;

    /// <summary>Raised instead of a click.</summary>
    public UIEvent uiEvent;

    /// <summary>Told the flag.</summary>
    public List<NodeHelper> list = [];

    /// <summary>The flag leaves the button pressable.</summary>
    public bool isSwitch;
    public bool invert;

    /// <summary>A press sounds and tells the notice, but raises nothing.</summary>
    public bool disabled;

    public ButtonNotice? notice { get; set; }

    public override BindDataType bindDataType => BindDataType.Bool;

    public override IEnumerable<NodeAction> Actions
    {
        get
        {
            if (disabled)
                return [];
            return [uiEvent == UIEvent.None ? NodeAction.Click : uiEvent];
        }
    }

    public void Set(ButtonNotice? listener) => notice = listener;

    public void SetButton(Button button) => button.clicked.Add(BindClick);

    public override void BindData(bool value)
    {
        var allow = value != invert;
        PassFlag(list, allow);
        if (!isSwitch)
            SceneObject.GetOrAdd<Button>().IsInteractable = allow;
    }

    public virtual void BindClick()
    {
        PlaySound(soundType, clip);
        notice?.Click();
        if (!disabled)
            Raise();
    }

    protected virtual void Raise()
    {
        if (uiEvent == UIEvent.None)
            Click();
        else
            Emit(uiEvent);
    }

    protected override void WhenStarted() => SetButton(SceneObject.GetOrAdd<Button>());
}

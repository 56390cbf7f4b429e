namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// An option: it is on while the page's value equals its own, and a press reports its own value. Without a value of its
/// own it is a two-way switch.
/// </summary>
public class SwitchHelper : CompareHelper
{
    public SoundClip? clip;
    public SoundType soundType;

    /// <summary>Told whether the switch is on.</summary>
    public List<NodeHelper> list = [];
    public SceneObject? on;
    public SceneObject? off;

    /// <summary>A press is a click instead of a change.</summary>
    public bool click;

    /// <summary>The click is raised as <see cref="UIEvent.Switch"/>.</summary>
    public bool isSwitch;
    public bool isDisabled;
    public bool isToggle;
    public bool isButton;

    public bool show { get; private set; }

    public override IEnumerable<NodeAction> Actions
    {
        get
        {
            if (!click)
                return [NodeAction.Change];
            return [isSwitch ? UIEvent.Switch : NodeAction.Click];
        }
    }

    public override void Show() => Mark(true);

    public override void Hide() => Mark(false);

    public void Switch()
    {
        if (click && isSwitch)
            Emit(UIEvent.Switch);
        else if (click)
            Click();
        else if (withKey && key != "")
            Change(key);
        else if (judgeValue != "")
            Change(judgeValue);
        else
            Change(!show);
        PlaySound(soundType, clip);
    }

    /// <summary>For a toggle, whose own state does not count: the page says what is on.</summary>
    public void Switch(bool isOn) => Switch();

    protected override void WhenStarted()
    {
        if (isDisabled)
            return;
        if (isToggle)
            SceneObject.GetOrAdd<Toggle>().Changed += Switch;
        else if (isButton)
            SceneObject.GetOrAdd<Button>().clicked.Add(Switch);
    }

    private void Mark(bool isOn)
    {
        SetChildData(data);
        show = isOn;
        PassFlag(list, isOn);
        on?.Active = isOn;
        off?.Active = !isOn;
    }
}

/*
 * Keeps one bool and mirrors it in paired on and off classes on the element and its handle, so
 * that style sheets can draw the state. A click flips the state first and then passes the new
 * value to the callback.
 */
namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>An on/off toggle.</summary>
public sealed class Switch : Element
{
    private readonly Element _handle;
    private Action<bool>? _onChanged;

    public Switch(bool isOn, Action<bool>? onChanged = null)
    {
        AddClass("switch");
        _handle = this.Append("switch-handle");
        _onChanged = onChanged;
        // The setter also styles the handle, so the handle must exist by now.
        IsOn = isOn;
        this.OnClick(
            SoundType.Switch,
            () =>
            {
                IsOn = !IsOn;
                _onChanged?.Invoke(IsOn);
            }
        );
    }

    /// <summary>Setting it does not call the callback.</summary>
    public bool IsOn
    {
        get;
        set
        {
            field = value;
            SetClass("switch--on", value);
            SetClass("switch--off", !value);
            _handle.SetClass("switch-handle--on", value);
            _handle.SetClass("switch-handle--off", !value);
        }
    }

    /// <summary>
    /// Replaces the earlier callback; null leaves clicks unreported.
    /// </summary>
    public void SetOnChanged(Action<bool>? onChanged) => _onChanged = onChanged;

    public void SetValueWithoutNotify(bool value) => IsOn = value;
}

namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>
/// Gives the node's text field the keyboard focus again when the bound value changes, as a chat's field needs it when the
/// player has chosen another chat. It takes the focus from no other field.
/// </summary>
public sealed class FocusHelper : NodeHelper
{
    private string? _lastValue;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        var hasChanged = _lastValue is not null && _lastValue != value;
        _lastValue = value;
        if (hasChanged && !InputField.IsAnyFocused)
            SceneObject.GetOrAdd<InputField>().TakeFocus();
    }
}

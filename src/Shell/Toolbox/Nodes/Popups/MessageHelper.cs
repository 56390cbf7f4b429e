namespace Kiv;

using Hexmarch.Engine;

/// <summary>Calls a method of a component by name whenever its flag is bound as on.</summary>
public class MessageHelper : AllowedHelper
{
    public string message = "";
    public Component? item;

    public override void BindData(bool value)
    {
        base.BindData(value);
        if (allow && item is { } receiver)
            receiver.CallLater(message, () => receiver.Call(message));
    }
}

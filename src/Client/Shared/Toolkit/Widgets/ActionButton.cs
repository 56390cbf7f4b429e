namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>A button of a dialog's action row. The class "btn-confirm" makes it the golden one.</summary>
public sealed class ActionButton : Button
{
    public ActionButton()
    {
        AddClass("btn-action");
        Caption = this.Append(new GameLabel(), "btn-action-text");
    }

    public ActionButton(string key)
        : this() => Caption.locKey = key;

    public GameLabel Caption { get; }

    protected override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        Caption.locKey = attributes.Text("loc-key");
    }
}

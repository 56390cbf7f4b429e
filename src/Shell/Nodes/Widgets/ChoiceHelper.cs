namespace Kiv;

/// <summary>A button that reports a value as a change: a tab, an option, the step of a counter.</summary>
public sealed class ChoiceHelper : ButtonHelper
{
    public string value = "";

    /// <summary>Where the value is read when it is not fixed.</summary>
    public SelectKey valueKey = SelectKey.None;

    /// <summary><c>String</c>, <c>Int</c>, <c>Float</c> or <c>Bool</c>.</summary>
    public BindDataType valueType = BindDataType.String;

    /// <summary>Reports the opposite of the flag: a toggle.</summary>
    public bool negates;

    public override IEnumerable<NodeAction> Actions => [NodeAction.Change];

    protected override void Raise()
    {
        var chosen = valueKey.IsEmpty() ? value : Pick(valueKey);
        if (negates)
            Change(!Condition.IsTrue(chosen));
        else if (valueType == BindDataType.Int)
            Change(chosen.Int);
        else if (valueType == BindDataType.Float)
            Change(chosen.Float);
        else if (valueType == BindDataType.Bool)
            Change(chosen.Flag);
        else
            Change(chosen.Text);
    }
}

namespace Kiv;

/// <summary>
/// Shows a whole number within limits: a placeholder below, "99+" above. A first value of 0 leaves the text as it is.
/// </summary>
public class NumberHelper : DimmableHelper
{
    private int _shown;

    public string placeholder = "";

    /// <summary>0 for no limit.</summary>
    public int min;
    public int max;

    public override BindDataType bindDataType => BindDataType.Int;

    public override void BindData(int value)
    {
        if (_shown == value)
            return;
        _shown = value;
        UpdateText(value);
    }

    public void UpdateText(int value)
    {
        if (min != 0 && value < min)
            Label?.Content = placeholder;
        else if (max != 0 && value > max)
            Label?.Content = $"{max}+";
        else
            Label?.Content = $"{value}";
    }
}

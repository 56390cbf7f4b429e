namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>Shows a number and its total in a format that their comparison chooses.</summary>
public class TotalNumHelper : NodeHelper
{
    public enum CompareType
    {
        None,
        Zero,
        Equal,
        UnEqual,
        GreaterOrEqual,
        LessOrEqual,
        Greater,
        Less,
    }

    public BindDataType dataType = BindDataType.Object;

    /// <summary>The two are members of the value, named by <see cref="numKey"/> and <see cref="numTotalKey"/>.</summary>
    public bool attr = true;
    public string numKey = "";
    public string numTotalKey = "";
    public SelectKey numDataKey = SelectKey.None;
    public SelectKey numTotalDataKey = SelectKey.None;
    public CompareType compareType;
    public string format = "";
    public string successFormat = "";
    public string failFormat = "";
    public bool online;

    /// <summary>The number never exceeds the total.</summary>
    public bool max;

    public override BindDataType bindDataType => dataType;

    public override void BindData(Json obj)
    {
        var number = (attr ? obj[numKey] : Pick(numDataKey, obj)).Int;
        var total = (attr ? obj[numTotalKey] : Pick(numTotalDataKey, obj)).Int;
        if (max)
            number = Math.Min(number, total);
        var chosen = format;
        if (compareType != CompareType.None)
            chosen = Holds(number, total) ? successFormat : failFormat;
        SceneObject.Get<Text>()?.Content = NodeTexts.Format(online ? NodeTexts.Online(chosen) : chosen, number, total);
    }

    private bool Holds(int number, int total) =>
        compareType switch
        {
            CompareType.Zero => number != 0,
            CompareType.Equal => number == total,
            CompareType.UnEqual => number != total,
            CompareType.GreaterOrEqual => number >= total,
            CompareType.LessOrEqual => number <= total,
            CompareType.Greater => number > total,
            _ => number < total,
        };
}

/*
 * Reduces whatever is bound to one bool and passes it to the children through Tell. With a data
 * key, the overload for the bound type compares the value with the b field of that type, or with
 * the node's key. Without one, the whole object is bound, and dataType decides how the two picked
 * values are read and compared.
 */
namespace Kiv;

using Hexmarch;

/// <summary>Compares its value with a reference, or two values of its object, and gives the verdict to its children.</summary>
public class JudgeHelper : NodeHelper
{
    public BindDataType dataType = BindDataType.Bool;
    public JudgeAction judge;

    /// <summary>With <see cref="computeBKey"/>, the two values that are compared when there is no data key.</summary>
    public SelectKey computeAKey = SelectKey.None;
    public SelectKey computeBKey = SelectKey.None;

    /// <summary>The reference is the node's own key.</summary>
    public bool withKey;
    public string bString = "";
    public float bFloat;
    public bool bBool;
    public int bInt;
    public double bDouble;

    public override BindDataType bindDataType => dataKey.IsEmpty() ? BindDataType.All : dataType;

    /// <summary>
    /// Text and bools are only tested for equality, so judge receives that one result and no order.
    /// </summary>
    public bool JudgeString(string? a, string? b) => judge.Holds(a == b);

    public bool JudgeBool(bool a, bool b) => judge.Holds(a == b);

    public bool JudgeFloat(float a, float b) => judge.Holds(a, b);

    public bool JudgeDouble(double a, double b) => judge.Holds(a, b);

    /// <summary>
    /// Timer and CountDown compare a with the present time and ignore b. With a = 1000, Timer holds
    /// up to 999 and CountDown from 1001; at 1000 neither does.
    /// </summary>
    public bool JudgeInt(int a, int b) =>
        judge switch
        {
            JudgeAction.Timer => DateTools.GetNowTime() < a,
            JudgeAction.CountDown => a < DateTools.GetNowTime(),
            _ => judge.Holds(a, b),
        };

    public override void BindData(string value) => Tell(JudgeString(value, withKey ? key : bString));

    public override void BindData(float value) => Tell(JudgeFloat(value, withKey ? StringTools.ToFloat(key) : bFloat));

    /// <summary>
    /// The bool and list overloads use their b field even when withKey is set.
    /// </summary>
    public override void BindData(bool value) => Tell(JudgeBool(value, bBool));

    public override void BindData(int value) => Tell(JudgeInt(value, withKey ? StringTools.ToInt(key) : bInt));

    public override void BindData(double value) =>
        Tell(JudgeDouble(value, withKey ? StringTools.ToDouble(key) : bDouble));

    public override void BindList(Json array) => Tell(JudgeInt(array.Count, bInt));

    public override void BindData(Json obj)
    {
        // With a data key, an object counts as a match when it has at least one member.
        if (!dataKey.IsEmpty())
            Tell(judge.Holds(obj.Count > 0));
        else if (!computeAKey.IsEmpty() && !computeBKey.IsEmpty())
            Tell(JudgePair(Pick(computeAKey), Pick(computeBKey)));
    }

    /// <summary>
    /// A missing first text is compared as null, lists by length only, and an unlisted type gives
    /// false whatever judge is.
    /// </summary>
    private bool JudgePair(Json a, Json b) =>
        dataType switch
        {
            BindDataType.String => JudgeString(a.Exists ? a.Text : null, b.Text),
            BindDataType.Float => JudgeFloat(a.Float, b.Float),
            BindDataType.Double => JudgeDouble(a.Number, b.Number),
            BindDataType.Bool => JudgeBool(a.Flag, b.Flag),
            BindDataType.Int => JudgeInt(a.Int, b.Int),
            BindDataType.List => JudgeInt(a.Count, b.Count),
            _ => false,
        };

    private void Tell(bool verdict) => PassFlag(child, verdict);
}

namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Compares its value with a reference, and calls <see cref="Show"/> when the comparison holds, else <see cref="Hide"/>.</summary>
public class CompareHelper : NodeHelper
{
    public BindDataType dataType = BindDataType.Bool;
    public JudgeAction judge;

    /// <summary>Texts and objects are compared with the node's own key.</summary>
    public bool withKey;

    /// <summary>The reference. While it is empty, numbers and arrays are not compared at all.</summary>
    public string judgeValue = "";

    /// <summary>Times are wall time instead of the engine's.</summary>
    public bool dateTime;

    public override BindDataType bindDataType => dataType;

    private string Reference => withKey ? key : judgeValue;
    private bool ComparesTime => judge is JudgeAction.Timer or JudgeAction.CountDown;

    public virtual void Show() { }

    public virtual void Hide() { }

    public override void BindData(string value) => Decide(value, judge.Holds(value == Reference));

    public override void BindData(bool value) => Decide(value, judge.Holds(value));

    public override void BindData(float value)
    {
        if (judgeValue != "")
            Decide(value, judge.Holds(value, StringTools.ToFloat(judgeValue)));
    }

    public override void BindData(int value)
    {
        if (ComparesTime)
            CompareTime(value);
        else
            CompareNumber(value);
    }

    /// <summary>As a time, a double is in milliseconds.</summary>
    public override void BindData(double value)
    {
        if (ComparesTime)
            CompareTime(Math.Round(value / 1000));
        else
            CompareNumber(value);
    }

    public override void BindData(Json obj) =>
        Decide(obj, judge == JudgeAction.Check ? obj[Reference].Exists : judge.Holds(obj.Count > 0));

    public override void BindList(Json array) => CompareNumber(array.Count);

    private void CompareNumber(double value)
    {
        if (judgeValue == "")
            return;
        var holds = judge.Holds(value, StringTools.ToInt(judgeValue));
        if (debug)
            LogTools.Log("{0} {1} {2}", [value, judgeValue, holds]);
        Decide(value, holds);
    }

    private void CompareTime(double seconds)
    {
        // In double precision: a float holds today's wall time only to two minutes.
        var now = dateTime ? DateTools.GetNowTime() : (double)Stage.Clock.Time;
        Decide(seconds, judge == JudgeAction.Timer ? now < seconds : now > seconds);
    }

    private void Decide<T>(T value, bool holds)
    {
        if (debug)
        {
            LogTools.Log("BindData: {0}", [value]);
            Trace(holds ? "{0} Show" : "{0} Hide");
        }
        if (holds)
            Show();
        else
            Hide();
    }
}

namespace Kiv;

using System.Globalization;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

public enum DateAction
{
    /// <summary>Shows the time once.</summary>
    Null,

    /// <summary>Counts up.</summary>
    Timer,
    CountDown,
}

/// <summary>Shows a time and lets it run, second by second, with a warning before its end and an event at the end.</summary>
public class DateHelper : NodeHelper
{
    private int? _bound;
    private float _startedAt;
    private int _startSeconds;

    /// <summary>The date pattern of the text.</summary>
    public string format = "yyyy-MM-dd HH:mm:ss";
    public DateAction dateAction;

    /// <summary>The node shows only while the time runs.</summary>
    public bool hide;

    /// <summary>The value is an end time.</summary>
    public bool end;

    /// <summary>The text is the number of seconds.</summary>
    public bool number;

    /// <summary>The text is hours, minutes and seconds, also beyond a day.</summary>
    public bool time;

    /// <summary>The value is in milliseconds.</summary>
    public bool ms;

    /// <summary>Start, end and now are read from the bound object.</summary>
    public bool all;

    /// <summary>Now is wall time instead of the engine's.</summary>
    public bool dateTime = true;

    /// <summary>Seconds before the end from which on it warns.</summary>
    public int tipTime;
    public TextHelper? TextHelper;
    public Image? Image;
    public Slider? Slider;

    /// <summary>The tick.</summary>
    public SoundClip? clip;
    public SoundType soundType;

    /// <summary>Told whether it warns.</summary>
    public List<NodeHelper> list = [];
    public SelectKey totalKey = SelectKey.None;
    public SelectKey startKey = SelectKey.None;
    public SelectKey endKey = SelectKey.None;
    public SelectKey customKey = SelectKey.None;

    /// <summary>Its components' method "TimeOut" is called at the end.</summary>
    public SceneObject? obj;

    /// <summary>The whole span in seconds.</summary>
    public int total;

    /// <summary>The time that is shown, counted from 1970.</summary>
    public DateTime date { get; private set; } = DateTime.UnixEpoch;
    public bool open { get; private set; }

    public override BindDataType bindDataType => all ? BindDataType.All : BindDataType.Int;
    public override IEnumerable<NodeAction> Actions => dateAction == DateAction.Null ? [] : [UIEvent.TimeOut];

    private int Now => dateTime ? DateTools.GetNowTime() : (int)Stage.Clock.Time;
    private int Seconds => DateTools.GetTime(date);
    private float Fraction => total > 0 ? (float)Seconds / total : 0;
    private bool CountsDown => dateAction == DateAction.CountDown;

    public override void SetData(Json json)
    {
        if (!totalKey.IsEmpty())
            total = Pick(totalKey, json).Int;
        base.SetData(json);
    }

    public override void BindData(Json obj)
    {
        var start = Pick(startKey).Int;
        if (!endKey.IsEmpty())
            total = Pick(endKey).Int - start;
        BindData((customKey.IsEmpty() ? Now : Pick(customKey).Int) - start);
    }

    /// <summary>A double is in milliseconds.</summary>
    public override void BindData(double value) => BindData((int)(ms ? value : value / 1000));

    public override void BindData(int value)
    {
        if (_bound == value)
            return;
        _bound = value;
        if (end)
            value -= Now;
        if (CountsDown && total >= 1)
            value = total - value;
        if (CountsDown && value == 0)
            return;

        Close();
        if (CountsDown)
            value = Math.Max(0, value);
        date = ms ? DateTools.GetDateByMilli(value) : DateTools.GetDate(value);
        if (CountsDown)
            CheckTipTime(Seconds < tipTime);
        if (dateAction != DateAction.Null)
            Open();
        if (hide)
            SceneObject.Active = true;
        ShowTime();
    }

    public void Open()
    {
        if (debug)
            LogTools.Log("Date Open");
        _startedAt = Stage.Clock.Time;
        _startSeconds = Seconds;
        CallLater(nameof(RefreshDate), RefreshDate, after: 0.01f, every: 1);
        open = true;
    }

    public void Close()
    {
        if (debug)
            LogTools.Log("Date Close");
        CancelCalls(nameof(RefreshDate));
        open = false;
    }

    public void RefreshDate()
    {
        var passed = (int)MathF.Round(Stage.Clock.Time - _startedAt);
        var seconds = Math.Max(0, CountsDown ? _startSeconds - passed : _startSeconds + passed);
        date = DateTools.GetDate(seconds);
        ShowTime();

        var hasEnd = CountsDown || total >= 1;
        var left = CountsDown ? seconds : total - seconds;
        CheckTipTime(hasEnd && left < tipTime);
        if (hasEnd && left <= 0)
        {
            // Closed first: whoever hears of the end may bind a new time.
            Close();
            TimeOut();
        }
        else
        {
            PlaySound(soundType, clip);
        }
    }

    public void CheckTipTime(bool warns)
    {
        soundType = warns ? SoundType.TimeOut : SoundType.None;
        PassFlag(list, warns);
    }

    public void TimeOut()
    {
        if (hide)
            SceneObject.Active = false;
        if (obj != SceneObject)
            obj?.Call(nameof(TimeOut));
        Emit(UIEvent.TimeOut);
    }

    public void SetText(string text)
    {
        if (TextHelper is not null)
            TextHelper.SetData(text);
        else
            SceneObject.Get<Text>()?.Content = text;
    }

    public void UpdateImage() => Image?.FillAmount = Fraction;

    public void UpdateSlider() => Slider?.Value = Fraction;

    public void UpdateText()
    {
        var seconds = Seconds;
        if (seconds == 0 && TextHelper is not null)
            SetText("");
        else if (number)
            SetText($"{seconds}");
        else if (time)
            SetText(NodeTexts.Format("{0:d2}:{1:d2}:{2:d2}", seconds / 3600, seconds % 3600 / 60, seconds % 60));
        else if (format != "")
            SetText(date.ToString(format, CultureInfo.InvariantCulture));
    }

    private void ShowTime()
    {
        UpdateImage();
        UpdateSlider();
        UpdateText();
    }
}

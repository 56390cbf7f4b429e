namespace Kiv;

using System.Globalization;
using Game;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// Shows the clock of the match, or a countdown to its end, as text, fill and slider. The bound flag says whether it runs.
/// </summary>
public class GameDateHelper : NodeHelper
{
    private const int Second = 1000,
        UrgentTime = 60 * Second;

    /// <summary>Whole seconds; hours, minutes and seconds; otherwise a date in <see cref="format"/>.</summary>
    public bool number,
        time;
    public string format = "yyyy-MM-dd HH:mm:ss";

    /// <summary>The times are milliseconds, not seconds.</summary>
    public bool ms;

    /// <summary>It appears when it is bound, and goes when the time is up.</summary>
    public bool hide;
    public bool countdown;

    /// <summary>A countdown turns to <see cref="urgentColor"/> in its last minute.</summary>
    public bool urgent;
    public Colour urgentColor = new(1, 0, 0);

    /// <summary>So long before the end it warns: with a sound, and by telling the nodes of <see cref="list"/>.</summary>
    public int tipTime;
    public List<NodeHelper> list = [];

    /// <summary>Ticks while there is no warning.</summary>
    public SoundClip? clip;

    /// <summary>What shows it. Without either, the text on its own object does.</summary>
    public TextHelper? TextHelper;
    public Text? Text;
    public Image? Image;
    public Slider? Slider;

    /// <summary>Where the page's state holds the end; the second one wins for a countdown.</summary>
    public SelectKey totalKey = SelectKey.None,
        countdownKey = SelectKey.None;

    /// <summary>Its components' method "TimeOut" is called when the time is up.</summary>
    public SceneObject? obj;

    private bool open,
        _isOver;
    private long _shownSeconds = -1;
    private int _soundSecond = -1;
    private Colour? _calmColour;

    public int total { get; private set; }
    public override BindDataType bindDataType => BindDataType.Bool;
    public override IEnumerable<NodeAction> Actions => [UIEvent.TimeOut];

    /// <summary>Milliseconds, raised to whole seconds.</summary>
    public int RemainingTime => total > 0 ? (Math.Max(0, total - Global.gameTime) + Second - 1) / Second * Second : 0;

    private long Seconds => (countdown ? RemainingTime : Global.gameTime) / (ms ? Second : 1);
    private Text? Label => Text ??= (TextHelper?.SceneObject ?? SceneObject).Get<Text>();

    public override void SetData(Json json)
    {
        if (!totalKey.IsEmpty())
            total = Pick(totalKey, json).Int;
        if (countdown && !countdownKey.IsEmpty() && Pick(countdownKey, json).Int is > 0 and var end)
            total = end;
        base.SetData(json);
    }

    public override void BindData(bool value)
    {
        open = value;
        if (hide && !(_isOver && IsTimeUp()))
            SceneObject.Active = true;
        ShowProgress();
        ShowText();
    }

    protected override void EachFrame()
    {
        if (open)
            Run();
        else if (Global.gameTime > 0)
            ShowText();
    }

    private bool IsTimeUp() => total > 0 && Global.gameTime >= total;

    private void Run()
    {
        var warns = total >= 1 && total - Global.gameTime < tipTime;
        foreach (var node in list)
            node.SetData(warns);
        ShowProgress();
        ShowText();

        var wasOver = _isOver;
        _isOver = IsTimeUp();
        if (_isOver && !wasOver)
            End();
        if (_isOver || _soundSecond == Global.gameTime / Second)
            return;
        _soundSecond = Global.gameTime / Second;
        EffectSound.Play(warns ? SoundType.TimeOut : SoundType.None, clip);
    }

    private void End()
    {
        obj?.Call("TimeOut");
        Emit(UIEvent.TimeOut);
        if (hide)
            SceneObject.Active = false;
    }

    private void ShowProgress()
    {
        var part = total >= 1 ? (float)Seconds * (ms ? Second : 1) / total : 0;
        Image?.FillAmount = part;
        Slider?.Value = part;
    }

    private void ShowText()
    {
        var seconds = Seconds;
        if (seconds == _shownSeconds)
            return;
        _shownSeconds = seconds;
        if (TextHelper is not null)
            TextHelper.SetData(seconds == 0 ? "" : Format(seconds));
        else
            Label?.Content = Format(seconds);

        var isUrgent = countdown && urgent && RemainingTime is >= 1 and <= UrgentTime;
        if (Label is not { } label || isUrgent == _calmColour.HasValue)
            return;
        var before = label.Colour;
        label.Colour = _calmColour ?? urgentColor;
        _calmColour = isUrgent ? before : null;
    }

    private string Format(long seconds)
    {
        if (number)
            return $"{seconds}";
        if (time)
            return $"{seconds / 3600:d2}:{seconds % 3600 / 60:d2}:{seconds % 60:d2}";
        return DateTime.UnixEpoch.AddSeconds(seconds).ToString(format, CultureInfo.InvariantCulture);
    }
}

namespace Game.Scripts.Activity;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;

public class RaffleEvent : SystemEvent
{
    /// <summary>With the array of prizes.</summary>
    public static readonly SystemValue Start = SystemValue.Gain;

    /// <summary>With the prize that was won.</summary>
    public static readonly SystemValue End = SystemValue.Gain;
    public static readonly SystemValue Error = SystemValue.Gain;
}

public class RaffleMessage : SystemMessage
{
    /// <summary>With the prize that was won, once it is shown.</summary>
    public static readonly SystemValue ShowReward = SystemValue.Gain;
}

/// <summary>A prize draw: it flicks through the prizes until the answer has come, changes its pace, and lands on the one that was won.</summary>
public class Raffle : Component
{
    private BasePage? _page;
    private Json _prizes = Json.Missing;
    private Json _won = Json.Missing;
    private bool _isRunning;

    /// <summary>When the pace begins to change; none before the answer.</summary>
    private float? _slowdownTime;
    private float _nextTime;
    private int _slowTicks;
    private int _shown;

    /// <summary>Seconds between ticks at the start of the slowdown.</summary>
    public float max;

    /// <summary>The same at its end.</summary>
    public float min;

    /// <summary>Seconds from the one to the other.</summary>
    public float time;

    /// <summary>Seconds from the answer to the slowdown.</summary>
    public float waitTime;

    /// <summary>It lands after one tick more than this in the slowdown.</summary>
    public int count;

    /// <summary>Shows a prize.</summary>
    public NodeHelper? helper;

    /// <summary>The tick.</summary>
    public SoundClip? times;

    /// <summary>The landing.</summary>
    public SoundClip? endTimes;

    /// <summary>The draw buttons.</summary>
    public List<NodeHelper> btns = [];

    public void Init(BasePage page)
    {
        _page = page;
        page.On(RaffleEvent.Start, (Json prizes) => Begin(prizes));
        page.On(RaffleEvent.End, (Json prize) => Answer(prize));
        page.On(RaffleEvent.Error, Abort);
    }

    protected override void EachFrame()
    {
        var now = Stage.Clock.Time;
        if (!_isRunning || now <= _nextTime)
            return;
        if (_slowTicks > count)
        {
            Land();
            return;
        }
        var interval = max;
        if (_slowdownTime is { } start && now > start)
        {
            _slowTicks++;
            interval = float.Lerp(max, min, time > 0 ? (now - start) / time : 1);
        }
        _nextTime = now + interval;

        var drawn = Random.Shared.Next(_prizes.Count);
        _shown = drawn == _shown ? (drawn + 1) % _prizes.Count : drawn;
        helper?.SetData(_prizes[_shown]);
        GameCenter.single.PlayEFF(times);
    }

    private void Begin(Json prizes)
    {
        if (prizes.Count == 0)
        {
            Abort();
            return;
        }
        _prizes = prizes;
        _slowTicks = 0;
        SetRunning(true);
    }

    private void Answer(Json prize)
    {
        // A late answer to an aborted draw must not decide the next one.
        if (!_isRunning)
            return;
        _won = prize;
        _slowdownTime = Stage.Clock.Time + waitTime;
    }

    private void Abort()
    {
        SetRunning(false);
        helper?.SetData(Json.Object());
    }

    private void Land()
    {
        SetRunning(false);
        helper?.SetData(_won);
        GameCenter.single.PlayEFF(endTimes);
        _page!.Send(RaffleMessage.ShowReward, _won);
    }

    private void SetRunning(bool isRunning)
    {
        _isRunning = isRunning;
        if (!isRunning)
            _slowdownTime = null;
        foreach (var button in btns)
            button.SetData(!isRunning);
    }
}

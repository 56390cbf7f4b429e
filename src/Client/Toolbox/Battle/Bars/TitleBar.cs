namespace Game.Scripts.Bar;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A name that gives way to a status: a fixed one, one that runs, or one that ends by itself. Times in seconds.</summary>
public class TitleBar : Bar
{
    public Text text = null!;
    public Image bg = null!,
        statusBg = null!;
    public Colour fire,
        normal;

    /// <summary>How long a cancelled status is still to be read.</summary>
    public float cancelOffsetTime;

    private string _name = "",
        _status = "";
    private bool isStatus,
        isFire,
        process,
        auto;
    private float _all;
    private float? _time;

    public bool IsStatus() => isStatus;

    public void Init()
    {
        isFire = isStatus = false;
        _all = 0;
        _time = null;
    }

    public void SetName(string name)
    {
        _name = name;
        if (!isStatus)
            Set(name);
    }

    public void Set(string content) => text.Content = content;

    public void Set(Colour colour) => statusBg.Colour = colour;

    public void Set(float fill) => statusBg.FillAmount = fill;

    /// <summary>Translates the status again, after the language has changed.</summary>
    public void Refresh()
    {
        if (isStatus)
            SetStatus(_status);
    }

    public void Fire()
    {
        isFire = true;
        bg.Colour = fire;
    }

    public void Normal()
    {
        if (isFire)
            bg.Colour = normal;
        isFire = false;
    }

    public void SetStatus(string status)
    {
        _status = status;
        Set(Texts.Translate(status));
    }

    public void SetStatus(string status, Colour colour)
    {
        CancelCalls(nameof(ShowName));
        SetStatus(status);
        Set(colour);
        Set(1f);
        isStatus = true;
    }

    /// <summary>A status that has run for some of its time, and stays when that is over.</summary>
    public void SetStatus(string status, Colour colour, float time, float all)
    {
        SetStatus(status, colour);
        process = true;
        auto = false;
        RefreshTime(time, all);
    }

    /// <summary>A status that goes after its time.</summary>
    public void SetStatus(string status, Colour colour, float time, bool fills)
    {
        SetStatus(status, colour);
        process = fills;
        auto = true;
        RefreshTime(0, time);
    }

    public void RefreshTime(float time, float all)
    {
        _time = time;
        _all = all;
        if (process)
            Set(all > 0 ? time / all : 1);
    }

    public void CancelStatus()
    {
        _time = null;
        isStatus = false;
        CallLater(nameof(ShowName), ShowName, cancelOffsetTime);
    }

    public void TimeOut()
    {
        _time = null;
        if (auto)
            CancelStatus();
    }

    protected override void EachFrame()
    {
        if (_time is not { } time)
            return;
        RefreshTime(time + Stage.Clock.Delta, _all);
        if (_time > _all)
            TimeOut();
    }

    private void ShowName()
    {
        Set(_name);
        Set(0f);
    }
}

namespace Game.Scripts.Bar;

using Hexmarch;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A compact bar of five strips, each of which appears when it has something to show.</summary>
public class SimpleBar : Bar
{
    public SimpleIconBar SimpleIconBar = null!;
    public SimpleTimeBar SimpleTimeBar = null!;
    public SimpleHealthBar SimpleHealthBar = null!;
    public SimpleHotBar SimpleHotBar = null!;
    public SimpleModeBar SimpleModeBar = null!;

    public void Init(string key)
    {
        ShowIconOnly(key);
        SimpleTimeBar.Hide();
        HideHealth();
    }

    /// <param name="time">when it ends</param>
    public void Init(string key, int time)
    {
        ShowIconOnly(key);
        SimpleTimeBar.Show();
        SimpleTimeBar.Init(time);
    }

    public void ShowHealth() => SimpleHealthBar.Show();

    public void HideHealth() => SimpleHealthBar.Hide();

    public void SetHealth(float h) => SimpleHealthBar.SetHealth(h);

    public void SetHot(float h)
    {
        SimpleHotBar.Show();
        SimpleHotBar.SetHot(h);
    }

    public void SetMode(string key)
    {
        SimpleModeBar.Show();
        SimpleModeBar.Init(key);
    }

    private void ShowIconOnly(string key)
    {
        SimpleIconBar.Show();
        SimpleIconBar.Init(key);
        SimpleHotBar.Hide();
        SimpleModeBar.Hide();
    }
}

public class SimpleIconBar : SelectableBar
{
    public NodeHelper helper = null!;

    public void Init(string key)
    {
        Cancel();
        helper.SetData(key);
    }
}

public class SimpleTimeBar : Bar
{
    public NodeHelper ShowHelper = null!,
        DateHelper = null!;

    public void Init(int time)
    {
        ShowHelper.SetData(time);
        DateHelper.SetData(time);
    }

    /// <summary>The date helper calls this by name.</summary>
    public void TimeOut() => Hide();
}

public class SimpleHealthBar : Bar
{
    /// <summary>Its colours when it is empty and when it is full.</summary>
    public Colour start,
        end;
    public Image health = null!;

    public void SetHealth(float h)
    {
        health.FillAmount = h;
        health.Colour = Colour.Lerp(start, end, health.FillAmount);
    }
}

public class SimpleHotBar : Bar
{
    public Image hot = null!;

    public void SetHot(float h) => hot.FillAmount = h;
}

public class SimpleModeBar : Bar
{
    public NodeHelper helper = null!;

    public void Init(string key) => helper.SetData(key);
}

namespace Game.Scripts.Panel;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>The rings of a building's plate. Times are milliseconds of game time.</summary>
public partial class BuildPanel
{
    /// <summary>The next troops, the next gold, mending or gathering, the next wave, the machine in the yard.</summary>
    public Image healthTimeImage = null!,
        coinTimeImage = null!,
        waitTimeImage = null!,
        readyImage = null!,
        machineImage = null!;
    public SceneObject coinTimeBody = null!,
        waitTimeBody = null!,
        readyBG = null!,
        machineBody = null!;

    private GameTimer _healthTime,
        _coinTime,
        _waitTime,
        _ready,
        _machineTime;

    public void ShowHealthTime(bool shown) => healthTimeImage.SceneObject.Active = shown;

    public void ShowCoinTime(bool shown) => coinTimeBody.Active = shown;

    public void ShowReady(bool shown) => readyBG.Active = shown;

    public void ShowWait(bool shown) => waitTimeBody.Active = shown;

    public void HideMachine() => machineBody.Active = false;

    public void SetHealthTime(long start, long length) => _healthTime.Start(start, length, healthTimeImage);

    public void SetCoinTime(long start, long length) => _coinTime.Start(start, length, coinTimeImage);

    public void SetReady(long start, long length) => _ready.Start(start, length, readyImage);

    public void SetWaitTime(long start, long length)
    {
        _waitTime.Start(start, length, waitTimeImage);
        ShowWait(_waitTime.IsRunning);
    }

    public void ShowMachine(long start, long length)
    {
        machineBody.Active = true;
        _machineTime.Start(start, length, machineImage);
    }

    public void Clear()
    {
        plate.LocalScale = Vector3.One;
        ShowHealthTime(false);
        ShowCoinTime(false);
        _ready.Stop();
        readyImage.FillAmount = 0;
    }

    protected override void EachFrame()
    {
        _ready.Step(readyImage);
        _machineTime.Step(machineImage);
        _waitTime.Step(waitTimeImage);
        if (!_waitTime.IsRunning)
            ShowWait(false);
    }
}

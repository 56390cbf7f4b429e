namespace project.core.view;

using System.Globalization;
using Kiv;

/// <summary>Plays the steps of one guide on the <see cref="GuideView"/>, and notes on the device that it has ended.</summary>
public sealed class GuideFlow(string flowKey, GuideStep[]? steps)
{
    private const string StorePrefix = "guide-flow-";
    private const string EventTrigger = "event:";
    private const string DelayTrigger = "delay:";

    private readonly GuideStep[] _steps = steps ?? [];
    private string? _waitEvent;

    /// <summary>Changes with every step and at the end, so that a late timer knows that its step is over.</summary>
    private int _stepVersion;

    /// <summary>Runs once, when the flow ends or is skipped.</summary>
    public Action? OnFinish;
    public Action<int>? OnStepChanged;

    public bool IsFinished { get; private set; }
    public int CurrentIndex { get; private set; }
    public int TotalSteps => _steps.Length;

    public static bool IsDone(string flowKey) => CacheTools.GetVal(StorePrefix + flowKey, false, player: false);

    public void Start()
    {
        IsFinished = false;
        Execute(0);
    }

    public void Next()
    {
        if (!IsFinished)
            Execute(CurrentIndex + 1);
    }

    public void NotifyEvent(string eventName)
    {
        if (eventName != _waitEvent)
            return;
        GuideView.Hide();
        Next();
    }

    public void Skip()
    {
        GuideView.Hide();
        if (!IsFinished)
            Finish();
    }

    /// <summary>Takes the flow off the screen without finishing it.</summary>
    public void Drop()
    {
        EndStep();
        GuideView.Hide();
    }

    private void Execute(int index)
    {
        CurrentIndex = index;
        if (index >= TotalSteps)
        {
            Finish();
            return;
        }
        EndStep();
        var step = _steps[index];
        OnStepChanged?.Invoke(index);
        if (step.trigger.StartsWith(EventTrigger))
            _waitEvent = step.trigger[EventTrigger.Length..];

        if (DelayOf(step) is { } seconds)
            ShowLater(step, seconds);
        else
            Show(step);
    }

    private static float? DelayOf(GuideStep step) =>
        step.trigger.StartsWith(DelayTrigger)
        && float.TryParse(step.trigger[DelayTrigger.Length..], CultureInfo.InvariantCulture, out var seconds)
            ? seconds
            : null;

    private void ShowLater(GuideStep step, float seconds)
    {
        var version = _stepVersion;
        GameCenter.single.WaitSeconds(
            seconds,
            () =>
            {
                if (version == _stepVersion)
                    Show(step);
            }
        );
    }

    private void Show(GuideStep step)
    {
        var version = _stepVersion;
        switch (step.action)
        {
            case GuideMode.Focus or GuideMode.Tip when step.target == "":
                Acknowledge();
                break;
            case GuideMode.Focus:
                GuideView.Focus(step.target, step.title, step.desc, Acknowledge);
                break;
            case GuideMode.Tip:
                GuideView.Tip(step.target, step.desc, Acknowledge);
                break;
            case GuideMode.Dialogue:
                GuideView.Dialogue(step.speaker, step.desc, Acknowledge);
                break;
            case GuideMode.Teach:
                GuideView.Teach(step.title, step.desc, step.btnText, Acknowledge);
                break;
        }
        // A step without a target has made way for the next one already.
        if (version != _stepVersion)
            return;
        GuideView.SetStep(CurrentIndex + 1, TotalSteps);
        GuideView.SetSkippable(step.skippable, Skip);
    }

    private void Acknowledge()
    {
        if (_waitEvent is null)
            Next();
    }

    private void EndStep()
    {
        _stepVersion++;
        _waitEvent = null;
    }

    private void Finish()
    {
        EndStep();
        IsFinished = true;
        CacheTools.SetVal(StorePrefix + flowKey, true, player: false);
        OnFinish?.Invoke();
    }
}

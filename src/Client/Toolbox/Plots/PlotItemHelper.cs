/*
 * Leads through the steps of one dialogue scene. BindData with true starts at the first step;
 * Advance hides the present one and shows the next, at once or after its delay. Presses arrive at
 * Next, which ignores them during a delay or an open task and completes running text before it
 * moves on. After the last step the scene hides itself, calls the notice given to Set and raises
 * End.
 */
namespace Game.Scripts.Helper;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>A step of a scene.</summary>
[Saved]
public class PlotDetail
{
    public string modelName = "";
    public string modelAnim = "";

    /// <summary>The key of its text.</summary>
    public string text = "";
    public ButtonHelper? button;

    /// <summary>Shown during the step.</summary>
    public SceneObject? show;

    /// <summary>The step waits for its button.</summary>
    public bool task;

    /// <summary>Seconds before it is shown.</summary>
    public float delayTime;
}

/// <summary>A scene of a story: steps of typed dialogue, through which presses lead.</summary>
public class PlotItemHelper : NodeHelper, ButtonNotice
{
    private PlotItemNotice? _notice;
    private bool _flag;
    private int _position;
    private PlotDetail? _step;
    private bool _isDelayed;
    private bool _waitsForTask;

    public List<PlotDetail> details = [];

    /// <summary>Shown when a press would go on.</summary>
    public SceneObject? next;

    /// <summary>The skip button.</summary>
    public SceneObject? jump;
    public ShowModel? showModel;
    public AnimTextHelper? animText;
    public bool allowJump;

    public override BindDataType bindDataType => BindDataType.Bool;
    public override IEnumerable<NodeAction> Actions => [UIEvent.End, UIEvent.Cancel];

    public void Set(PlotItemNotice notice) => _notice = notice;

    public override void BindData(bool value)
    {
        // Only a change counts, so a repeated true does not restart a running scene.
        if (_flag == value)
            return;
        _flag = value;
        HideStep();
        if (!value)
            return;
        SceneObject.Active = true;
        jump?.Active = allowJump;
        // The callback reads _waitsForTask when it runs, not now, so a task finished during the
        // typing still lets the marker appear.
        animText?.Set(() => next?.Active = !_waitsForTask);
        // Advance raises the position before reading it, so the first step is index 0.
        _position = -1;
        Advance();
    }

    /// <summary>A press: it finishes the typing, or else goes on to the next step.</summary>
    public void Next()
    {
        if (!_flag || _isDelayed || _waitsForTask)
            return;
        if (animText is { animing: true })
            animText.Over();
        else
            Advance();
    }

    /// <summary>The step's button was pressed.</summary>
    void ButtonNotice.Click()
    {
        _step?.button?.SceneObject.Active = false;
        // Cleared before Next, which would otherwise ignore the press. If the text is still being
        // typed, this press only finishes it, and another one is needed to go on.
        _waitsForTask = false;
        Next();
    }

    public void Jump()
    {
        if (allowJump)
            _notice?.Jump();
    }

    public void Cancel() => Emit(UIEvent.Cancel);

    private void Advance()
    {
        HideStep();
        _step = details.ElementAtOrDefault(++_position);
        if (_step is null)
        {
            SceneObject.Active = false;
            // With PlotHelper as the notice, this call switches the scene off and starts the
            // following one before End is raised here.
            _notice?.Next();
            Emit(UIEvent.End);
            return;
        }
        _waitsForTask = _step.task;
        _isDelayed = _step.delayTime > 0;
        if (_isDelayed)
            CallLater(nameof(ShowStep), ShowStep, after: _step.delayTime);
        else
            ShowStep();
    }

    private void ShowStep()
    {
        var step = _step!;
        _isDelayed = false;
        step.button?.SceneObject.Active = true;
        step.button?.Set(this);
        step.show?.Active = true;
        next?.Active = false;
        if (step.text != "")
            animText?.SetData(Texts.Translate(step.text));
        if (step.modelName == "")
            return;
        showModel?.Show();
        if (step.modelAnim == "")
            showModel?.SetModel(step.modelName);
        else
            showModel?.SetModel(step.modelName, step.modelAnim);
    }

    private void HideStep()
    {
        // A delayed step must not appear once the scene is switched off or has moved on; ShowStep
        // also relies on _step being set.
        CancelCalls(nameof(ShowStep));
        if (_step is null)
            return;
        _step.show?.Active = false;
        showModel?.Hide();
        _step = null;
    }
}

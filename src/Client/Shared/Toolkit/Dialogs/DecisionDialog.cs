namespace project.core.view;

using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// A question that comes by itself and only once, and costs something when it is overlooked, such as the way back into a battle. Only its
/// two buttons close it: whoever clicks beside it or presses Escape just then meant something else. Others may lie above it meanwhile.
/// </summary>
public sealed class DecisionDialog : DialogView
{
    private readonly GameLabel _text = new();

    /// <param name="answer">runs after the dialog is gone, so it may open the next one</param>
    public DecisionDialog(string titleKey, string noKey, string yesKey, Action<bool> answer)
    {
        AddClass("dialog-overlay");
        var frame = BuildFrame(titleKey);
        frame.Panel.AddClass("confirm-dialog-panel");
        frame.CloseButton.Remove();
        // Else it would reach the menu, which asks whether to quit.
        frame.Panel.AnswersEscape = true;
        Body = frame.Body;
        frame.AddAction(noKey, "btn-cancel", () => Finish(false));
        frame.AddAction(yesKey, "btn-confirm", () => Finish(true));

        void Finish(bool isYes)
        {
            Hide();
            answer(isYes);
        }
    }

    /// <summary>For what a text alone does not say.</summary>
    public Element Body { get; }

    /// <summary>A text or its key. It may change while the question is open: for a time that runs out.</summary>
    public string Text
    {
        set
        {
            if (_text.Parent is null)
                Body.Append(_text, "confirm-desc").Inner.IsRich = false;
            _text.SetTextOrKey(value);
        }
    }

    public override void ShowDialog()
    {
        if (GetActiveRoot() is not { } root)
            return;
        Overlays.Surprise();
        root.Append(this);
        base.ShowDialog();
        ViewTools.Play(SoundType.Show);
    }

    /// <summary>Without an answer.</summary>
    public override void Hide() => Remove();
}

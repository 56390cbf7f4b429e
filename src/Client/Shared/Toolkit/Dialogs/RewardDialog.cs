namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;

/// <summary>Shows the rewards that were just granted. Every call makes a dialog of its own.</summary>
public sealed class RewardDialog : DialogView
{
    /// <param name="note">what they are for, where that is not plain; may be empty</param>
    public RewardDialog(Json rewards, string note)
    {
        AddClass("reward-dialog");
        var frame = BuildFrame("DIALOG_REWARD");
        frame.Panel.AddClass("reward-dialog-panel");
        frame.OnDismiss(Hide);
        if (note.Length > 0)
            frame.Body.Append(new GameLabel(note), "reward-dialog-note");
        var body = frame.Body.Append(new ScrollView()).Append("reward-dialog-body");
        foreach (var reward in rewards)
        {
            if (reward["type"].Text == "title")
                body.Append(new Title()).SetReward(reward);
            else
                body.Append(new Item(), "item-sm reward-dialog-item").SetReward(reward);
        }
        frame.AddAction("BTN_CONFIRM", "btn-confirm", Hide).AnswersEnter = true;
    }

    /// <inheritdoc cref="RewardDialog(Json, string)"/>
    public static void Show(Json? rewards, string note = "")
    {
        if (rewards is { Count: > 0 })
            GetActiveRoot()?.Append(new RewardDialog(rewards, note)).ShowDialog();
    }

    public override void Hide() => AnimateOut(Remove);
}

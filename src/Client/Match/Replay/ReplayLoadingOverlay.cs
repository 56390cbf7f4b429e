namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// A mask with a progress bar and the frame count, shown while a battle catches up with its frames. The host decides how many
/// there are, so the player can leave.
/// </summary>
public sealed class ReplayLoadingOverlay : BlockingOverlay
{
    private static readonly ElementSlot<ReplayLoadingOverlay> _instance = new();

    private readonly Element _progressFill;
    private readonly Label _progressText;
    private Action? _leave;

    public ReplayLoadingOverlay()
    {
        AddClass("replay-loading-overlay");
        this.Append(new GameLabel("重新同步中…"), "replay-loading-title");
        _progressFill = this.Append("replay-loading-bar").Append("replay-loading-bar-fill");
        _progressText = this.Append(new Label(), "replay-loading-text");
        this.Append(new ActionButton("BATTLE_LEAVE"), "loading-cancel")
            .OnClick(SoundType.Click, () => _leave?.Invoke());
    }

    public static bool IsShowing => _instance.Value is { Panel: not null };

    public static void Show(int totalFrames, Action leave)
    {
        _instance.Value = Ensure(_instance.Value);
        _instance.Value?._leave = leave;
        SetProgress(0, 0, totalFrames);
    }

    /// <summary>Does nothing while the overlay is not shown.</summary>
    public static void SetProgress(float progress, int currentFrame, int totalFrames)
    {
        if (_instance.Value is null)
            return;
        var percent = LoadingOverlay.ToPercent(progress);
        _instance.Value._progressFill.Style.Width = Length.Percent(percent);
        _instance.Value._progressText.Text = $"{currentFrame} / {totalFrames}  ({MathF.Round(percent)}%)";
    }

    public static void Hide()
    {
        _instance.Value?.Remove();
        _instance.Value = null;
    }
}

namespace project.game.view;

using project.core.view;

// The pages of rewards, ranks and loadouts.
public sealed partial class MainView
{
    /// <param name="category"><see cref="RewardPage.Tasks"/> or <see cref="RewardPage.Achievements"/></param>
    public void ShowReward(string category, Action? onClaim = null) =>
        Ensure<RewardPage>().Show(category, onClaim: onClaim);

    public void RefreshReward() => Existing<RewardPage>()?.Refresh();

    /// <summary>A callback that is not given leaves the earlier one in place.</summary>
    public void ShowRank(Action<string>? onQueryRank, Action<string>? onQueryPlayerRank)
    {
        var page = Ensure<RankPage>();
        page.OnQueryRank = onQueryRank ?? page.OnQueryRank;
        page.OnQueryPlayerRank = onQueryPlayerRank ?? page.OnQueryPlayerRank;
        page.Show();
    }

    /// <summary>None before the first <see cref="ShowRank"/>.</summary>
    public RankPage? GetRankPage() => Existing<RankPage>();

    public void ShowPreSelect(Action? onClose)
    {
        var page = Ensure<PreSelect>();
        page.OnRequestRename = (title, name, onConfirm) => ShowInput(ViewTools.L(title), name, onConfirm);
        page.Show(onClose);
    }

    public void HidePreSelect() => Existing<PreSelect>()?.Hide();
}

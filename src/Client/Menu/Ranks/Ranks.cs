namespace project.game.page;

using Kiv;

/// <summary>The boards of trophies. <c>RankPage</c> shows what <c>RankComponent</c> has loaded.</summary>
public sealed class Ranks : MenuPart
{
    [EventKey]
    private const string SHOW_RANK_PAGE = "showRankPage";

    public Ranks(Menu menu)
        : base(menu)
    {
        Page.OnClick(SHOW_RANK_PAGE, Open);
        Rank.OnRankDataUpdated += RefreshRankPageView;
        Rank.OnBoardFailed += () => View?.GetRankPage()?.ShowFailure();
    }

    public void Open() => View?.ShowRank(QueryBoard, Rank.GetPlayerRank);

    private void QueryBoard(string key)
    {
        Rank.SetCurrentRankKey(key);
        Rank.GetRank(key);
    }

    private void RefreshRankPageView() =>
        View
            ?.GetRankPage()
            ?.UpdateRankData(
                Rank.CurrentRankKey,
                Rank.CurrentRankList,
                Rank.CurrentPlayerRank,
                Rank.CurrentPlayerValue
            );
}

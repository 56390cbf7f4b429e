namespace project.game.view;

using Hexmarch;
using project.core.view;

public sealed partial class MainView
{
    private CampaignView? _campaign;

    public void ShowMapSelect(
        List<MapSelect.SectionData> sections,
        Action<int>? onConfirm,
        Action<int, string>? onEdit,
        int? totalTrophy,
        Action? onShowUnlock,
        List<MapSelect.CastleMapItem>? castleMaps,
        Action<int>? onCastleEdit,
        Action? onCastlePlay
    ) =>
        Ensure<MapSelect>()
            .Show(sections, onConfirm, onEdit, totalTrophy, onShowUnlock, castleMaps, onCastleEdit, onCastlePlay);

    public void ShowUnlock(int currentTrophy, List<UnlockNodeInfo> nodes) =>
        Ensure<UnlockPage>().Show(currentTrophy, nodes);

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

    public void ShowRecord(Action<int>? onConfirm) => Ensure<RecordDialog>().Show(onConfirm);

    public void ShowBattleReport(Json data) => Ensure<BattleReportDialog>().Show(data);

    public void ShowGuideDialog(
        Json list,
        IReadOnlySet<int> finishedIds,
        Action<int>? onConfirm,
        Action? onClose,
        Action<int>? onEdit
    ) => Ensure<GuideDialog>().Show(list, finishedIds, onConfirm, onClose, onEdit);

    public void ShowDiamondBuy(
        DiamondProductInfo? product,
        int currentBalance,
        Action? onConfirm,
        Action? onRecharge,
        Action? onCancel = null
    ) => Ensure<DiamondBuyDialog>().Show(product, currentBalance, onConfirm, onRecharge, onCancel);

    public void ShowRecharge(
        int currentBalance,
        IEnumerable<RechargePackInfo>? packs,
        Action<RechargePackInfo>? onBuy,
        Action? onClose = null
    ) => Ensure<RechargePage>().Show(currentBalance, packs, onBuy, onClose);

    public bool IsRechargeShown => Existing<RechargePage>() is { IsDisplayed: true };

    public void FillRecharge(
        int currentBalance,
        IEnumerable<RechargePackInfo> packs,
        IReadOnlyList<DiamondSource> sources
    ) => Existing<RechargePage>()?.Fill(currentBalance, packs, sources);

    public void ShowCampaign(string? markup, Action<string, string?>? onAct, Func<string, int>? claimState)
    {
        _campaign ??= new CampaignView(Root);
        _campaign.Show(markup, onAct, claimState);
    }

    public void HideCampaign() => _campaign?.Hide();

    public void RefreshCampaign() => _campaign?.Refresh();
}

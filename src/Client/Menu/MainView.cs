namespace project.game.view;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>
/// The document view of the main menu. It makes each dialog and page on first use and keeps it. The views only draw:
/// what the player does comes back through the callbacks that the menu's parts hand in.
/// </summary>
public sealed partial class MainView : Component
{
    private readonly Dictionary<Type, Element> _views = [];
    private CampaignView? _campaign;

    private Element Root => SceneObject.Get<Document>()!.Root!;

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

    public void ShowMatchWait(Action? onCancel) => Ensure<MatchWait>().Show(onCancel);

    public void HideMatchWait() => Existing<MatchWait>()?.Hide();

    public void UpdateMatchStatus(int status, int queueCount, long waitTime) =>
        Existing<MatchWait>()?.UpdateStatus(status, queueCount, waitTime);

    public void ShowInput(string title, string? initialValue, Action<string>? onConfirm) =>
        Ensure<InputDialog>().Show(title, initialValue, onConfirm);

    public void ShowSearch(Action<string>? onConfirm) => ShowInput(ViewTools.L("搜索地图"), "", onConfirm);

    public void ShowCodeInput(string? title, string? hint, Action<string>? onCode) =>
        Ensure<CodeInputDialog>().Show(title, hint, onCode);

    public void ShowNetwork(Json networkList, int selectedIndex, Action<int>? onConfirm) =>
        Ensure<NetworkDialog>().Show(networkList, selectedIndex, onConfirm);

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

    public void ShowAnnouncement(IReadOnlyList<AnnouncementData>? data) => Ensure<AnnouncementBar>().Show(data);

    public void HideAnnouncement() => Existing<AnnouncementBar>()?.Hide();

    public void ResumeAnnouncement() => Existing<AnnouncementBar>()?.Resume();

    public void SetAnnouncementToPageMode() =>
        Existing<AnnouncementBar>()?.SetDisplayMode(AnnouncementBar.DisplayMode.Page);

    public void SetAnnouncementToDefaultMode() =>
        Existing<AnnouncementBar>()?.SetDisplayMode(AnnouncementBar.DisplayMode.Default);

    /// <summary>Closes every page and dialog. An open question gets no answer; a decision waits for it.</summary>
    public void CloseAll()
    {
        HideCampaign();
        ConfirmDialog.Withdraw();
        foreach (var dialog in Root.FindAll<DialogView>().Where(dialog => dialog.IsDisplayed))
        {
            if (dialog is not (ConfirmDialog or DecisionDialog))
                dialog.Hide();
        }
        foreach (var page in Root.FindAll<PageView>().Where(page => page.IsDisplayed))
            page.Hide();
    }

    /// <summary>The one view of this class, made now if there is none yet.</summary>
    private T Ensure<T>()
        where T : Element, new()
    {
        if (Existing<T>() is { } known)
            return known;
        var view = Root.Append(new T());
        _views[typeof(T)] = view;
        return view;
    }

    private T? Existing<T>()
        where T : Element => (T?)_views.GetValueOrDefault(typeof(T));
}

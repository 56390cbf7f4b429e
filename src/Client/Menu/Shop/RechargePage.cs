namespace project.core.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>
/// A pack of diamonds on sale. The page shows its amount and its price; the rest is for the purchase.
/// </summary>
public sealed record RechargePackInfo(
    string PackId,
    int Diamond,
    string PriceText,
    int BonusDiamond = 0,
    bool FirstCharge = false,
    string Icon = ""
);

/// <summary>A task or an achievement that pays diamonds.</summary>
/// <param name="Kind">what the page calls them on which it is claimed</param>
/// <param name="Open">shows the page on which it is claimed</param>
public sealed record DiamondSource(string Kind, string Text, int Diamonds, int Done, int Goal, Action Open);

public sealed class RechargeVM(Action onClose)
{
    public Observable<string> Title { get; } = new("");
    public Observable<string> BalanceText { get; } = new("0");
    public Command CloseCommand { get; } = new(onClose);
}

/// <summary>
/// The page of diamonds: the packs on sale, and what else pays diamonds. It buys nothing itself, and stays open after a
/// choice.
/// </summary>
public sealed class RechargePage : PageView
{
    public const string TemplateName = "RechargePage";

    private const int SmallestChest = 980;

    /// <summary>Each pack of the list shows two more small diamonds than the one before, up to this number.</summary>
    private const int LargestHeap = 4;

    private readonly RechargeVM _vm;
    private readonly Element _packGrid;
    private Action<RechargePackInfo>? _onBuy;

    public RechargePage()
    {
        AddClass("recharge-page");
        _vm = new RechargeVM(Hide);
        LoadTemplate(TemplateName, _vm);
        _packGrid = Part("pack-grid");
        BindSound(Part("close-btn"), SoundType.Click);
    }

    public void Show(
        int currentBalance,
        IEnumerable<RechargePackInfo>? packs,
        Action<RechargePackInfo>? onBuy,
        Action? onClose = null
    )
    {
        _onBuy = onBuy;
        _vm.Title.Value = ViewTools.L("RECHARGE_TITLE");
        Fill(currentBalance, packs, sources: null);
        Show(onClose);
    }

    /// <summary>Shows what has changed while the page is open.</summary>
    public void Fill(int currentBalance, IEnumerable<RechargePackInfo>? packs, IReadOnlyList<DiamondSource>? sources)
    {
        _vm.BalanceText.Value = $"{currentBalance}";
        _packGrid.Clear();
        foreach (var (place, pack) in (packs ?? []).Index())
            _packGrid.Add(BuildCard(pack, place));
        Part("packs").IsDisplayed = _packGrid.Children.Count > 0;

        var list = Part("sources");
        list.Clear();
        foreach (var source in sources ?? [])
            list.Add(BuildSource(source));
        Part("earning").IsDisplayed = list.Children.Count > 0;
    }

    public override void Hide()
    {
        _onBuy = null;
        base.Hide();
    }

    private static Element BuildSource(DiamondSource source)
    {
        var row = new Element { Class = "diamond-source" };
        row.SetClass("diamond-source--reached", source.Done >= source.Goal);
        row.Append("diamond-icon");
        row.Append(new GameLabel($"{source.Diamonds}"), "diamond-source-amount");
        var texts = row.Append("diamond-source-texts");
        texts.Append(new GameLabel(source.Text));
        texts.Append(new GameLabel(source.Kind), "diamond-source-kind");
        if (source.Done >= source.Goal)
            row.Append(new GameLabel("REWARD_CLAIM"), "btn-action btn-confirm reward-claim");
        else
            row.Append(GameLabel.Plain($"{source.Done}/{source.Goal}"), "diamond-source-progress");
        row.OnClick(SoundType.Click, source.Open);
        return row;
    }

    private Element BuildCard(RechargePackInfo pack, int place)
    {
        var card = new Element { Class = "recharge-pack" };
        var frame = card.Append("recharge-frame");
        var heap = frame.Append("recharge-heap");
        for (var i = Math.Min(place * 2, LargestHeap); i > 0; i--)
            heap.Append($"recharge-small-icon recharge-small-icon--{i}");
        var icon = heap.Append("recharge-icon");
        icon.AddClass(pack.Diamond >= SmallestChest ? "recharge-icon--chest" : "recharge-icon--coin");
        var amount = frame.Append("recharge-amount-row");
        amount.Append("recharge-amount-icon");
        amount.Append(new GameLabel($"{pack.Diamond}"), "recharge-amount");

        var price = card.Append(new ActionButton(), "btn-confirm recharge-price-btn");
        price.Caption.text = pack.PriceText;
        price.OnClick(SoundType.Click, () => _onBuy?.Invoke(pack));
        return card;
    }
}

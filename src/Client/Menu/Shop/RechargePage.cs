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

public sealed class RechargeVM(Action onClose)
{
    public Observable<string> Title { get; } = new("");
    public Observable<string> BalanceText { get; } = new("0");
    public Command CloseCommand { get; } = new(onClose);
}

/// <summary>The page of diamond packs. It buys nothing itself, and stays open after a choice.</summary>
public sealed class RechargePage : PageView
{
    public const string TemplateName = "RechargePage";

    private const int SmallestChest = 980;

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
        _vm.BalanceText.Value = $"{currentBalance}";
        _packGrid.Clear();
        foreach (var pack in packs ?? [])
            _packGrid.Add(BuildCard(pack));
        Show(onClose);
    }

    public override void Hide()
    {
        _onBuy = null;
        base.Hide();
    }

    private Element BuildCard(RechargePackInfo pack)
    {
        var card = new Element { Class = "recharge-pack" };
        var frame = card.Append("recharge-frame");
        var icon = frame.Append("recharge-icon");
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

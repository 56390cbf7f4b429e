namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <param name="Title">shown as it is</param>
/// <param name="IconType">the folder in content/icons</param>
public sealed record DiamondProductInfo(
    string ProductId,
    string Title,
    string IconType,
    string IconKey,
    int DiamondPrice
);

public sealed class DiamondBuyDialogVM(Action onClose, Action onConfirm) : DialogVM(onClose, onConfirm)
{
    public Observable<string> Title { get; } = new("");
    public Observable<string> PriceText { get; } = new("");
    public Observable<string> BalanceText { get; } = new("");
    public Observable<string> TipText { get; } = new("");
}

/// <summary>
/// Asks whether to buy a product for diamonds. With too few of them, confirming leads to the recharge instead.
/// </summary>
public sealed class DiamondBuyDialog : DialogView
{
    public const string TemplateName = "DiamondBuyDialog";

    private readonly DiamondBuyDialogVM _vm;
    private Action? _onConfirm;

    public DiamondBuyDialog()
    {
        _vm = new DiamondBuyDialogVM(Hide, OnConfirm);
        LoadTemplate(TemplateName, _vm);
    }

    protected override bool IsConfirmedByEnter => false;

    public void Show(DiamondProductInfo? product, int currentBalance, Action? onConfirm, Action? onRecharge)
    {
        if (product is null)
            return;
        var affordable = currentBalance >= product.DiamondPrice;
        _onConfirm = affordable ? onConfirm : () => SendToRecharge(onRecharge);
        _vm.Title.Value = product.Title;
        _vm.PriceText.Value = $"{product.DiamondPrice}";
        _vm.BalanceText.Value = $"{currentBalance}";
        _vm.TipText.Value = affordable ? "" : ViewTools.L("DIAMOND_INSUFFICIENT");
        Part("buy-price").SetClass("diamond-buy-price--insufficient", !affordable);
        Part<Item>("item-view").SetData(product.IconType, product.IconKey, number: 0);
        ShowDialog();
    }

    public override void Hide()
    {
        _onConfirm = null;
        base.Hide();
    }

    private void OnConfirm()
    {
        var onConfirm = _onConfirm;
        Hide();
        onConfirm?.Invoke();
    }

    private static void SendToRecharge(Action? onRecharge)
    {
        onRecharge?.Invoke();
        Toast.Info("DIAMOND_INSUFFICIENT_TIP");
    }
}

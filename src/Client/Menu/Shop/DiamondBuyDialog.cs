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

    /// <summary>The one folder of icons whose pictures have colours of their own.</summary>
    public const string Photographs = "Portrait";

    private readonly DiamondBuyDialogVM _vm;
    private Action? _onConfirm;
    private Action? _onCancel;

    public DiamondBuyDialog()
    {
        _vm = new DiamondBuyDialogVM(Hide, OnConfirm);
        LoadTemplate(TemplateName, _vm);
    }

    protected override bool IsConfirmedByEnter => false;

    /// <param name="onCancel">the player closes the dialog and wants neither</param>
    public void Show(
        DiamondProductInfo? product,
        int currentBalance,
        Action? onConfirm,
        Action? onRecharge,
        Action? onCancel = null
    )
    {
        if (product is null)
            return;
        var affordable = currentBalance >= product.DiamondPrice;
        _onCancel = onCancel;
        _onConfirm = affordable ? onConfirm : () => SendToRecharge(onRecharge);
        _vm.Title.Value = product.Title;
        _vm.PriceText.Value = $"{product.DiamondPrice}";
        _vm.BalanceText.Value = $"{currentBalance}";
        _vm.TipText.Value = affordable ? "" : ViewTools.L("DIAMOND_INSUFFICIENT");
        Part("buy-price").SetClass("diamond-buy-price--insufficient", !affordable);
        Part<ActionButton>("confirm-btn").Caption.locKey = affordable ? "COLLECTION_BUY" : "DIAMOND_GET";
        var picture = Part<Item>("item-view");
        picture.SetData(product.IconType, product.IconKey, number: 0);
        picture.SetClass("item--photo", product.IconType == Photographs);
        ShowDialog();
    }

    public override void Hide() => Close(_onCancel);

    private void OnConfirm() => Close(_onConfirm);

    private void Close(Action? answer)
    {
        _onConfirm = null;
        _onCancel = null;
        base.Hide();
        answer?.Invoke();
    }

    private static void SendToRecharge(Action? onRecharge)
    {
        onRecharge?.Invoke();
        Toast.Info("DIAMOND_INSUFFICIENT_TIP");
    }
}

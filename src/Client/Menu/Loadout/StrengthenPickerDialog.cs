namespace project.game.view;

using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>
/// The choice of a building's strengthening, beside the words of the selected one. However the dialog is closed, it reports
/// the selection if that has changed and the player owns it.
/// </summary>
public sealed class StrengthenPickerDialog : PreSelectPicker
{
    private readonly GameLabel _detailTitleLabel;
    private readonly GameLabel _detailDesc;
    private readonly Element _balanceRow;
    private readonly Cost _balance;
    private readonly ActionButton _buyButton;
    private readonly ActionButton _doneButton;
    private List<PreSelectPickerItem> _items = [];
    private Action<int>? _onPick;
    private int _tentativeId;
    private int _initialId;

    public StrengthenPickerDialog()
        : base("Strengthen")
    {
        // Two panels side by side, which appear and go as one.
        var wrapper = this.Append("preselect-picker-wrapper");
        var detail = wrapper.Append("dialog-panel preselect-picker-detail-panel");
        _detailTitleLabel = detail.Append("dialog-header").Append(new GameLabel(), "dialog-title");
        detail.Append("dialog-title-line");
        _detailDesc = detail.Append("dialog-body").Append(new GameLabel(), "preselect-picker-detail-desc");
        wrapper.Add(Frame.Panel);
        RegisterParts(Frame.Mask, wrapper);
        _balanceRow = Frame.Body.Append("preselect-picker-balance");
        _balanceRow.Append(new GameLabel("DIAMOND_BALANCE"));
        _balance = _balanceRow.Append(new Cost());
        _buyButton = Frame.AddAction("COLLECTION_BUY", "btn-confirm", () => OnBuy?.Invoke(_tentativeId, OnBought));
        _doneButton = Frame.AddAction("BTN_DONE", "btn-confirm", Hide);
        _doneButton.AnswersEnter = true;
    }

    /// <summary>Buys the strengthening of this id, and answers whether that worked.</summary>
    public Action<int, Action<bool>>? OnBuy { get; set; }

    private PreSelectPickerItem? Selected => _items.Find(item => item.Id == _tentativeId);

    public void Show(string titleKey, List<PreSelectPickerItem> items, int currentId, Action<int>? onPick)
    {
        _onPick = onPick;
        _items = [.. items];
        _initialId = currentId;
        Select(currentId);
        Open(titleKey);
    }

    public override void Hide()
    {
        var onPick = _onPick;
        _onPick = null;
        if (_tentativeId != _initialId && Selected is { Price: null })
            onPick?.Invoke(_tentativeId);
        base.Hide();
    }

    protected override void OnEntryClick(PreSelectPickerItem item) => Select(item.Id);

    private void Select(int id)
    {
        _tentativeId = id;
        ShowEntries(_items, id);
        _detailTitleLabel.SetTextOrKey(Selected?.Name ?? "");
        _detailDesc.SetTextOrKey(Selected?.Description ?? "");
        _buyButton.IsDisplayed = Selected?.Price is not null;
        _doneButton.IsDisplayed = !_buyButton.IsDisplayed;
        var price = _items.Find(item => item.Price is not null)?.Price;
        _balanceRow.IsDisplayed = price is not null;
        _balance.SetBalanceFor(price);
    }

    private void OnBought(bool succeeded)
    {
        if (!succeeded)
            return;
        _items = _items.ConvertAll(item => item.Id == _tentativeId ? item with { Price = null } : item);
        Select(_tentativeId);
        Toast.Info("已购买");
    }
}

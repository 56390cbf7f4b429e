/*
 * Lets the player choose a count and hands it to a callback. BuyDialogVM holds the texts and
 * button commands that the template binds to, while BuyDialog owns the count and the cost view.
 * Each change of the count goes through SetCount, which updates the price, the text and the three
 * buttons together. Show must run first, as it supplies the item, the price and the callback.
 */
namespace project.game.view;

using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

public sealed class BuyDialogVM : DialogVM
{
    /// <summary>
    /// Starts as false because the count starts at MinCount, where there is nothing to take away.
    /// </summary>
    private bool _minusEnabled;
    private bool _plusEnabled = true;

    public BuyDialogVM(Action onClose, Action onConfirm, Action onMinus, Action onPlus)
        : base(onClose, onConfirm)
    {
        MinusCommand = new Command(onMinus, () => _minusEnabled);
        PlusCommand = new Command(onPlus, () => _plusEnabled);
    }

    public Observable<string> Title { get; } = new("");
    public Observable<string> CountText { get; } = new("1");
    public Command MinusCommand { get; }
    public Command PlusCommand { get; }

    public void SetMinusEnabled(bool enabled)
    {
        // The field is set before the event is raised, because the command's condition reads it
        // when asked again.
        _minusEnabled = enabled;
        MinusCommand.RaiseCanExecuteChanged();
    }

    public void SetPlusEnabled(bool enabled)
    {
        _plusEnabled = enabled;
        PlusCommand.RaiseCanExecuteChanged();
    }
}

/// <summary>Asks how many of an item to buy, up to what the player can pay. The caller makes the purchase.</summary>
public sealed class BuyDialog : DialogView
{
    public const string TemplateName = "BuyDialog";
    public const int MinCount = 1;
    public const int MaxCount = 10;

    private readonly BuyDialogVM _vm;
    /// <summary>
    /// An empty view stands here from the start, so that the first Show can remove the old one
    /// without a null check.
    /// </summary>
    private Cost _costView = new();
    private int _count = MinCount;
    private Action<int>? _onConfirm;

    public BuyDialog()
    {
        _vm = new BuyDialogVM(Hide, OnConfirm, () => SetCount(_count - 1), () => SetCount(_count + 1));
        LoadTemplate(TemplateName, _vm);
        PageView.BindSound(Part("minus-btn"), SoundType.Switch);
        PageView.BindSound(Part("plus-btn"), SoundType.Switch);
    }

    protected override bool IsConfirmedByEnter => false;

    /// <param name="title">shown as it is</param>
    /// <param name="consumes">the price of one, as [type, id, amount] entries; none for a gift</param>
    public void Show(string title, string iconType, string iconKey, object?[]? consumes, Action<int>? onConfirm)
    {
        _onConfirm = onConfirm;
        _vm.Title.Value = title;
        Part<Item>("item-view").SetData(iconType, iconKey, 0);
        _costView.Remove();
        _costView = new Cost();
        _costView.SetConsumes(consumes);
        Part("cost-container").Add(_costView);
        // Runs once the new cost view has its price, since the buttons depend on what it says is
        // affordable. It also discards the count left from the last use.
        SetCount(MinCount);
        ShowDialog();
    }

    public override void Hide()
    {
        _onConfirm = null;
        base.Hide();
    }

    private void SetCount(int count)
    {
        _count = count;
        _costView.SetCount(count);
        _vm.CountText.Value = $"{count}";
        _vm.SetConfirmEnabled(_costView.CanAfford);
        _vm.SetMinusEnabled(count > MinCount);
        // Plus looks one step ahead: at 9 it stays enabled only if 10 can be paid, and at 10 it is
        // off whatever the player owns. SetCount does not clamp, so these button states keep the
        // range.
        _vm.SetPlusEnabled(count < MaxCount && _costView.CanAffordCount(count + 1));
    }

    private void OnConfirm()
    {
        // Hide clears the field, so the callback is taken first. Calling it after Hide also lets
        // it open this dialog again without being closed at once.
        var onConfirm = _onConfirm;
        Hide();
        onConfirm?.Invoke(_count);
    }
}

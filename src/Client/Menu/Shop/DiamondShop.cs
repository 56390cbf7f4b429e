namespace project.game.page;

using Game.Defines;
using Game.Managers;
using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.component;
using project.core.view;
using project.game.define;

/// <summary>
/// Everything that diamonds buy, and the page that says how to get more: in packs, where the server sells any, and from
/// tasks and achievements.
/// </summary>
public sealed class DiamondShop : MenuPart
{
    [EventKey]
    private const string SHOW_RECHARGE = "showRecharge";

    /// <summary>The title of the notices that a purchase is awaited.</summary>
    private const string Waiting = "SHOP_UNKNOWN_TITLE";

    private const string OpenOrders = "openOrders";
    private const float OpenOrdersSeconds = 10;

    private readonly PaymentComponent _payment = new();
    private DiamondProductInfo? _product;
    private List<PayProductItem> _packs = [];

    /// <summary>The player has been told that a purchase may still arrive.</summary>
    private bool _awaitsPurchase;

    public DiamondShop(Menu menu)
        : base(menu)
    {
        _payment.OnNeedConfirm = (_, agreed, cancelled) => AskForPrice(agreed, cancelled);
        _payment.OnNeedRecharge = (_, recharged, cancelled) => AskForPrice(recharged, cancelled);
        Page.OnClick(SHOW_RECHARGE, Open);
    }

    /// <summary>The servers have until its end to answer. Then the player may go on without them.</summary>
    public static Func<Task> LongestCover { get; set; } = static () => Task.Delay(TimeSpan.FromSeconds(4));

    private static GameSingleManager Profile => GameSingleManager.single;

    /// <summary>Two devices that were played apart can spend more than there was. What is earned next pays for it.</summary>
    private static int Balance => Math.Max(0, Profile.GetUserAttr(ProfileAttr.Diamonds));

    public void Open() => ShowRecharge();

    /// <summary>Delivers what was paid before the game ended or the connection broke.</summary>
    public void Start()
    {
        if (IsOffline)
            return;
        SettleUntilDone();
        LoadPacks();
    }

    protected internal override void OnProfileChange() => FillRecharge();

    /// <param name="skin">a row of the table strengthen</param>
    /// <param name="wear">puts the skin on and shows it</param>
    public void BuySkin(Json skin, Action wear)
    {
        var id = skin["id"].Int;
        if (_payment.IsBusy || IsStillBuying() || GameCoreManager.single.GetStrengthen(id) is not { } row)
            return;
        if (Profile.IsStrengthenBuy(id))
        {
            // It has arrived while the offer was open.
            Wear("SHOP_OWNED");
            return;
        }
        var price = RelationTriple.ReadAll(row.Buy);
        _product = new(
            $"{id}",
            ViewTools.L(row.Name),
            DiamondBuyDialog.Photographs,
            row.Key,
            price.Sum(cost => cost.Amount)
        );
        var costs = Json.List(price.Select(cost => Json.List([cost.Type, cost.Id, cost.Amount])));
        if (IsOffline)
            _payment.Buy(costs, () => Profile.GiveStrengthen(id), () => Wear("购买成功"), onFail: null);
        else
            _payment.Approve(costs, BuyFromServer, onFail: null);

        void BuyFromServer() =>
            Wait(
                AccountShop.BuySkin(id),
                purchase => Wear(purchase is Purchase.OwnedAlready ? "SHOP_OWNED" : "购买成功")
            );

        void Wear(string toast)
        {
            wear();
            Toast.Info(toast);
            ViewTools.Play(SoundType.Upgrade);
        }
    }

    /// <summary>With too few diamonds the dialog leads to the page of packs, and asks again when there are enough.</summary>
    private void AskForPrice(Action agreed, Action cancelled) =>
        View?.ShowDiamondBuy(
            _product,
            Balance,
            onConfirm: agreed,
            onRecharge: () =>
                ShowRecharge(() =>
                {
                    if (Balance >= _product!.DiamondPrice)
                        AskForPrice(agreed, cancelled);
                    else
                        cancelled();
                }),
            onCancel: cancelled
        );

    private void ShowRecharge(Action? onClose = null)
    {
        View?.ShowRecharge(Balance, packs: null, BuyPack, onClose);
        FillRecharge();
        if (_packs.Count == 0)
            LoadPacks();
    }

    /// <summary>Only the test store can be paid on a desktop.</summary>
    private async void LoadPacks()
    {
        if (IsOffline || _payment.ResolveChannel() != Pay.ChannelTestStore)
            return;
        var (packs, _) = await Pay.ListProducts(Pay.ChannelTestStore);
        _packs = packs ?? [];
        FillRecharge();
    }

    private void FillRecharge()
    {
        if (View is { IsRechargeShown: true } view)
            view.FillRecharge(Balance, _packs.Select(DescribePack), DiamondSources.Find(Menu, IsOffline));
    }

    private static RechargePackInfo DescribePack(PayProductItem pack) =>
        new(
            pack.ChannelProductId,
            pack.BaseRewards.Sum(reward => reward.Value),
            pack.PriceAmount == 0 ? ViewTools.L("SHOP_FREE") : $"{pack.PriceAmount / 100m:0.00} {pack.PriceCurrency}"
        );

    private void BuyPack(RechargePackInfo info)
    {
        if (!IsStillBuying() && _packs.Find(pack => pack.ChannelProductId == info.PackId) is { } pack)
            Wait(AccountShop.BuyPack(pack), _ => TellDelivery(info.Diamond));
    }

    private static bool IsStillBuying()
    {
        if (AccountShop.IsBuying)
            Toast.Info("SHOP_STILL_BUYING");
        return AccountShop.IsBuying;
    }

    /// <summary>Nothing else can be pressed until the purchase has ended or takes too long.</summary>
    /// <param name="show">shows what has arrived in time</param>
    private async void Wait(Task<Purchase> purchase, Action<Purchase> show)
    {
        LoadingOverlay.Show("SHOP_WAITING");
        await Task.WhenAny(purchase, LongestCover());
        LoadingOverlay.Hide();
        var isLate = !purchase.IsCompleted;
        if (isLate && Project.CurrentPage == Page)
            ConfirmDialog.Alert(Waiting, "SHOP_SLOW");

        var result = await purchase;
        // A battle or a logout may have ended the menu meanwhile.
        var isHere = Project.CurrentPage == Page;
        var hasArrived = result is Purchase.Done or Purchase.OwnedAlready;
        if (hasArrived && isHere && !isLate)
            show(result);
        else if (hasArrived)
            TellResult("购买成功", Toast.Info);
        else if (isHere)
            TellFailure(result, isLate);
    }

    private void TellFailure(Purchase purchase, bool isLate)
    {
        if (purchase is not Purchase.Unknown)
        {
            TellResult(purchase is Purchase.TooFewDiamonds ? "SHOP_SPENT_ELSEWHERE" : "SHOP_FAILED", Toast.Error);
            return;
        }
        // Whoever has closed the notice that the shop is slow goes on undisturbed.
        if (!isLate || ConfirmDialog.Shows(Waiting))
            ConfirmDialog.Alert(Waiting, "SHOP_UNKNOWN");
        _awaitsPurchase = true;
        SettleUntilDone();
    }

    /// <summary>The notice that the purchase is awaited is no longer true, so the result takes its place.</summary>
    private static void TellResult(string text, Action<string> toast)
    {
        if (ConfirmDialog.Shows(Waiting))
            ConfirmDialog.Alert("提示", text);
        else
            toast(text);
    }

    private void SettleUntilDone()
    {
        Page.Every(OpenOrders, OpenOrdersSeconds, Settle);
        Settle();
    }

    private async void Settle()
    {
        if (AccountShop.IsBuying || await AccountShop.Settle() is not { } delivery)
            return;
        Page.CancelRound(OpenOrders);
        var isAwaited = _awaitsPurchase;
        _awaitsPurchase = false;
        if (Project.CurrentPage != Page)
            return;
        var isNews = isAwaited || !delivery.IsFirst;
        if (isNews && delivery.Diamonds > 0)
        {
            if (ConfirmDialog.Shows(Waiting))
                ConfirmDialog.Hide();
            TellDelivery(delivery.Diamonds);
        }
        else if (isNews && delivery.HasNewSkin)
        {
            TellResult("购买成功", Toast.Info);
        }
        else if (isAwaited)
        {
            TellResult("SHOP_NOTHING", Toast.Info);
        }
    }

    private static void TellDelivery(int diamonds) =>
        RewardDialog.Show(
            Json.List([Define.Parse(ShowDataInfo.fields, Profile.GetResult(ProfileAttr.Diamonds, diamonds))])
        );
}

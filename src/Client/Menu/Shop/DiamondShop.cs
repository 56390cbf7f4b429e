namespace project.game.page;

using Game.Defines;
using Game.Managers;
using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.component;
using project.core.view;
using project.game.define;
using project.game.request;
using project.game.view;

/// <summary>
/// Everything that diamonds buy, and the page that says how to get more: in packs, where the server sells any, and from
/// tasks and achievements.
/// </summary>
public sealed class DiamondShop : MenuPart
{
    [EventKey]
    private const string SHOW_RECHARGE = "showRecharge";

    /// <summary>The type of achievements that need nobody else.</summary>
    private const string PlayedAlone = "1";
    private const string OpenOrders = "openOrders";
    private const float OpenOrdersSeconds = 10;

    private readonly PaymentComponent _payment = new();
    private DiamondProductInfo? _product;
    private List<PayProductItem> _packs = [];

    public DiamondShop(Menu menu)
        : base(menu)
    {
        _payment.OnNeedConfirm = (_, agreed, cancelled) => AskForPrice(agreed, cancelled);
        _payment.OnNeedRecharge = (_, recharged, cancelled) => AskForPrice(recharged, cancelled);
        Page.OnClick(SHOW_RECHARGE, () => ShowRecharge());
    }

    private static GameSingleManager Profile => GameSingleManager.single;
    private static int Balance => Profile.GetUserAttr(ProfileAttr.Diamonds);

    /// <summary>Delivers what was paid before the game ended or the connection broke.</summary>
    public void Start()
    {
        if (!IsOffline)
            SettleOrders(tellsAll: false);
    }

    protected internal override void OnProfileChange() => FillRecharge();

    /// <param name="skin">a row of the table strengthen</param>
    /// <param name="wear">puts the skin on and shows it</param>
    public void BuySkin(Json skin, Action wear)
    {
        var id = skin["id"].Int;
        if (_payment.IsBusy || GameCoreManager.single.GetStrengthen(id) is not { } row)
            return;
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

        async void BuyFromServer()
        {
            switch (await Wait(AccountShop.BuySkin(id)))
            {
                case Purchase.Done:
                    Wear("购买成功");
                    break;
                case Purchase.OwnedAlready:
                    Wear("SHOP_OWNED");
                    break;
                case Purchase.TooFewDiamonds:
                    Toast.Warn("SHOP_SPENT_ELSEWHERE");
                    break;
                case Purchase.Failed:
                    Toast.Error("SHOP_FAILED");
                    break;
                case Purchase.Unknown:
                    WaitForAnswer();
                    break;
            }
        }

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

    private async void ShowRecharge(Action? onClose = null)
    {
        View?.ShowRecharge(Balance, packs: null, BuyPack, onClose);
        FillRecharge();
        var channel = _payment.ResolveChannel();
        if (IsOffline || channel != Pay.ChannelTestStore)
            return;
        var (packs, _) = await Pay.ListProducts(channel);
        _packs = packs ?? [];
        FillRecharge();
    }

    private void FillRecharge() => View?.FillRecharge(Balance, _packs.Select(DescribePack), FindSources());

    private static RechargePackInfo DescribePack(PayProductItem pack) =>
        new(
            pack.ChannelProductId,
            pack.BaseRewards.Sum(reward => reward.Value),
            pack.PriceAmount == 0 ? ViewTools.L("SHOP_FREE") : $"{pack.PriceAmount / 100m:0.00} {pack.PriceCurrency}"
        );

    private async void BuyPack(RechargePackInfo info)
    {
        var pack = _packs.Find(pack => pack.ChannelProductId == info.PackId);
        if (pack is null)
            return;
        switch (await Wait(AccountShop.BuyPack(pack)))
        {
            case Purchase.Done:
                TellDelivery(info.Diamond);
                break;
            case Purchase.Unknown:
                WaitForAnswer();
                break;
            default:
                Toast.Error("SHOP_FAILED");
                break;
        }
    }

    /// <summary>Nothing else can be pressed meanwhile.</summary>
    private static async Task<Purchase> Wait(Task<Purchase> purchase)
    {
        LoadingOverlay.Show("SHOP_WAITING");
        var result = await purchase;
        LoadingOverlay.Hide();
        return result;
    }

    private void WaitForAnswer()
    {
        ConfirmDialog.Alert("SHOP_UNKNOWN_TITLE", "SHOP_UNKNOWN");
        Page.Every(OpenOrders, OpenOrdersSeconds, () => SettleOrders(tellsAll: true));
    }

    /// <param name="tellsAll">not only of orders that were waiting, as on a device that has not seen the account's purchases</param>
    private async void SettleOrders(bool tellsAll)
    {
        if (LoadingOverlay.IsShowing || await AccountShop.Settle() is not { } delivery)
            return;
        Page.CancelRound(OpenOrders);
        if (delivery.Diamonds > 0 && (tellsAll || delivery.HadOrders))
            TellDelivery(delivery.Diamonds);
    }

    private static void TellDelivery(int diamonds) =>
        RewardDialog.Show(
            Json.List([Define.Parse(ShowDataInfo.fields, Profile.GetResult(ProfileAttr.Diamonds, diamonds))])
        );

    /// <summary>The next step of everything that pays diamonds. Without an account, what takes other players is left out.</summary>
    private List<DiamondSource> FindSources()
    {
        var sources = new List<DiamondSource>();
        GameRequest.GetTask("daily", tasks => Add(tasks, RewardPage.Tasks, "每日任务"));
        if (!IsOffline)
            GameRequest.GetTask("new", tasks => Add(tasks, RewardPage.Tasks, "主线任务"));
        GameRequest.GetAchievementAll(
            IsOffline ? PlayedAlone : "all",
            levels =>
            {
                foreach (var group in levels.Where(Pays).GroupBy(level => level["define"].Text))
                    Add(group.OrderBy(level => level["level"].Int).Take(1), RewardPage.Achievements, "成就");
            }
        );
        return sources;

        void Add(IEnumerable<Json> records, string page, string kind)
        {
            foreach (var record in records.Where(Pays))
                sources.Add(DescribeSource(record, kind, () => Menu.Get<Rewards>().Open(page)));
        }
    }

    private static bool Pays(Json record) => record["show"].Flag && !record["finish"].Flag && DiamondsOf(record) > 0;

    private static int DiamondsOf(Json record) =>
        record["reward"]
            .Where(reward => reward["data"]["key"].Text == ProfileAttr.Diamonds)
            .Sum(reward => reward["number"].Int);

    private static DiamondSource DescribeSource(Json record, string kind, Action open) =>
        new(
            kind,
            record["desc"].Text,
            DiamondsOf(record),
            Math.Min(record["number"].Int, record["total"].Int),
            record["total"].Int,
            open
        );
}

namespace Hexmarch.Servers;

using System.Security.Cryptography;
using Game.Defines;
using Kiv.Ashwyrm;

/// <summary>
/// Who has bought which pack of diamonds, and what players have bought for diamonds. A player has what the profile has
/// earned, plus the packs that were delivered, less the purchases. Only this class writes the last two, so a client can
/// repeat any request, or ask again after a restart, without getting or paying anything twice.
/// </summary>
public sealed class OrderBook(Database database, Accounts accounts, Allowances spent, ServerOptions options)
{
    private const int ReceiptLength = 32;

    /// <summary>The price in diamonds of each skin.</summary>
    private readonly Lazy<Dictionary<string, int>> _prices = new(() =>
        ContentFiles
            .ReadTable<Strengthen>(options.ContentFolder, "LocalData", "strengthen")
            .Select(row => (Id: $"{row.Id}", Price: PriceOf(row)))
            .Where(row => row.Price > 0)
            .ToDictionary(row => row.Id, row => row.Price)
    );

    private IReadOnlyList<ServerSettings.Pack> Packs => options.Settings.Packs;

    /// <summary>The packs on sale. Only the test store sells any.</summary>
    public Json ListPacks(string channel) =>
        Json.List(channel == Pay.ChannelTestStore ? Packs.Select(DescribePack) : []);

    public Json ListSkins() =>
        Json.List(
            _prices.Value.Select(skin =>
                Json.Object().With("product_id", skin.Key).With("diamond_price", skin.Value).With("purchase_limit", 1)
            )
        );

    /// <summary>An order that was not paid is used again, so that one can never pay for a forgotten one.</summary>
    public string Order(Account player, string channel, string packId, string address = "")
    {
        var pack = Packs.FirstOrDefault(pack => pack.Id == packId);
        if (pack is null || channel != Pay.ChannelTestStore)
            throw Refusal.NotFound();
        var open = database.Text(
            $"SELECT id FROM orders WHERE account = {player.Id} AND pack = {pack.Id} AND diamonds = {pack.Diamonds} AND receipt = ''"
        );
        if (open is not null)
            return open;
        if (!spent.Take(Limits.Disk, address))
            throw Refusal.NoRoomLeft();
        var id = RandomNumberGenerator.GetHexString(ReceiptLength, lowercase: true);
        database.Execute(
            $"INSERT INTO orders (id, account, pack, diamonds, time) VALUES ({id}, {player.Id}, {pack.Id}, {pack.Diamonds}, {options.Time.Seconds()})"
        );
        return id;
    }

    public Json FindOrder(Account player, string id) =>
        database
            .Query(
                $"SELECT pack, diamonds, receipt, delivered FROM orders WHERE id = {id} AND account = {player.Id}",
                row =>
                    Json.Object()
                        .With("order_id", id)
                        .With("pack_id", row.Text("pack"))
                        .With("diamonds", (int)row.Number("diamonds"))
                        .With("is_paid", row.Text("receipt").Length > 0)
                        .With("is_delivered", row.Number("delivered") > 0)
            )
            .FirstOrDefault()
        ?? throw Refusal.NotFound();

    /// <summary>
    /// The test store: it takes no money and gives a receipt, always the same one for an order. Another store would keep
    /// its own book, and <see cref="Deliver"/> would ask it.
    /// </summary>
    public string PayInTestStore(Account player, string orderId)
    {
        // An order may be older than the list of packs.
        var packId = FindOrder(player, orderId)["pack_id"].Text;
        if (!Packs.Any(pack => pack.Id == packId))
            throw Refusal.NotFound();
        var receipt = RandomNumberGenerator.GetHexString(ReceiptLength, lowercase: true);
        database.Execute(
            $"UPDATE orders SET receipt = {receipt} WHERE id = {orderId} AND account = {player.Id} AND receipt = ''"
        );
        return database.Text($"SELECT receipt FROM orders WHERE id = {orderId} AND account = {player.Id}")!;
    }

    /// <summary>Delivers the order that the store has given this receipt for. A repeated call changes nothing.</summary>
    public void Deliver(Account player, string channel, string receipt)
    {
        if (channel != Pay.ChannelTestStore || receipt.Length == 0)
            throw Refusal.NotFound();
        var found = database.Execute(
            $"UPDATE orders SET delivered = 1 WHERE receipt = {receipt} AND account = {player.Id}"
        );
        if (found == 0)
            throw Refusal.NotFound();
    }

    /// <summary>
    /// What the book says of a player: the diamonds to add to the earned ones (below zero when more were spent than bought),
    /// the skins, and the receipts of orders that are paid and wait for their delivery.
    /// </summary>
    public Json Purse(Account player) =>
        Json.Object()
            .With("diamonds", Balance(player))
            .With("products", ListTexts($"SELECT product AS text FROM purchases WHERE account = {player.Id}"))
            .With(
                "receipts",
                ListTexts(
                    $"SELECT receipt AS text FROM orders WHERE account = {player.Id} AND receipt <> '' AND delivered = 0"
                )
            );

    public Json Buy(Account player, string productId, string paymentMethod)
    {
        if (paymentMethod != Shop.PaidInDiamonds || !_prices.Value.TryGetValue(productId, out var price))
            throw Refusal.NotFound();
        if (Owns(player, productId))
            throw new Refusal(Shop.AlreadyOwned);
        if (accounts.EarnedDiamonds(player) + Balance(player) < price)
            throw new Refusal(Shop.TooFewDiamonds);
        database.Execute($"INSERT INTO purchases VALUES ({player.Id}, {productId}, {price}, {options.Time.Seconds()})");
        var reward = Json.Object().With("type", "strengthen").With("key", productId).With("value", 1);
        return Json.Object().With("rewards", Json.List([reward]));
    }

    private bool Owns(Account player, string productId) =>
        database.Number($"SELECT COUNT(*) FROM purchases WHERE account = {player.Id} AND product = {productId}") > 0
        || accounts.GetUserData(player)["strengthenMap"][productId].Int > 0;

    private int Balance(Account player)
    {
        var bought = database.Number(
            $"SELECT COALESCE(SUM(diamonds), 0) FROM orders WHERE account = {player.Id} AND delivered = 1"
        );
        var paid = database.Number($"SELECT COALESCE(SUM(price), 0) FROM purchases WHERE account = {player.Id}");
        return (int)(bought - paid);
    }

    private Json ListTexts(FormattableString sql) => Json.List(database.Query(sql, row => (Json)row.Text("text")));

    private static int PriceOf(Strengthen row) =>
        (row.Buy ?? [])
            .Select(TableRow.From)
            .Where(cost => cost.Text(0) == "user" && cost.Int(1) == Accounts.DiamondsId)
            .Sum(cost => cost.Int(2));

    private static Json DescribePack(ServerSettings.Pack pack)
    {
        var diamonds = Json.Object().With("type", "user").With("key", Accounts.DiamondsId).With("value", pack.Diamonds);
        return Json.Object()
            .With("channel", Pay.ChannelTestStore)
            .With("channel_product_id", pack.Id)
            .With("pack_id", pack.Id)
            .With("price_amount", 0)
            .With("base_rewards", Json.List([diamonds]));
    }
}

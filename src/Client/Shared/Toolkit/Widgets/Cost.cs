namespace project.core.view;

using Core.Defines;
using Game.Defines;
using Game.Managers;
using Hexmarch;
using Hexmarch.Engine.Documents;

/// <summary>
/// A price: an icon and an amount for each resource, times a count. What the player cannot afford is marked.
/// </summary>
public sealed class Cost : Element
{
    private const string Separator = "+";

    private List<Price>? _prices;
    private int _count = 1;

    public Cost() => AddClass("cost-row");

    public bool CanAfford { get; private set; } = true;

    /// <summary>Called when <see cref="CanAfford"/> changes.</summary>
    public Action<bool>? OnAffordChanged { get; set; }

    /// <param name="consumes">the [type, id, amount] entries of a definition table</param>
    public void SetConsumes(object?[]? consumes)
    {
        _prices = consumes?.Select(Price.From).ToList();
        Rebuild();
    }

    /// <summary>Shows how much the player has of each resource that this price asks for.</summary>
    public void SetBalanceFor(object?[]? consumes)
    {
        _prices = consumes?.Select(Price.From).Select(price => price with { Amount = price.Held ?? 0 }).ToList();
        Rebuild();
    }

    public void SetCount(int count)
    {
        _count = count;
        Rebuild();
    }

    /// <summary>The entries with their amounts multiplied by the count. An amount stops at the largest integer.</summary>
    public object?[]? GetTotalConsumes() =>
        _prices
            ?.Select(price => new object?[] { price.Type, price.Id, int.CreateSaturating(price.Total(_count)) })
            .ToArray<object?>();

    public bool CanAffordCount(int count) => _prices?.TrueForAll(price => price.IsAffordable(count)) ?? true;

    private void Rebuild()
    {
        Clear();
        if (_prices is null)
            return;
        foreach (var (index, price) in _prices.Index())
        {
            if (index > 0)
                this.Append(new GameLabel(Separator), "cost-sep");
            AddPrice(price, $"cost-amount-{index}");
        }
        var canAfford = CanAffordCount(_count);
        if (canAfford != CanAfford)
        {
            CanAfford = canAfford;
            OnAffordChanged?.Invoke(canAfford);
        }
    }

    private void AddPrice(Price price, string labelName)
    {
        var entry = this.Append("cost-item");
        var icon = entry.Append(new IconView(), "cost-icon");
        if (price.IconKey is { } key && !icon.Load("Data", $"cost-{key}"))
            icon.Load("Data", key);
        var amount = entry.Append(new GameLabel($"{price.Total(_count)}") { Name = labelName }, "cost-text");
        amount.Inner.SetClass("cost-text--insufficient", !price.IsAffordable(_count));
    }

    /// <param name="Type">"user" for a number of the profile, such as gold, or "item"; anything else is free</param>
    private sealed record Price(string Type, int Id, int Amount)
    {
        public string? IconKey => Type == "user" ? GameCoreManager.single.Get<RelationGroupDefine>(Id)?.Key : $"{Id}";

        /// <summary>What the player has of it; null for what is free.</summary>
        public int? Held =>
            Type switch
            {
                "user" => GameSingleManager.single.GetUserAttr(Id),
                "item" => GameSingleManager.single.GetUserItem(Id),
                _ => null,
            };

        public static Price From(object? entry)
        {
            var row = TableRow.From(entry);
            return new Price(row.Text(0), row.Int(1), row.Int(2));
        }

        public long Total(int count) => (long)Amount * count;

        public bool IsAffordable(int count) => Held is null || Held >= Total(count);
    }
}

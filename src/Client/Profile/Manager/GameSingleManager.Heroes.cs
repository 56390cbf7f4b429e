namespace Game.Managers;

using Game.Basics;
using Game.Defines;
using Hexmarch;

// The heroes that the player owns. A record holds the level, "select" (the item of each slot), "lock" (unlocked items),
// "skin".
public sealed partial class GameSingleManager
{
    private static readonly string[] HeroSlots = ["active", "passive", "attr1", "attr2", "strengthen"];

    public int GetHeroAttrId(string key) => Tables.GetRelationGroupId("hero", key);

    public Json? GetHero(int id) => heroMap[$"{id}"] is { IsObject: true } record ? record : null;

    public int GetHeroAttr(Json record, string key) => record[$"{GetHeroAttrId(key)}"].Int;

    public int GetHeroAttr(int id, string key) => GetHeroAttr(heroMap[$"{id}"], key);

    public Dictionary<string, int> GetHeroData(Json record) => AttrValues("hero", record);

    public int GetHeroItemIndex(string key) => Math.Max(0, Array.IndexOf(HeroSlots, key));

    public Json GetHeroDefaultData() =>
        Json.Object()
            .With($"{GetHeroAttrId(ProfileAttr.Level)}", 1)
            .With("select", Json.List([0, 0, 0, 0, 0]))
            .With("lock", Json.List())
            .With("skin", 0);

    /// <summary>Not saved until <see cref="SaveHero"/>.</summary>
    public void AddHero(int id, Json record) => heroMap[$"{id}"] = record;

    /// <summary>Not saved until <see cref="SaveHero"/>. A hero that is not owned stays so.</summary>
    public void SetHeroAttr(int id, string key, int value) => GetHero(id)?.With($"{GetHeroAttrId(key)}", value);

    /// <summary>Every hero of the table, owned or not, as the schema UserHeroInfo reads them.</summary>
    public object?[] Heros() => [.. Tables.GetHeroList().Select(hero => HeroRecord(hero.Id))];

    public string BuyHero(int id)
    {
        if (Tables.GetHero(id) is not { } hero)
            return Refusal.UnknownHero;
        if (GetHero(id) is not null)
            return Refusal.AlreadyBought;
        return Purchase(
            hero.Consume,
            () =>
            {
                AddHero(id, GetHeroDefaultData());
                SaveHero();
                SetUserCustom(ProfileCounter.BuyHero, 1);
            }
        );
    }

    public string UpgradeHero(int id)
    {
        if (GetHero(id) is null)
            return Refusal.NotOwned;
        var level = Math.Max(1, GetHeroAttr(id, ProfileAttr.Level));
        var prices = Tables.GetConfig()?.HeroConsume ?? [];
        if (level > prices.Length)
            return Refusal.MaxLevel;
        return Purchase(
            UpgradePrice(prices, level),
            () =>
            {
                SetHeroAttr(id, ProfileAttr.Level, level + 1);
                SaveHero();
                SetUserCustom(ProfileCounter.LevelUpHero, 1);
            }
        );
    }

    public string SelectHeroItem(int id, string key, int itemId)
    {
        if (GetHero(id) is not { } record)
            return Refusal.NotOwned;
        using var change = Change();
        PutOn(record, key, itemId);
        return Refusal.None;
    }

    /// <summary>Unlocks an item and puts it into its slot.</summary>
    public string UnLockHeroItem(int id, string key, int itemId, bool free)
    {
        if (GetHero(id) is not { } record)
            return Refusal.NotOwned;
        if (Tables.GetTrick(itemId) is not { } item)
            return Refusal.UnknownItem;
        if (!free)
            return Purchase(item.Buy, Unlock);
        HandleConsume(consumes: [], Unlock);
        return Refusal.None;

        void Unlock()
        {
            record.ListAt("lock").Add(itemId);
            PutOn(record, key, itemId);
        }
    }

    /// <summary>Every hero of the table at level 1. Needs no login.</summary>
    public OrderedDictionary<int, GameHeroInfo> GetDefaultHeroInfo() => HeroInfos(_ => GetHeroDefaultData());

    /// <summary>The heroes that the player owns.</summary>
    public OrderedDictionary<int, GameHeroInfo> GetHeroInfo() => HeroInfos(GetHero);

    /// <summary>"id|level|five items|skin"</summary>
    public string FormatHero(int id, Json record) =>
        string.Join('|', (int[])[id, GetHeroAttr(record, ProfileAttr.Level), .. SlotItems(record), record["skin"].Int]);

    /// <summary>
    /// Reads a player's "heroList" of such texts. Of two texts for one hero the later counts, and what is no hero is
    /// left out, so that one player's damaged data cannot end a match. Needs no login.
    /// </summary>
    public OrderedDictionary<int, GameHeroInfo> FormatHeroInfo(Json arr)
    {
        var result = new OrderedDictionary<int, GameHeroInfo>();
        foreach (var text in arr.Where(entry => GameHeroInfo.IsHero(entry.Text)))
        {
            var info = new GameHeroInfo(text.Text);
            info.TrickIds = Wearable(info.TrickIds);
            info.Skin = Tables.CheckStrengthen(info.Skin, "hero", Tables.GetHero(info.Id)?.Key);
            result[info.Id] = info;
        }
        return result;
    }

    /// <summary>A changed client may name any tricks, but a hero wears one of each category, and two attributes.</summary>
    private static int[] Wearable(int[] tricks) =>
        [
            .. tricks
                .Distinct()
                .Select(id => Tables.GetTrick(id))
                .OfType<Trick>()
                .Where(trick => trick.Type == "hero")
                .GroupBy(trick => trick.Category)
                .SelectMany(worn => worn.Take(worn.Key == "attribute" ? 2 : 1))
                .Select(trick => trick.Id),
        ];

    private static int[] SlotItems(Json record) =>
        [.. Enumerable.Range(0, HeroSlots.Length).Select(slot => record["select"][slot].Int)];

    private void PutOn(Json record, string key, int itemId)
    {
        var slots = record.ListAt("select");
        while (slots.Count < HeroSlots.Length)
            slots.Add(0);
        slots[GetHeroItemIndex(key)] = itemId;
        SaveHero();
    }

    private object?[] HeroRecord(int id)
    {
        var owned = GetHero(id);
        var record = owned ?? GetHeroDefaultData();
        object?[] unlocked = [.. record["lock"].Select(item => item.Int)];
        return [id, GetHeroData(record), .. SlotItems(record), unlocked, record["skin"].Int, owned is not null];
    }

    private OrderedDictionary<int, GameHeroInfo> HeroInfos(Func<int, Json?> recordOf)
    {
        var result = new OrderedDictionary<int, GameHeroInfo>();
        foreach (var hero in Tables.GetHeroList())
        {
            if (recordOf(hero.Id) is { } record)
                result[hero.Id] = new(hero.Id, record, GetHeroAttrId(ProfileAttr.Level));
        }
        return result;
    }
}

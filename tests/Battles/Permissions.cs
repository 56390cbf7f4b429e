namespace Hexmarch.Tests;

using global::Game.Basics;
using global::Game.Defines;

/// <summary>What a map's author allows, read from his settings and not from what the game has made of them.</summary>
internal sealed class Permissions(Json map)
{
    private readonly Json _data = map["data"].Copy();

    /// <summary>Stages have none of these rules.</summary>
    private readonly bool _hasRules = map["classes"].Text == "battle";

    /// <summary>What the side has or does against them; null if nothing.</summary>
    public string? Broken(GamePlayer side)
    {
        if (Forbids("goldDisabled") && side.gold > 0)
            return "gold";
        var commander = GameCoreManager.single.GetCharacter(side.account.characterId)?.DirectId ?? 0;
        if (Forbids("skillDisabled") && side.baseBuild?.AbilityProp.DirectCoolMap.ContainsKey(commander) == true)
            return "used a skill";
        var isShopOpen = _data["openItem"].Flag || Forbids("itemCardMode");
        return Refuse("item", side.account.itemList, "itemDisabled", "useList")
            ?? Refuse("badge", side.buildList.Select(build => build.toolId), "badgeDisabled", "installList")
            ?? Refuse("talent", side.account.cardList, "cardDisabled", "cardList")
            ?? (
                isShopOpen || side.account.itemList.TrueForAll(item => item == 0)
                    ? null
                    : "an item, and the shop is closed"
            );
    }

    private string? Refuse(string kind, IEnumerable<int> ids, string rule, string list)
    {
        var id = ids.FirstOrDefault(id => id != 0 && (Forbids(rule) || !IsChosen(list, id)));
        return id == 0 ? null : $"the {kind} {id}";
    }

    private bool Forbids(string rule) => _hasRules && _data["mapConfig"][rule].Flag;

    /// <summary>An empty list allows nothing, none allows all.</summary>
    private bool IsChosen(string list, int id) => !_data[list].Exists || _data[list].Text.Split(',').Contains($"{id}");
}

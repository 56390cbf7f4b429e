namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Permission checks. What the map forbids altogether binds everybody, computer players too. The commands of people are
/// checked further: they come from other machines, which may run a modified client, so every peer checks them again. Each
/// command checks building ownership itself. <para>Only a player's own client knows which talents and shop items it offered, so the
/// checks here cover what the map allows at all.</para>
/// </summary>
public sealed partial class GameCommands
{
    private static bool IsForbidden(MapConfig? rules, GameAction action) =>
        action switch
        {
            GameAction.SelectCard => rules is { CardDisabled: true },
            GameAction.UseSkill => rules is { SkillDisabled: true },
            GameAction.BuyItemToBuild => rules is { BadgeDisabled: true },
            GameAction.BuyItem or GameAction.UseCard => rules is { ItemDisabled: true },
            _ => false,
        };

    private bool IsPermitted(GamePlayer side, GameAction action, object?[] data)
    {
        var map = rules.Map!;
        var dealsCards = map.MapConfig is { ItemCardMode: true };
        return (action, data) switch
        {
            (GameAction.SelectCard, [int card, ..]) => map.CardList.Contains(card),
            (GameAction.UseSkill, [int skill, ..]) => HasSkill(side, skill),
            (GameAction.BuyItemToBuild, [int badge, ..]) => map.InstallList.Contains(badge),

            // Shop items are paid when bought. Item cards are dealt free and paid when played.
            (GameAction.BuyItem, [int item, ..]) => map.UseList.Contains(item),
            (GameAction.UseItem or GameAction.SellItem, _) => !dealsCards,
            (GameAction.DrawCard, _) => dealsCards,
            (GameAction.UseCard, [int and > 0 and var card, ..]) => dealsCards && side.account.itemList.Contains(card),

            (GameAction.ChangeBuild, [var id, string kind, ..]) when rules.FindBuild(id) is { } build =>
                IsPermittedChange(build, kind),
            (GameAction.LevelUpBuild, [var id, ..]) when AttrOf(id) is { } attr => !attr.FixedLevel
                && !attr.NotUpgradable,
            (GameAction.PowerBuild, [var id, ..]) when AttrOf(id) is { } attr => !attr.NotUpgradable,
            _ => true,
        };

        ShowAttr? AttrOf(object? id) => rules.FindBuild(id)?.AbilityProp.Attr;
    }

    /// <summary>True for the skill of the side's commander and for skills that the map gives to everybody.</summary>
    private bool HasSkill(GamePlayer side, int skill) =>
        rules.Tables.GetCharacter(side.account.characterId)?.DirectId == skill
        || rules.Tables.GetDirect(skill) is { } direct && rules.Map!.CommandMap.Contains(direct.Key);

    /// <summary>
    /// A building may become what its row names as next. Villages may also become a level 1 tower, and towers a level 1
    /// village.
    /// </summary>
    private bool IsPermittedChange(GameBuild build, string kind)
    {
        var attr = build.AbilityProp.Attr;
        if (attr.FixedLevel)
            return false;
        if (rules.Tables.GetBuild(build)?.Next.Contains(kind) == true)
            return !attr.NotUpgradable;
        return !attr.NotControl && rules.Tables.ConversionOf(build.ParentKey)?.Key == kind;
    }
}

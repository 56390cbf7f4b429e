namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Permission checks for the commands of human players. A command comes from another machine, which may run a modified
/// client, so every peer checks it again. Each command checks building ownership itself. Computer players are not
/// checked. <para>Only a player's own client knows which talents and shop items it offered, so the checks here cover what
/// the map allows at all.</para>
/// </summary>
public sealed partial class GameCommands
{
    private bool IsPermitted(GamePlayer side, GameAction action, object?[] data)
    {
        if (!side.live)
            return false;
        var map = rules.Map!;
        var options = map.MapConfig ?? new();
        return (action, data) switch
        {
            (GameAction.SelectCard, [int card, ..]) => !options.CardDisabled && map.CardList.Contains(card),
            (GameAction.UseSkill, [int skill, ..]) => !options.SkillDisabled && HasSkill(side, skill),
            (GameAction.BuyItemToBuild, [int badge, ..]) => !options.BadgeDisabled && map.InstallList.Contains(badge),

            // Shop items are paid when bought. Item cards are dealt free and paid when played.
            (GameAction.BuyItem, [int item, ..]) => !options.ItemDisabled && map.UseList.Contains(item),
            (GameAction.UseItem or GameAction.SellItem, _) => !options.ItemCardMode,
            (GameAction.DrawCard, _) => options.ItemCardMode,
            (GameAction.UseCard, [int and > 0 and var card, ..]) => options.ItemCardMode
                && !options.ItemDisabled
                && side.account.itemList.Contains(card),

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

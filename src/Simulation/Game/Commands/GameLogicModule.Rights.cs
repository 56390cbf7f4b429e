namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Permission checks for the commands of human players. A command comes from another machine, which may run a modified
/// client, so every peer checks it again. Each command checks building ownership itself. Computer players are not
/// checked. <para>Only a player's own client knows which cards and items it offered, so the checks here cover what the
/// map allows at all.</para>
/// </summary>
public partial class GameLogicModule
{
    private bool IsPermitted(GamePlayer side, GameAction action, object?[] data)
    {
        if (!side.live)
            return false;
        var rules = map!.MapConfig ?? new();
        return (action, data) switch
        {
            (GameAction.SelectCard, [int card, ..]) => !rules.CardDisabled && map.CardList.Contains(card),
            (GameAction.UseSkill, [int skill, ..]) => !rules.SkillDisabled && HasSkill(side, skill),
            (GameAction.BuyItemToBuild, [int badge, ..]) => !rules.BadgeDisabled && map.InstallList.Contains(badge),

            // Shop items are paid when bought. Item cards are dealt free and paid when played.
            (GameAction.BuyItem, [int item, ..]) => !rules.ItemDisabled && map.UseList.Contains(item),
            (GameAction.UseItem or GameAction.SellItem, _) => !rules.ItemCardMode,
            (GameAction.DrawCard, _) => rules.ItemCardMode,
            (GameAction.UseCard, [int and > 0 and var item, ..]) => !rules.ItemDisabled && map.UseList.Contains(item),

            (GameAction.ChangeBuild, [var id, string kind, ..]) when FindBuild(id) is { } build => IsPermittedChange(
                build,
                kind
            ),
            (GameAction.LevelUpBuild, [var id, ..]) when AttrOf(id) is { } attr => !attr.FixedLevel
                && !attr.NotUpgradable,
            (GameAction.PowerBuild, [var id, ..]) when AttrOf(id) is { } attr => !attr.NotUpgradable,
            _ => true,
        };

        ShowAttr? AttrOf(object? id) => FindBuild(id)?.AbilityProp.Attr;
    }

    /// <summary>True for the skill of the side's commander and for skills that the map gives to everybody.</summary>
    private bool HasSkill(GamePlayer side, int skill) =>
        _gameDefineModule.GetCharacter(side.account.characterId)?.DirectId == skill
        || _gameDefineModule.GetDirect(skill) is { } direct && map!.CommandMap.Contains(direct.Key);

    /// <summary>
    /// A building may become what its row names as next. Villages may also become a level 1 tower, and towers a level 1
    /// village.
    /// </summary>
    private bool IsPermittedChange(GameBuild build, string kind)
    {
        var attr = build.AbilityProp.Attr;
        if (attr.FixedLevel)
            return false;
        if (_gameDefineModule.GetBuild(build)?.Next.Contains(kind) == true)
            return !attr.NotUpgradable;
        return !attr.NotControl && _gameDefineModule.ConversionOf(build.ParentKey)?.Key == kind;
    }
}

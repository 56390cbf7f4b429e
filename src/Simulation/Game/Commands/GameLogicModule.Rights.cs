namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Validates the commands of human players. Their own client offers nothing illegal, but a command comes from another
/// machine, which may run a modified client, so every peer checks it again. Whose building is meant, each command
/// checks itself. Computer players run inside the rules and are not checked. <para>Which cards and goods a player was
/// offered only his own program knows. Here counts what the map allows at all.</para>
/// </summary>
public partial class GameLogicModule
{
    private bool MayAsk(GamePlayer side, GameAction action, object?[] data)
    {
        var rules = map!.MapConfig ?? new();
        return side.live
            && (action, data) switch
            {
                (GameAction.SelectCard, [int card, ..]) => !rules.CardDisabled && map.CardList.Contains(card),
                (GameAction.UseSkill, [int skill, ..]) => !rules.SkillDisabled && HasSkill(side, skill),
                (GameAction.BuyItemToBuild, [int badge, ..]) => !rules.BadgeDisabled && map.InstallList.Contains(badge),

                // Items are goods, paid when they are bought, or cards, dealt for nothing and paid when they are
                // played.
                (GameAction.BuyItem, [int item, ..]) => !rules.ItemDisabled && map.UseList.Contains(item),
                (GameAction.UseItem or GameAction.SellItem, _) => !rules.ItemCardMode,
                (GameAction.DrawCard, _) => rules.ItemCardMode,
                (GameAction.UseCard, [int and > 0 and var item, ..]) => !rules.ItemDisabled
                    && map.UseList.Contains(item),

                (GameAction.ChangeBuild, [var id, string kind, ..]) when FindBuild(id) is { } build => MayBecome(
                    build,
                    kind
                ),
                (GameAction.LevelUpBuild, [var id, ..]) when FindBuild(id) is { } build => build.AbilityProp.Attr
                    is { FixedLevel: false, NotUpgradable: false },
                (GameAction.PowerBuild, [var id, ..]) when FindBuild(id) is { } build => !build
                    .AbilityProp
                    .Attr
                    .NotUpgradable,
                _ => true,
            };
    }

    /// <summary>His commander's, or one that the map lets everybody use.</summary>
    private bool HasSkill(GamePlayer side, int skill) =>
        _gameDefineModule.GetCharacter(side.account.characterId)?.DirectId == skill
        || _gameDefineModule.GetDirect(skill) is { } direct && map!.CommandMap.Contains(direct.Key);

    /// <summary>
    /// The next level of its family. Barracks may also turn into towers and back, and begin anew as such.
    /// </summary>
    private bool MayBecome(GameBuild build, string kind)
    {
        var attr = build.AbilityProp.Attr;
        if (attr.FixedLevel || _gameDefineModule.Get<BuildDefine>(kind) is not { } row)
            return false;
        return row.ParentKey == build.ParentKey
            ? !attr.NotUpgradable && row.ParentLevel == build.ParentLevel + 1
            : !attr.NotControl
                && (build.ParentKey, kind) is (BuildFamily.Train, "guard") or (BuildFamily.Tower, "house");
    }
}

/*
 * Registers what gives abilities to an account, building, unit or area with its AbilityOwner.
 * FillOwner picks the Fill overload by type, and each overload reads the object's current state
 * and adds the sources that apply. Sources described by ids and levels go in as AbilityItem lists,
 * in the form GetSourceEffect reads. Effects that are already complete go in through
 * ChangeSourceEffect under the object's own key.
 */
namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Lists the ability sources of each object. Effects merge in the order of the sources, which decides the order of
/// directs and buffs.
/// </summary>
public partial class GameLogicModule
{
    /// <summary>
    /// GetSourceEffect switches on these numbers. They do not set the order of the sources: a
    /// building, for example, gets its character (7) before its level (1).
    /// </summary>
    public const int LevelAbilitySource = 1,
        ScienceAbilitySource = 2,
        PowerAbilitySource = 3,
        InitAccountAbilitySource = 4,
        CardAbilitySource = 5,
        TrickAbilitySource = 6,
        CharacterAbilitySource = 7,
        TransmitAbilitySource = 8,
        TemplateAbilitySource = 9,
        StrengthenAbilitySource = 10,
        ToolAbilitySource = 11,
        GlobalAbilitySource = 12,
        CustomAbilitySource = 99;

    /// <summary>
    /// Each call creates a new effect, so two results never start from the same base object.
    /// </summary>
    public AbilityEffect BaseEffect() => new StrategyEffect(_defineModule);

    public void ProcessEffect(CoreData instance, AbilityEffect effect) { }

    /// <summary>
    /// Looks the object up in the current world, so troops inherit nothing from a destroyed building.
    /// </summary>
    public AbilityOwner? GetAbilityInstance(DefineData data) =>
        data switch
        {
            GameAccount account => GetPlayer(account.GetAccountId())?.account.AbilityProp.AbilityOwner,
            GameBuild build => FindBuild(build.GetPosition())?.AbilityProp.AbilityOwner,
            GameUnit unit => FindUnit(unit.IdProp.Id)?.AbilityProp.AbilityOwner,
            GameArea area => FindArea(area.IdProp.Id)?.AbilityProp.AbilityOwner,
            _ => null,
        };

    /// <summary>
    /// An area has only its template as a source. An area without one, or an object of another
    /// type, leaves the owner as it is.
    /// </summary>
    public void FillOwner(CoreData instance, AbilityOwner owner)
    {
        switch (instance)
        {
            case GameAccount account:
                Fill(account, owner);
                break;
            case GameBuild build:
                Fill(build, owner);
                break;
            case GameUnit unit:
                Fill(unit, owner);
                break;
            case GameArea { Template: { } template }:
                owner.ChangeSource(TemplateAbilitySource, [new(0, template.Id)]);
                break;
        }
    }

    private void Fill(GameAccount account, AbilityOwner owner)
    {
        owner.ChangeSource(LevelAbilitySource, [new(0, account.AbilityProp.Level)]);
        owner.ChangeSourceMap(CardAbilitySource, account.cardMap);
        if (account.characterId > 0)
        {
            // The item's value is baseLevel, which selects the small, middle or big effect in
            // GetSourceEffect. Tricks below depend on characterLevel instead: at characterLevel 5,
            // those with Level 5 or lower are unlocked.
            owner.ChangeSource(CharacterAbilitySource, [new(account.characterId, account.baseLevel)]);
            var tricks = _gameDefineModule.GetCharacter(account.characterId)?.Tricks ?? [];
            var unlocked = tricks.Where(trick => trick.Level <= account.characterLevel);
            owner.ChangeSource(TrickAbilitySource, [.. unlocked.Select(trick => new AbilityItem(trick.Id, 0))]);
        }
        // This draws a random number every time: the view must never call it, or its peer would desync.
        if (map?.MapConfig is { StartBuffEnabled: true, StartBuffPool: { Length: > 0 } pool })
            owner.ChangeSource(GlobalAbilitySource, [new(pool[Core.RunRandom.Next(0, pool.Length)], 0)]);
    }

    private void Fill(GameBuild build, AbilityOwner owner)
    {
        // The character's effect follows ParentLevel, while the level source below uses the
        // building's own level.
        if (build.characterId > 0)
            owner.ChangeSource(CharacterAbilitySource, [new(build.characterId, build.ParentLevel)]);
        owner.ChangeSource(LevelAbilitySource, [new(0, build.AbilityProp.Level)]);
        if (build.Template is { } template)
            owner.ChangeSource(TemplateAbilitySource, [new(0, template.Id)]);
        FillStrengthen(build, build.strengthenId, owner);
        // The requirement is tested only while the owner is being filled. If the building changes
        // so that the result would differ, the owner must be filled again.
        if (build.toolId > 0 && _gameDefineModule.GetTool(build.toolId) is { } tool && tool.Require.Valid(build))
            owner.ChangeSource(ToolAbilitySource, [new(build.toolId, 0)]);
        if (build.Effect is { } own)
            owner.ChangeSourceEffect(CustomAbilitySource, DefineType.BuildByte, new() { [build.GetKey()] = own });
    }

    private void Fill(GameUnit unit, AbilityOwner owner)
    {
        if (unit.trickIds.Length > 0)
            owner.ChangeSource(TrickAbilitySource, Array.ConvertAll(unit.trickIds, trick => new AbilityItem(trick, 0)));
        FillStrengthen(unit, unit.strengthenId, owner);
        // The bonus is a ready effect with BreakAttack set, filed under the unit's own key. At
        // zero or below, no source is added.
        if (SiegeBonus > 0)
        {
            var siege = new StrategyEffect(_defineModule);
            siege.Attrs[GAME_OBJECT_ATTR.BreakAttack] = SiegeBonus;
            owner.ChangeSourceEffect(GlobalAbilitySource, unit.GetDataType(), new() { [unit.GetKey()] = siege });
        }
        // Units get their level after tricks, strengthening and siege bonus, whereas buildings get
        // it before strengthening and tool. Moving the call changes the order of merging.
        owner.ChangeSource(LevelAbilitySource, [new(0, unit.AbilityProp.Level)]);
        if (unit.Template is { } template)
            owner.ChangeSource(TemplateAbilitySource, [new(0, template.Id)]);
    }

    /// <summary>
    /// Shared by buildings and units. An id below 1, an unknown id or an unmet requirement adds no
    /// source.
    /// </summary>
    private void FillStrengthen(FightingObject obj, int strengthenId, AbilityOwner owner)
    {
        if (
            strengthenId > 0
            && _gameDefineModule.GetStrengthen(strengthenId) is { } strengthen
            && strengthen.Require.Valid(obj)
        )
        {
            owner.ChangeSourceEffect(
                StrengthenAbilitySource,
                obj.GetDataType(),
                new() { [obj.GetKey()] = strengthen.Effect }
            );
        }
    }
}

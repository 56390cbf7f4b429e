/*
 * Works out what one ability source gives an object, as effects grouped by data type and then by
 * target key. GetSourceEffect picks a branch by source number and takes the effect from the
 * definition tables, directly or through LevelEffect, TemplateEffect and EffectOf. Table effects
 * that name their targets by number go through Merge, which turns the numbers into keys and folds
 * the effects into the result. The result is new for each call, and a missing definition adds
 * nothing to it.
 */
namespace Game;

using Core.Defines;
using Game.Defines;

/// <summary>The effect that each ability source gives.</summary>
public partial class GameLogicModule
{
    /// <summary>Building rows made for this match's map, by key. They override the tables' rows.</summary>
    public Dictionary<string, BuildDefine> CustomBuilds { get; } = [];

    /// <summary>
    /// Level, transmit, template, tool and character sources read only items[0], so their items
    /// must not be empty. A source without a branch, such as StrengthenAbilitySource or
    /// CustomAbilitySource, gives an empty result; the Fill methods pass those effects to the owner
    /// ready-made.
    /// </summary>
    public TargetEffects<string> GetSourceEffect(int dataType, string key, int source, AbilityItem[] items)
    {
        var effects = new TargetEffects<string>();
        switch (source)
        {
            case LevelAbilitySource:
                if (LevelEffect(dataType, key, items[0].Value) is { } level)
                    effects.Of(dataType)[key] = level;
                break;
            case TransmitAbilitySource:
                if (_gameDefineModule.GetDirect(items[0].Key)?.TransmitEffect is { } transmitted)
                    effects.Of(dataType)[key] = transmitted;
                break;
            case TemplateAbilitySource:
                if (TemplateEffect(dataType, items[0].Value) is { } template)
                    effects.Of(dataType)[key] = template;
                break;
            case ToolAbilitySource:
                Merge(effects, _gameDefineModule.GetTool(items[0].Key)?.TargetEffect);
                break;
            // The base effect goes under the object's own key first, so the entry exists even if
            // no item adds anything. That is the case for science, power and init account items,
            // for which EffectOf returns null.
            case ScienceAbilitySource
            or PowerAbilitySource
            or InitAccountAbilitySource
            or CardAbilitySource
            or TrickAbilitySource
            or GlobalAbilitySource:
                effects.Of(dataType)[key] = BaseEffect();
                foreach (var item in items)
                    Merge(effects, EffectOf(source, item));
                break;
            case CharacterAbilitySource:
                if (_gameDefineModule.GetCharacter(items[0].Key) is not { } character)
                    break;
                effects.Of(dataType)[key] = character.Effect.MergeTo(BaseEffect());
                // Only 2 and 3 select a stronger row. Values such as 0, 1 or 4 all give
                // SmallEffect.
                var byLevel = items[0].Value switch
                {
                    2 => character.MiddleEffect,
                    3 => character.BigEffect,
                    _ => character.SmallEffect,
                };
                Merge(effects, byLevel);
                break;
        }
        return effects;
    }

    /// <summary>
    /// Only card items use their value, as the level. A global item is looked up as a card too, but
    /// gives the card's own effect whatever its value.
    /// </summary>
    private TargetEffects<int>? EffectOf(int source, AbilityItem item) =>
        source switch
        {
            CardAbilitySource => CardEffect(_gameDefineModule.GetCard(item.Key), item.Value),
            TrickAbilitySource => _gameDefineModule.GetTrick(item.Key)?.TargetEffect,
            GlobalAbilitySource => _gameDefineModule.GetCard(item.Key)?.TargetEffect,
            _ => null,
        };

    /// <summary>
    /// A card taken as often as it has levels keeps its last level. Beyond that, the card's own effect applies.
    /// </summary>
    private static TargetEffects<int>? CardEffect(Card? card, int level) =>
        card is null || level > card.Levels.Length || card.Levels.Length == 0
            ? card?.TargetEffect
            : card.Levels[Math.Clamp(level, 0, card.Levels.Length - 1)].TargetEffect;

    /// <summary>An out-of-range level falls back to level 0.</summary>
    private AbilityEffect? LevelEffect(int dataType, string key, int level)
    {
        if (key.Length == 0)
            return null;
        if (dataType == DefineType.UnitByte)
            return _gameDefineModule.GetUnit(key) is { } unit ? At(unit.Levels, level).Effect : null;
        if (dataType != DefineType.BuildByte)
            return null;
        // The fallback in At also covers the first level past the end: with three levels, 2 gives
        // the last row and 3 gives row 0. A row needs at least one level, or the index throws.
        var build = CustomBuilds.GetValueOrDefault(key) ?? _gameDefineModule.GetBuild(key);
        return build is null ? null : At(build.Levels, level).Effect;

        static T At<T>(T[] levels, int level) => levels[level >= 0 && level < levels.Length ? level : 0];
    }

    private AbilityEffect? TemplateEffect(int dataType, int id) =>
        dataType switch
        {
            DefineType.BuildByte => _gameDefineModule.GetBuildTemplate(id)?.Effect,
            DefineType.UnitByte => _gameDefineModule.GetUnitTemplate(id)?.Effect,
            DefineType.AreaByte => _gameDefineModule.GetAreaTemplate(id)?.Effect,
            _ => null,
        };

    /// <summary>
    /// Merges effects, converting target ids to keys. An id below 1 means all objects of the data type.
    /// </summary>
    private void Merge(TargetEffects<string> into, TargetEffects<int>? effects)
    {
        if (effects is null)
            return;
        foreach (var (dataType, group) in effects)
        {
            var keys = _gameDefineModule.TargetKeyMap?.GetValueOrDefault((byte)dataType);
            foreach (var (id, effect) in group)
            {
                // Ids below 1 need no key map. A positive id that the map lacks gives null, and
                // its effect is skipped.
                var key = id < 1 ? "" : keys?.GetValueOrDefault(id);
                if (effect is null || key is null)
                    continue;
                // The effect already stored under the key, or null for the first one, is handed to
                // MergeTo and replaced by the result, so the order of Merge calls is the order of
                // merging.
                var merged = into.Of(dataType);
                merged[key] = effect.MergeTo(merged.GetValueOrDefault(key));
            }
        }
    }
}

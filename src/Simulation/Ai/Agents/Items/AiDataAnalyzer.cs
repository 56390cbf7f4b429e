namespace Game.AiScript;

using Core.Defines;
using Game.Defines;
using Kiv;

/// <summary>
/// Classifies items by category and cards by effect for code agents, and scores them by class.
/// </summary>
public sealed class AiDataAnalyzer
{
    public enum EffectType
    {
        Recover,
        Attack,
        Defense,
        Speed,
        Control,
        Damage,
        Debuff,
        Buff,
        Utility,
        Unknown,
    }

    private static readonly Dictionary<string, EffectType> ConsumableCategoryMap = new()
    {
        ["movingCity"] = EffectType.Utility,
        ["instigateDefection"] = EffectType.Attack,
        ["reduceLevel"] = EffectType.Debuff,
        ["publicOpinion"] = EffectType.Debuff,
        ["resonance"] = EffectType.Buff,
        ["boostMorale"] = EffectType.Buff,
        ["spreadRumours"] = EffectType.Debuff,
        ["obstacleStone"] = EffectType.Utility,
        ["quagmire"] = EffectType.Control,
        ["windforce"] = EffectType.Speed,
        ["starsFall"] = EffectType.Damage,
        ["whirlwind"] = EffectType.Damage,
        ["blackHole"] = EffectType.Damage,
        ["hornets"] = EffectType.Damage,
    };

    private static readonly Dictionary<string, EffectType> BadgeCategoryMap = new()
    {
        ["buildDefense"] = EffectType.Defense,
        ["buildAttack"] = EffectType.Attack,
        ["buildHealth"] = EffectType.Recover,
        ["cityGate"] = EffectType.Defense,
        ["attackCity"] = EffectType.Attack,
        ["infect"] = EffectType.Debuff,
        ["destroy"] = EffectType.Attack,
        ["frozenTower"] = EffectType.Control,
        ["artilleryTower"] = EffectType.Damage,
    };

    private static readonly (string Attribute, EffectType Type)[] AttributeTypes =
    [
        (GAME_OBJECT_ATTR.HEALTH, EffectType.Recover),
        (GAME_OBJECT_ATTR.RecoveryValue, EffectType.Recover),
        (GAME_OBJECT_ATTR.RecoverySpeedChange, EffectType.Recover),
        (GAME_OBJECT_ATTR.Attack, EffectType.Attack),
        (GAME_OBJECT_ATTR.AttackSpeedChange, EffectType.Attack),
        (GAME_OBJECT_ATTR.AttackRange, EffectType.Attack),
        (GAME_OBJECT_ATTR.BreakAttack, EffectType.Attack),
        (GAME_OBJECT_ATTR.Defense, EffectType.Defense),
        (GAME_OBJECT_ATTR.SpeedChange, EffectType.Speed),
        (GAME_OBJECT_ATTR.CoinValue, EffectType.Buff),
        (GAME_OBJECT_ATTR.View, EffectType.Utility),
    ];

    private readonly Lock _lock = new();
    private readonly Dictionary<int, EffectType> _cardEffects = [];
    private readonly Dictionary<int, EffectType> _toolEffects = [];
    private volatile bool _analyzed;

    public static AiDataAnalyzer Instance { get; } = new();

    /// <summary>Classifies all visible cards and tools, once per process.</summary>
    public void Analyze(IDefineModule tables)
    {
        lock (_lock)
        {
            if (_analyzed)
                return;
            foreach (var card in tables.GetAll<Card>())
            {
                if (card.Show)
                    _cardEffects[card.Id] = ClassifyCard(card);
            }

            foreach (var tool in tables.GetAll<Tool>())
            {
                if (tool.Show)
                    _toolEffects[tool.Id] = ClassifyTool(tool);
            }

            LogTools.Process(
                "[AiDataAnalyzer] Analyzed: cards={0}, tools={1}",
                [_cardEffects.Count, _toolEffects.Count]
            );
            _analyzed = true;
        }
    }

    public void Reset()
    {
        lock (_lock)
        {
            _cardEffects.Clear();
            _toolEffects.Clear();
            _analyzed = false;
        }
    }

    public EffectType GetCardEffect(int cardId) => _cardEffects.GetValueOrDefault(cardId, EffectType.Unknown);

    public EffectType GetToolEffect(int toolId) => _toolEffects.GetValueOrDefault(toolId, EffectType.Unknown);

    public int ScoreCard(int cardId, AiBehavior strategy) =>
        (GetCardEffect(cardId), strategy) switch
        {
            (EffectType.Recover, AiBehavior.Expansion or AiBehavior.Support) => 30,
            (EffectType.Recover, _) => 20,
            (EffectType.Buff, AiBehavior.Support) => 15,
            (EffectType.Buff, _) => 5,
            (EffectType.Speed, AiBehavior.Expansion or AiBehavior.Attack) => 10,
            (EffectType.Attack or EffectType.Damage, AiBehavior.Attack) => 10,
            (EffectType.Defense or EffectType.Control, AiBehavior.Defense) => 10,
            _ => 0,
        };

    public int ScoreBadge(int toolId, bool isFront) =>
        GetToolEffect(toolId) switch
        {
            EffectType.Recover => isFront ? 10 : 15,
            EffectType.Attack => 12,
            EffectType.Defense => isFront ? 15 : 8,
            EffectType.Control => isFront ? 13 : 0,
            EffectType.Damage => isFront ? 11 : 0,
            _ => 0,
        };

    public int ScoreConsumable(int toolId, AiBehavior strategy) =>
        (strategy, GetToolEffect(toolId)) switch
        {
            (AiBehavior.Expansion, EffectType.Buff) => 12,
            (AiBehavior.Expansion, EffectType.Speed) => 10,
            (AiBehavior.Attack, EffectType.Attack) => 15,
            (AiBehavior.Attack, EffectType.Debuff) => 12,
            (AiBehavior.Attack, EffectType.Speed or EffectType.Damage) => 10,
            (AiBehavior.Defense, EffectType.Control) => 15,
            (AiBehavior.Defense, EffectType.Utility) => 12,
            (AiBehavior.Defense, EffectType.Debuff) => 10,
            (AiBehavior.Defense, EffectType.Buff) => 8,
            (AiBehavior.Support, EffectType.Buff) => 12,
            (AiBehavior.Support, EffectType.Control) => 8,
            _ => 0,
        };

    public static EffectType ClassifyCard(Card card) => ClassifyTargetEffect(card.TargetEffect);

    public static EffectType ClassifyTool(Tool tool)
    {
        if (tool.Type == "use" && ConsumableCategoryMap.TryGetValue(tool.Category, out var use))
            return use;
        if (tool.Type == "install" && BadgeCategoryMap.TryGetValue(tool.Category, out var badge))
            return badge;
        return ClassifyTargetEffect(tool.TargetEffect);
    }

    /// <summary>What helps in several ways is a buff. Abilities decide only if no attribute does.</summary>
    public static EffectType ClassifyTargetEffect(TargetEffects<int> targetEffect)
    {
        var effects = targetEffect.Values.SelectMany(rows => rows.Values).OfType<StrategyEffect>().ToArray();
        var types = AttributeTypes
            .Where(row => effects.Any(effect => effect.Attrs[row.Attribute] != 0))
            .Select(row => row.Type)
            .Distinct()
            .ToArray();
        return types switch
        {
            [var only] => only,
            [_, ..] => EffectType.Buff,
            _ when effects.Any(effect => effect.DirectIds.Count > 0) => EffectType.Attack,
            _ when effects.Any(effect => effect.BuffIds.Count > 0) => EffectType.Buff,
            _ => EffectType.Unknown,
        };
    }
}

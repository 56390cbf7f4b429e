namespace Game.AiScript;

using Core.Defines;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// Classifies cards and items for code agents, by category, else by effect, else by keywords in their texts, and scores
/// them by class.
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

    /// <summary>The first keyword in this list that a text contains decides.</summary>
    private static readonly (string Keyword, EffectType Type)[] EffectKeywords =
    [
        ("恢复", EffectType.Recover),
        ("回复", EffectType.Recover),
        ("产兵", EffectType.Recover),
        ("生产", EffectType.Recover),
        ("补给", EffectType.Recover),
        ("兵力上限", EffectType.Recover),
        ("攻击", EffectType.Attack),
        ("射击", EffectType.Attack),
        ("射程", EffectType.Attack),
        ("攻城", EffectType.Attack),
        ("防御", EffectType.Defense),
        ("城防", EffectType.Defense),
        ("护盾", EffectType.Defense),
        ("速度", EffectType.Speed),
        ("加速", EffectType.Speed),
        ("减速", EffectType.Control),
        ("冰冻", EffectType.Control),
        ("伤害", EffectType.Damage),
        ("降级", EffectType.Debuff),
        ("减少", EffectType.Debuff),
        ("增强", EffectType.Buff),
        ("鼓舞", EffectType.Buff),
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

    public static EffectType ClassifyCard(Card card) =>
        ClassifyTargetEffect(card.TargetEffect) is not EffectType.Unknown and var type
            ? type
            : ClassifyTexts(card.Name, card.Desc);

    public static EffectType ClassifyTool(Tool tool)
    {
        if (tool.Type == "use" && ConsumableCategoryMap.TryGetValue(tool.Category, out var use))
            return use;
        if (tool.Type == "install" && BadgeCategoryMap.TryGetValue(tool.Category, out var badge))
            return badge;
        if (ClassifyTargetEffect(tool.TargetEffect) is not EffectType.Unknown and var type)
            return type;
        return ClassifyTexts(tool.Name, tool.Desc);
    }

    public static EffectType ClassifyTargetEffect(TargetEffects<int> targetEffect)
    {
        foreach (var effect in targetEffect.Values.SelectMany(rows => rows.Values))
        {
            if (effect?.GetIds("direct") is { Length: > 0 })
                return EffectType.Attack;
            if (effect?.GetIds("buff") is { Length: > 0 })
                return EffectType.Buff;
        }
        return EffectType.Unknown;
    }

    public static EffectType ClassifyText(string text)
    {
        foreach (var (keyword, type) in EffectKeywords)
        {
            if (text.Contains(keyword, StringComparison.OrdinalIgnoreCase))
                return type;
        }

        return EffectType.Unknown;
    }

    private static EffectType ClassifyTexts(string name, string desc) =>
        ClassifyText($"{Texts.Find(name)} {Texts.Find(desc)}");
}

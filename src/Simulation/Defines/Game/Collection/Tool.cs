namespace Game.Defines;

using global::Core.Defines;

/// <summary>An item used in a match: a consumable ("use") or a badge ("install").</summary>
public sealed class Tool : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(3)]
    public string Icon { get; set; } = "";

    [Column(4)]
    public string Category { get; set; } = "";

    [Column(5)]
    public string Type { get; set; } = "";

    [Column(6)]
    public int Level { get; set; }

    [Column(7)]
    public int Buy { get; set; }

    [Column(8)]
    public int Sell { get; set; }

    [Column(9)]
    public int DirectId { get; set; }

    /// <summary>The conditions that the building must meet for the tool to apply.</summary>
    [Column(10)]
    public StrategyRequire Require { get; set; } = new();

    [Column(11)]
    public object? EffectText { get; set; }

    [Column(12)]
    public TargetEffects<int> TargetEffect { get; set; } = [];

    /// <summary>Whether it does anything in this kind of building, or for the troops that leave it.</summary>
    public bool Helps(BuildDefine building) =>
        TargetEffect.ContainsKey(DefineType.UnitByte)
        || TargetEffect.TryGetValue(DefineType.BuildByte, out var rows)
            && (rows.ContainsKey(0) || rows.ContainsKey(building.Id));

    [Column(13)]
    public int LevelUp { get; set; }

    [Column(14)]
    public bool Show { get; set; }
}

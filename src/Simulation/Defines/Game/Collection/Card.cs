namespace Game.Defines;

using global::Core.Defines;

/// <summary>An upgrade that is bought during the match; each level has an effect of its own.</summary>
public sealed class Card : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(3)]
    public string Icon { get; set; } = "";

    [Column(4)]
    public int Quality { get; set; }

    [Column(5)]
    public string Type { get; set; } = "";

    [Column(6)]
    public object? Require { get; set; }

    [Column(7)]
    public object? EffectText { get; set; }

    [Column(8)]
    public TargetEffects<int> TargetEffect { get; set; } = [];

    [Column(9)]
    public CardLevel[] Levels { get; set; } = [];

    [Column(10)]
    public bool Show { get; set; }
}

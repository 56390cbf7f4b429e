/*
 * Describes a character at one level as a table row, whose cells land in the properties by column
 * number. The numbering skips 3, the column that KeyColumn names.
 */
namespace Game.Defines;

using global::Core.Defines;

/// <summary>A side's commander: a skill, tricks, and effects that grow with the capital's level.</summary>
[KeyColumn(3)]
public sealed class Character : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(4)]
    public string Icon { get; set; } = "";

    [Column(5)]
    public int Level { get; set; }

    [Column(6)]
    public int DirectId { get; set; }

    [Column(7)]
    public StrategyEffect Effect { get; set; } = new(null);

    /// <summary>
    /// An entry is a pair of trick id and level: [7, 2] reads as trick 7 at level 2.
    /// </summary>
    [Column(8)]
    public CharacterTrick[] Tricks { get; set; } = [];

    [Column(9)]
    public int UnitId { get; set; }

    [Column(10)]
    public object?[]? Consume { get; set; }

    [Column(11)]
    public string DirectDesc { get; set; } = "";

    [Column(12)]
    public TargetEffects<int> SmallEffect { get; set; } = [];

    [Column(13)]
    public TargetEffects<int> MiddleEffect { get; set; } = [];

    [Column(14)]
    public TargetEffects<int> BigEffect { get; set; } = [];

    /// <summary>
    /// The one column here marked optional, so a row may end before it.
    /// </summary>
    [Column(15, Optional = true)]
    public bool Show { get; set; }
}

/*
 * Holds one table row for a trick, with its bonuses in TargetEffect; column 3 is left to
 * KeyColumn.
 */
namespace Game.Defines;

using global::Core.Defines;

/// <summary>A passive bonus of a character.</summary>
[KeyColumn(3)]
public sealed class Trick : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(4)]
    public string Icon { get; set; } = "";

    [Column(5)]
    public string Type { get; set; } = "";

    [Column(6)]
    public string Category { get; set; } = "";

    [Column(7)]
    public int Quality { get; set; }

    /// <summary>
    /// Starts as an empty collection, whereas Buy starts as null and needs a check before use.
    /// </summary>
    [Column(8)]
    public TargetEffects<int> TargetEffect { get; set; } = [];

    [Column(9)]
    public object?[]? Buy { get; set; }
}

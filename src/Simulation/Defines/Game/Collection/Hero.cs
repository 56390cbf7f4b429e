/*
 * Holds one table row for a hero at one level, tied to its unit by UnitId; column 3 is left to
 * KeyColumn.
 */
namespace Game.Defines;

using global::Core.Defines;

/// <summary>A single strong unit that the player moves separately.</summary>
[KeyColumn(3)]
public sealed class Hero : DefineBase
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
    public int UnitId { get; set; }

    [Column(7)]
    public object?[]? Consume { get; set; }
}

/*
 * Maps one unit template row, whose key is column 1.
 */
namespace Game.Defines;

using global::Core.Defines;

[KeyColumn(1)]
public sealed class DefineUnitTemplate : DefineBase
{
    [Column(2)]
    public string Name { get; set; } = "";

    [Column(3)]
    public int Level { get; set; }

    [Column(4)]
    public int UnitId { get; set; }

    /// <summary>
    /// Built from null rather than left null, so a new row already has an effect object.
    /// </summary>
    [Column(5)]
    public StrategyEffect Effect { get; set; } = new(null);

    [Column(6)]
    public int Health { get; set; }

    [Column(7)]
    public StrategyCustom Data { get; set; } = new();
}

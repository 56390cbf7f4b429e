/*
 * One level of a card, read from a nested row whose cells are matched to properties by column
 * number.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

public sealed class CardLevel
{
    /// <summary>
    /// The class assigns none of its properties itself: Columns.Fill does it by Column number, so
    /// renumbering one changes the cell it reads.
    /// </summary>
    public CardLevel(object? data, IAttrProvider? provider) => Columns.Fill(this, TableRow.From(data), provider);

    [Column(0)]
    public int Id { get; private set; }

    [Column(1)]
    public int Level { get; private set; }

    [Column(2)]
    public string Name { get; private set; } = "";

    [Column(3)]
    public string Desc { get; private set; } = "";

    [Column(4)]
    public object? EffectText { get; private set; }

    [Column(5)]
    public TargetEffects<int> TargetEffect { get; private set; } = [];
}

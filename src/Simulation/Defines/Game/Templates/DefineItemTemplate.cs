/*
 * Maps one item template row; column 1 is its key.
 */
namespace Game.Defines;

using global::Core.Defines;

[KeyColumn(1)]
public sealed class DefineItemTemplate : DefineBase
{
    [Column(2)]
    public int ItemId { get; set; }

    [Column(3)]
    public int Health { get; set; }
}

/*
 * Holds one table row for an achievement, with columns 1 to 11 matched to the properties by
 * number.
 */
namespace Game.Defines;

using global::Core.Defines;

public sealed class DefineAchievement : DefineBase
{
    [Column(1)]
    public string Define { get; set; } = "";

    [Column(2)]
    public string Type { get; set; } = "";

    [Column(3)]
    public string Name { get; set; } = "";

    [Column(4)]
    public string Desc { get; set; } = "";

    [Column(5)]
    public string Icon { get; set; } = "";

    [Column(6)]
    public int Score { get; set; }

    [Column(7)]
    public int Sort { get; set; }

    [Column(8)]
    public int Level { get; set; }

    [Column(9)]
    public bool Show { get; set; }

    /// <summary>
    /// Require and Reward are kept as raw lists and start as null, so a reader checks for null and
    /// interprets the cells itself.
    /// </summary>
    [Column(10)]
    public object?[]? Require { get; set; }

    [Column(11)]
    public object?[]? Reward { get; set; }
}

/*
 * Common base of NewTask and DailyTask, which share its columns 4 to 6.
 */
namespace Game.Defines;

using global::Core.Defines;

public abstract class DefineTask : DefineBase
{
    [Column(4)]
    public object?[]? Require { get; set; }

    [Column(5)]
    public object?[]? Reward { get; set; }

    [Column(6)]
    public bool Show { get; set; }
}

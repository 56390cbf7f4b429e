namespace Kiv;

using Game.Basics;
using global::Core.Basics;

/// <summary>An area at the moment of a report. Times are milliseconds of game time.</summary>
public sealed class AreaState(GameArea area) : ObjectState(area)
{
    public GameArea Area => (GameArea)Source;
    public string Name { get; } = area.GetName();

    /// <summary>The name of its template, such as "Geyser".</summary>
    public string KindName { get; } = area.Template?.Name ?? "";
    public bool HasTimetable => OpenSustainedTime > 0 || OpenWaitTime > 0;
    public Account? Account { get; } = area.Account;

    /// <summary>An area that never closes acts at all times, though the rules never set its flag.</summary>
    public bool IsOpen { get; } = area.Open || area.OpenWaitTime < 1;
    public long StartTime { get; } = area.StartTime;
    public long DelayTime { get; } = area.DelayTime;
    public long OpenTime { get; } = area.OpenTime;
    public long OpenSustainedTime { get; } = area.OpenSustainedTime;
    public long OpenWaitTime { get; } = area.OpenWaitTime;
    public MoveState Move { get; } = new(area.MoveProp);
}

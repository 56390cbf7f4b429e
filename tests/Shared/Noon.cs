namespace Hexmarch.Tests;

using System.Runtime.CompilerServices;

/// <summary>
/// The game's calendar, from noon of a day on. Each test process begins at noon today: at midnight the menu pays for daily tasks, which
/// would lie over what a test is about to click.
/// </summary>
internal sealed class Noon : TimeProvider, IDisposable
{
    private readonly TimeProvider _before = Machine.Calendar;
    private readonly TimeSpan _ahead;

    public Noon(DateTime day)
    {
        _ahead = day.Date.AddHours(12) - DateTime.UtcNow;
        Machine.Calendar = this;
    }

    [ModuleInitializer]
    internal static void Begin() => _ = new Noon(DateTime.UtcNow);

    public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + _ahead;

    public void Dispose() => Machine.Calendar = _before;
}

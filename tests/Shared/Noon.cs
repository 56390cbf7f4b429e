namespace Hexmarch.Tests;

using System.Globalization;
using System.Runtime.CompilerServices;

/// <summary>
/// The game's calendar, from noon of a day on. Each test process begins at noon: at midnight the menu pays for daily tasks, which
/// would lie over what a test is about to click.
/// </summary>
internal sealed class Noon : TimeProvider, IDisposable
{
    /// <summary>The day on which the first process began, for the games that it starts: one may begin after midnight.</summary>
    private const string Variable = "HEXMARCH_TEST_DAY";

    private readonly TimeProvider _before = Machine.Calendar;
    private readonly TimeSpan _ahead;

    public Noon(DateTime day)
    {
        _ahead = day.Date.AddHours(12) - DateTime.UtcNow;
        Machine.Calendar = this;
    }

    [ModuleInitializer]
    internal static void Begin()
    {
        var day = Environment.GetEnvironmentVariable(Variable) ?? $"{DateTime.UtcNow:yyyy-MM-dd}";
        Environment.SetEnvironmentVariable(Variable, day);
        _ = new Noon(DateTime.Parse(day, CultureInfo.InvariantCulture));
    }

    public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + _ahead;

    public void Dispose() => Machine.Calendar = _before;
}

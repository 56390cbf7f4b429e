/*
 * Adds Ahead to the system's time at each reading; timers keep their pace.
 */
namespace Hexmarch.Tests;

public sealed class JumpingTime : TimeProvider
{
    public TimeSpan Ahead { get; set; }

    public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Ahead;
}

namespace Hexmarch.Tests.Monkeys;

using System.Reflection;
using Hexmarch.Engine;

/// <summary>Takes chance and the date out of the game, so that a seed means the same run every time. Dispose it.</summary>
public sealed class FixedChance : TimeProvider, IDisposable
{
    private const BindingFlags Hidden = BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.Instance;

    private readonly TimeProvider _before = Machine.Calendar;
    private DateTimeOffset _launch = new(2026, 3, 14, 12, 0, 0, TimeSpan.Zero);

    public FixedChance() => Machine.Calendar = this;

    /// <summary>
    /// Seeds <see cref="Random.Shared"/> for this thread. The runtime offers no way to do so, hence the reflection.
    /// </summary>
    public static void Reseed(Random source)
    {
        Random.Shared.Next();
        var generator = Random.Shared.GetType().GetField("t_random", Hidden)!.GetValue(null)!;
        var state = generator.GetType().GetFields(Hidden).Where(field => field.FieldType == typeof(ulong)).ToList();
        Assert.NotEmpty(state);
        foreach (var word in state)
            word.SetValue(generator, (ulong)source.NextInt64(1, long.MaxValue));
    }

    public override DateTimeOffset GetUtcNow() => _launch.AddSeconds(Stage.Clock.RealTime);

    /// <summary>Call it before a restart, which puts the stage's clock back.</summary>
    public void SleepOverNight() => _launch = GetUtcNow().AddDays(1);

    public void Dispose() => Machine.Calendar = _before;
}

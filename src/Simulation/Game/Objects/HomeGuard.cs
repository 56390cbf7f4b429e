namespace Game.Basics;

/// <summary>Where a side has kept its men. Whoever loses a battle is advised by it.</summary>
public sealed class HomeGuard(GamePlayer side)
{
    /// <summary>In milliseconds. An army comes in many groups: only the first one tells whether anybody was on guard.</summary>
    private const int LongestGap = 20_000;

    private int _endOfAttack = -1;
    private int _menWhenBeaten;

    /// <summary>How full the capital was when the last attack on it began, in percent.</summary>
    public int InCapital { get; private set; } = 100;

    /// <summary>The men in the other buildings, now or when the side was beaten.</summary>
    public int Elsewhere => side.live ? CountElsewhere() : _menWhenBeaten;

    public void NoteAttack(GameBuild build, int defenders, int time)
    {
        if (build != side.baseBuild)
            return;
        if (time > _endOfAttack)
            InCapital = 100 * defenders / Math.Max(1, build.Capacity);
        _endOfAttack = time + LongestGap;
    }

    public void NoteDefeat() => _menWhenBeaten = CountElsewhere();

    private int CountElsewhere() =>
        side.buildList.Where(build => build != side.baseBuild).Sum(build => build.BattleProp.Health);
}

namespace Hexmarch.Tests;

public enum RoomAction
{
    Create,
    Join,
    Leave,
    Kick,
    Ready,
    ChangeRecord,
    Start,
    End,
    HandOver,
    Cut,
    Silence,
    CutOneLink,
    Restart,
    ServerHangs,
    ServerRestarts,

    /// <summary>The line carries nothing for a while, and then everything at once.</summary>
    Stall,

    /// <summary>The line takes a second longer.</summary>
    Slow,
    SilenceOneLink,

    /// <summary>The line is silent in one direction.</summary>
    Mute,
    Deafen,

    /// <summary>The computer gets another network card, in place of the first one or beside it.</summary>
    NewAddress,
    SecondAddress,
}

/// <summary>What a player does, or what happens to his line, and how many seconds pass until the next step.</summary>
/// <param name="Outage">Seconds for which a line is broken.</param>
public sealed record RoomStep(RoomAction Action, int Who, int Whom, double Outage, double Pause)
{
    /// <summary>Seconds. Whoever is away for less keeps the place in a battle.</summary>
    public const double ShortAbsence = 50;

    private static readonly double[] Outages = [0.3, 2, 5.5, 8, 12, 25, 70],
        Pauses = [0, 0, 0.1, 0.5, 1, 2, 4, 7];

    public static readonly RoomAction[] OnSimulatedLines =
    [
        RoomAction.Stall,
        RoomAction.Slow,
        RoomAction.SilenceOneLink,
    ];

    /// <summary>Some are drawn more often.</summary>
    public static readonly RoomAction[] OnServer =
    [
        .. Enum.GetValues<RoomAction>().TakeWhile(action => action != RoomAction.Mute),
        RoomAction.Join,
        RoomAction.Start,
        RoomAction.Start,
        RoomAction.End,
        RoomAction.Restart,
        RoomAction.Cut,
        RoomAction.Cut,
        RoomAction.Silence,
    ];

    public static readonly RoomAction[] OverSockets = [.. OnServer.Where(action => !OnSimulatedLines.Contains(action))];

    private static readonly RoomAction[] OnlyOnServer =
    [
        RoomAction.HandOver,
        RoomAction.CutOneLink,
        RoomAction.ServerHangs,
        RoomAction.ServerRestarts,
        .. OnSimulatedLines,
    ];

    public static readonly RoomAction[] OnLocalNetwork =
    [
        .. OnServer.Where(action => !OnlyOnServer.Contains(action)),
        RoomAction.Start,
        RoomAction.Start,
        RoomAction.Start,
        RoomAction.Mute,
        RoomAction.Deafen,
        RoomAction.NewAddress,
        RoomAction.SecondAddress,
    ];

    public static readonly RoomAction[] OfLocalLines =
    [
        RoomAction.Cut,
        RoomAction.Silence,
        RoomAction.Mute,
        RoomAction.Deafen,
        RoomAction.NewAddress,
        RoomAction.SecondAddress,
    ];

    /// <summary>What happens to the players of a battle.</summary>
    public static readonly RoomAction[] OfServerBattles =
    [
        RoomAction.Leave,
        RoomAction.Cut,
        RoomAction.Cut,
        RoomAction.Silence,
        RoomAction.CutOneLink,
        RoomAction.Restart,
        RoomAction.ServerHangs,
        .. OnSimulatedLines,
    ];

    /// <summary>For the seconds of the outage.</summary>
    public bool BreaksLine =>
        Action
            is RoomAction.Cut
                or RoomAction.Silence
                or RoomAction.Mute
                or RoomAction.Deafen
                or RoomAction.ServerHangs
                or RoomAction.Stall
                or RoomAction.Slow
                or RoomAction.SilenceOneLink;

    public static RoomStep Do(int who, RoomAction action, double pause = 0) => new(action, who, 0, 0, pause);

    public static RoomStep Break(int who, RoomAction action, double seconds, double pause = 0.1) =>
        new(action, who, 0, seconds, pause);

    public static List<RoomStep> Draw(Random random, RoomAction[] actions)
    {
        var people = random.Next(2, 5);
        List<RoomStep> steps = [new(RoomAction.Create, 0, 0, 0, 1)];
        for (var guest = 1; guest < people; guest++)
            steps.Add(new(RoomAction.Join, guest, 0, 0, Pick(Pauses)));
        for (var left = random.Next(3, 12); left > 0; left--)
            steps.Add(new(Pick(actions), random.Next(people), random.Next(people), Pick(Outages), Pick(Pauses)));
        return steps;

        T Pick<T>(T[] choices) => choices[random.Next(choices.Length)];
    }

    /// <summary>For how many seconds lines are broken.</summary>
    public static double AbsenceIn(IEnumerable<RoomStep> steps) =>
        steps.Where(step => step.BreaksLine).Sum(step => step.Outage);

    /// <summary>A battle has begun, and then things happen to its players. Nobody is away for too long.</summary>
    public static List<RoomStep> DrawBattle(Random random, RoomAction[] actions)
    {
        var guests = random.Next(1, RandomRoom.Players);
        List<RoomStep> steps = [new(RoomAction.Create, 0, 0, 0, 1)];
        for (var guest = 1; guest <= guests; guest++)
            steps.Add(new(RoomAction.Join, guest, 0, 0, 2));
        steps.Add(new(RoomAction.Start, 0, 0, 0, random.Next(1, 10)));
        var troubles = Draw(random, actions).Skip(guests + 1);
        steps.AddRange(troubles.Where(step => step.Who <= guests));
        var share = Math.Min(1, 0.99 * ShortAbsence / AbsenceIn(steps));
        return steps.ConvertAll(step => step with { Outage = Math.Round(share * step.Outage, 1) });
    }

    public override string ToString() =>
        Action switch
        {
            _ when BreaksLine => $"{Who} {Action} for {Outage} s, then {Pause} s",
            RoomAction.Kick or RoomAction.HandOver => $"{Who} {Action} {Whom}, then {Pause} s",
            _ => $"{Who} {Action}, then {Pause} s",
        };
}

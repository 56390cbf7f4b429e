namespace Hexmarch.Matches;

using Core.Defines;
using Game;
using Game.Basics;
using Game.Defines;

/// <summary>One side of a match: its difficulty, its commander and its hero.</summary>
public sealed record Seat(AiMode Mode, int Character = 1, int Hero = 1)
{
    /// <summary>The second of the match from which the side gives no more commands.</summary>
    public int IdleFrom { get; private init; } = int.MaxValue;

    /// <summary>A player who opens like a normal computer player and then does nothing.</summary>
    public static Seat IdleAfter(int seconds) => new(AiMode.Normal) { IdleFrom = seconds };

    /// <summary>Of the hero; 11 is the highest. Gold for it is earned in the first hour.</summary>
    public int HeroLevel { get; init; } = 1;

    /// <summary>What the hero wears, by ids of content/tables/trick.md.</summary>
    public int[] HeroTricks { get; private init; } = [];

    public int CharacterLevel { get; init; } = RenderLocalModule.CharacterLevelOf(Mode);

    /// <summary>Plays the side in place of the computer; null for computer players.</summary>
    public Func<ComputerMatch, int, Person>? Person { get; private init; }

    /// <summary>The people who can be watched and measured, by their names on the command line.</summary>
    public static IReadOnlyDictionary<string, Seat> People { get; } =
        new Dictionary<string, Seat>
        {
            ["newcomer"] = Of((match, side) => new Newcomer(match, side)),
            ["pupil"] = Of((match, side) => new Pupil(match, side)),
            ["presser"] = Of((match, side) => new Presser(match, side)),
            ["raider"] = Of((match, side) => new Raider(match, side)),
            ["loner"] = Of((match, side) => new Loner(match, side)) with
            {
                HeroLevel = 11,
                HeroTricks = [21, 23, 26, 27, 29],
                CharacterLevel = 11,
            },
            ["rusher"] = Of((match, side) => new Rusher(match, side)),
        };

    private static Seat Of(Func<ComputerMatch, int, Person> person) =>
        new(AiMode.Easy) { IdleFrom = 0, Person = person };
}

/// <summary>
/// A match that only computer players play, as fast as the machine can. Several may run at the same time.
/// </summary>
public sealed class ComputerMatch
{
    private const float FrameTime = 0.2f;

    /// <summary>What computer players make of fully grown buildings.</summary>
    private static readonly Dictionary<string, int> Strengthenings = GameCoreManager
        .single.GetStrengthenList()
        .Where(row => row.Type == "build")
        .DistinctBy(row => row.Category)
        .ToDictionary(row => row.Category, row => row.Id);

    private readonly bool _codeAgents;
    private readonly int _bonus;
    private readonly List<Person> _people = [];

    /// <param name="codeAgents">They are played by the code agents of room hosts, on seats of people, and not by the
    /// graphs.</param>
    /// <param name="bonus">The computer bonus of the campaign and of challenges, here for the map's rebels.</param>
    public ComputerMatch(Battlefield field, Seat[] seats, int seed, bool codeAgents = false, int bonus = 0)
    {
        Field = field;
        Seats = seats;
        Seed = seed;
        _codeAgents = codeAgents;
        _bonus = bonus;
        for (var i = 0; i < seats.Length; i++)
        {
            if (seats[i].Person is { } person)
                _people.Add(person(this, i + 1));
        }
        Core.useServerAi = codeAgents;
        Core.Init();
        Core.StartRender(thread: false, null, null);
        BuildWorld(Core);
        Core.Ready();
        if (!codeAgents)
            return;
        var agents = Core.GetModule<ServerAiModule>()!;
        // On room hosts their random numbers are not seeded; here they are, so that each match can be watched again.
        agents.random = new(seed);
        foreach (var side in Sides)
            agents.CreateAgent(side.id, BrainOf(seats[side.id - 1].Mode), side);
    }

    public PlayGameCore Core { get; } = new();
    public Battlefield Field { get; }
    public int Seed { get; }
    public Seat[] Seats { get; }
    public GameLogicModule Logic => Core.GameModule.GameLogicModule;
    public IEnumerable<GamePlayer> Sides => Logic.PlayerList.Where(player => player.isPlayer);

    /// <summary>The time of the match in seconds.</summary>
    public int Seconds => Core.RunTime / 1000;

    /// <summary>"7:05"</summary>
    public static string Clock(int seconds) => $"{seconds / 60}:{seconds % 60:00}";

    /// <summary>Only one side, or only partners, are left, or the map's time is up.</summary>
    public bool IsOver => IsTimeUp || !Sides.Any(side => side.live && side.targetNumber > 0);
    public bool IsTimeUp => Logic.Map is { TimeOut: > 0 and var end } && Core.RunTime > end;

    /// <summary>Who ranks first when it is over; nobody while it is open.</summary>
    public GamePlayer? Winner =>
        IsOver
        && Core.BuildMatchReport()?["playerList"].FirstOrDefault(seat => seat["detail"]["rank"].Int == 1) is { } first
        && Logic.GetPlayer(first["identity"].Int) is { live: true } winner
            ? winner
            : null;

    /// <summary>
    /// What the battle has come to for whoever sits in the first seat. The campaign has its own rule: its maps have a time
    /// limit, and may have a target.
    /// </summary>
    public GamePlayer.Status StatusOfFirst()
    {
        if (Field.IsOfCampaign)
            return Logic.CheckPlayer(1);
        var first = Logic.GetPlayer(1)!;
        if (IsOver)
            return Winner?.IsPartner(first.account) == true ? GamePlayer.Status.Success : GamePlayer.Status.Fail;
        return first.live || Field.SizeOfTeam(0) > 1 ? GamePlayer.Status.Playing : GamePlayer.Status.Fail;
    }

    public ComputerMatch Play(int seconds, Action? eachFrame = null)
    {
        while (!IsOver && Seconds < seconds)
        {
            Step();
            eachFrame?.Invoke();
        }
        return this;
    }

    public void Step()
    {
        StopIdleSides();
        _people.ForEach(person => person.Look());
        Core.OnUpdate(FrameTime);
        Core.Update(FrameTime);
    }

    /// <summary>Plays the record of this match once more, from the beginning to where it stands now.</summary>
    public void Replay(Action<PlayRecordCore> eachFrame)
    {
        var replay = new PlayRecordCore();
        replay.Init();
        replay.StartRender(thread: false, null);
        BuildWorld(replay);
        replay.Ready();
        replay.LoadRecord(Core.GameModule.RecordModule.GetData());
        replay.MapStart();
        while (replay.RunTime < Core.RunTime)
        {
            replay.Update(FrameTime);
            eachFrame(replay);
        }
    }

    private void StopIdleSides()
    {
        for (var i = 0; i < Seats.Length; i++)
        {
            if (Seconds < Seats[i].IdleFrom)
                continue;
            GameAgents agents = _codeAgents ? Core.GetModule<ServerAiModule>()! : Core.GetModule<GameAiModule>()!;
            agents.DestroyAgent(i + 1);
        }
    }

    private void BuildWorld(GameCore core)
    {
        core.SetRenderConfig(
            new() { DefaultBuildConfig = Strengthenings, FormatBuildConfigFunc = _ => Strengthenings }
        );
        core.GameModule.RoadModule.SetRoad(Field.Roads);
        core.GameModule.RoadModule.SetLand(Field.Land);
        var map = Field.Describe(Seed, people: _codeAgents);
        map.Difficulty = _bonus;
        core.SetMap(map);
        if (!_codeAgents)
        {
            for (var i = 0; i < Seats.Length; i++)
                Sit(core.GameModule.GameLogicModule, Seats[i], i);
        }

        core.RenderLocal(Field.Elements);
        core.RegisterEvents(Field.Events);
        foreach (var side in core.GameModule.GameLogicModule.PlayerList.Where(player => player.isPlayer))
        {
            var seat = Seats[side.id - 1];
            side.account.characterId = seat.Character;
            side.account.characterLevel = seat.CharacterLevel;
            side.account.heroMap = new()
            {
                [seat.Hero] = new()
                {
                    Id = seat.Hero,
                    Level = seat.HeroLevel,
                    TrickIds = seat.HeroTricks,
                },
            };
        }
    }

    /// <summary>Maps give all seats one difficulty; here each has its own.</summary>
    private void Sit(GameLogicModule logic, Seat seat, int at)
    {
        var side = logic.MakeAi(at + 1, Field.TeamOf(at), Field.BrainOf(at, seat.Mode), seat.Mode);
        side.account.strengthenMap = Strengthenings;
        side.ai = seat.Person is null;
    }

    private static int BrainOf(AiMode mode) =>
        mode switch
        {
            AiMode.Easy => 30,
            AiMode.Normal => 60,
            AiMode.Hard => 80,
            _ => 95,
        };
}

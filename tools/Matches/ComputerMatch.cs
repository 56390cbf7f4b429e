namespace Hexmarch.Matches;

using Core.Defines;
using Game;
using Game.Basics;
using Game.Defines;

/// <summary>One side of a match: how well it thinks, who leads it, and the hero that it may call.</summary>
public sealed record Seat(AiMode Mode, int Character = 1, int Hero = 1);

/// <summary>A match that only computer players play, as fast as the machine can. Several may run at the same time.</summary>
public sealed class ComputerMatch
{
    private const float FrameTime = 0.2f;

    /// <summary>What computer players make of fully grown buildings.</summary>
    private static readonly Dictionary<string, int> Strengthenings =
        GameCoreManager.single.GetStrengthenList().Where(row => row.Type == "build").DistinctBy(row => row.Category).ToDictionary(row => row.Category, row => row.Id);

    private readonly CurrentMatch _settings = new() { MapType = MapType.Local };

    /// <param name="codeAgents">They are played by the code agents of room hosts and not by the graphs.</param>
    public ComputerMatch(Battlefield field, Seat[] seats, int seed, bool codeAgents = false)
    {
        Seats = seats;
        using (_settings.Enter())
        {
            Core.useServerAi = codeAgents;
            Core.Init();
            Core.SetRenderConfig(new() { DefaultBuildConfig = Strengthenings });
            Core.StartRender(thread: false, null, null);
            Core.GameModule.RoadModule.SetRoad(field.Roads);
            Core.SetMap(field.Describe(seed));
            for (var i = 0; i < seats.Length; i++) Sit(seats[i], i + 1, field.TeamOf(i));
            Core.RenderLocal(field.Elements);
            Core.Ready();
        }
    }

    public PlayGameCore Core { get; } = new();
    public Seat[] Seats { get; }
    public GameLogicModule Logic => Core.GameModule.GameLogicModule;
    public IEnumerable<GamePlayer> Sides => Logic.PlayerList.Where(player => player.isPlayer);

    /// <summary>The time of the match in seconds.</summary>
    public int Seconds => Core.RunTime / 1000;

    /// <summary>Only one side, or only partners, are left.</summary>
    public bool IsOver => !Sides.Any(side => side.live && side.targetNumber > 0);

    /// <summary>Who is left when it is over; nobody while it is open.</summary>
    public GamePlayer? Winner => IsOver ? Sides.FirstOrDefault(side => side.live) : null;

    public ComputerMatch Play(int seconds, Action? eachFrame = null)
    {
        while (!IsOver && Seconds < seconds)
        {
            using (_settings.Enter())
            {
                Core.OnUpdate(FrameTime);
                Core.Update(FrameTime);
            }
            eachFrame?.Invoke();
        }
        return this;
    }

    /// <summary>Maps give all seats one difficulty; here each has its own.</summary>
    private void Sit(Seat seat, int identity, int team)
    {
        var player = Logic.MakeAi(identity, team, 100, seat.Mode);
        (player.account.characterId, player.account.strengthenMap) = (seat.Character, Strengthenings);
        player.account.heroMap = new() { [seat.Hero] = new() { Id = seat.Hero, Level = 1, TrickIds = [] } };
    }
}

namespace Hexmarch.Matches;

using Core.Defines;
using Game;
using Game.Basics;
using Game.Defines;

/// <summary>One side of a match: how well it thinks, who leads it, and its team.</summary>
public sealed record Seat(AiMode Mode, int Character = 1, int Team = 0);

/// <summary>A match that only computer players play, as fast as the machine can.</summary>
public sealed class ComputerMatch : GameCore
{
    private sealed class Board : BaseMap;

    private readonly CurrentMatch _settings = new();
    private readonly GameAiModule _minds = new();

    public ComputerMatch(Sketch sketch, Seat[] seats, int seed) : base("ComputerMatch")
    {
        Seats = seats;
        using (_settings.Enter())
        {
            RegisterModule(_minds);
            Init();
            GameModule.GameLogicModule.notice = _ => { };
            GameModule.GameLogicModule.SetAiModule(_minds);
            foreach (var road in sketch.Roads) GameModule.RoadModule.AddRoad(road, 0);
            var board = new Board { x = sketch.Size.X, y = sketch.Size.Y, Seed = seed, AiMode = AiMode.Custom, EndType = "time", Module = GameCoreManager.single.DefineModule, OpenItem = true };
            board.SetData(Json.Object().With("playerList", Json.List(seats.Select((_, i) => Json.Object().With("identity", i + 1)))));
            SetMap(board);
            SeatAll();
            GameModule.RenderLocalModule.MapInfo(sketch.Elements(GetModule<GameDefineModule>()!));
            Ready();
        }
    }

    public Seat[] Seats { get; }
    public GameLogicModule Logic => GameModule.GameLogicModule;
    public IEnumerable<GamePlayer> Sides => Logic.PlayerList.Where(player => player.isPlayer);

    /// <summary>The time of the match in seconds.</summary>
    public int Seconds => GameModule.FrameModule.GameTime / 1000;

    /// <summary>Only one side, or only partners, are left.</summary>
    public bool IsOver => !Sides.Any(side => side.live && side.targetNumber > 0);

    public void Step()
    {
        using (_settings.Enter()) GameModule.FrameModule.AdvanceFrameDirectly(GameModule.FrameModule.CurrentFrame + 1, []);
    }

    public ComputerMatch Play(int seconds, Action<ComputerMatch>? watch = null)
    {
        while (!IsOver && Seconds < seconds)
        {
            Step();
            watch?.Invoke(this);
        }
        return this;
    }

    protected override void SetPlayer() { }

    private void SeatAll()
    {
        for (var i = 0; i < Seats.Length; i++)
        {
            var player = Logic.MakeAi(i + 1, Seats[i].Team, 100, Seats[i].Mode);
            player.account.characterId = Seats[i].Character;
        }
    }
}

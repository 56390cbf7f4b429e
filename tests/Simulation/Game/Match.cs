namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>
/// A match with small tables and a hand-made map. It records the rule engine's notices in <see cref="Notices"/>.
/// </summary>
public sealed class Match
{
    private static readonly Lazy<GameDefineModule> Content = new(() =>
    {
        ContentFiles.Use();
        var game = new GameCoreManager();
        game.OnInit();
        return game.GameDefineModule!;
    });

    public sealed class Map : BaseMap;

    public readonly global::Core.Core Core = new("Match");
    public readonly Map Board = new() { x = 80, y = 80 };

    /// <param name="content">With the game's own tables instead of the small ones.</param>
    public Match(int seed = 7, Action<Map>? map = null, bool content = false)
    {
        Tables = content ? Content.Value : new GameDefineModule();
        if (content)
            Core.RegisterSharedModule(Tables);
        else
            Core.RegisterModule(Tables);
        Logic = Core.RegisterModule(new GameLogicModule());
        Core.RegisterModule(new GamePlayerModule()).SetMap(Board);
        Core.RegisterModule(new GameModule());
        Core.Initialize();
        Frames = Core.GetModule<FrameModule>()!;
        Frames.SetSeed(seed);
        if (!content)
            SmallTables.Fill(Tables);
        map?.Invoke(Board);
        Logic.SetMap(Board);
        Logic.notice = Notices.Add;
    }

    public GameLogicModule Logic { get; }
    public GameDefineModule Tables { get; }
    public RoadModule Roads => Core.GetModule<RoadModule>()!;
    public FrameModule Frames { get; }
    public List<MatchNotice> Notices { get; } = [];

    /// <summary>The troops that it costs to become this kind of building.</summary>
    public int Price(string key) => Tables.GetBuild(key)!.Levels[0].Attr.Need;

    /// <summary>Adds a human side with the given commander.</summary>
    public GamePlayer Side(int identity, int group = 0, int character = 1)
    {
        var player = Logic.MakePlayer(identity, group);
        player.account.characterId = character;
        player.account.baseLevel = 1;
        return player;
    }

    public GameBuild Build(int x, int y, string key, GamePlayer? owner = null, int troops = 10, int range = 0)
    {
        var row = Tables.GetBuild(key)!;
        var build = Logic.MakeBuild().Set(new(x, y));
        build.MapProp.Key = key;
        build.ParentKey = row.ParentKey;
        build.ParentLevel = row.ParentLevel;
        build.Range = range;
        build.BattleProp.Health = troops;
        if (owner is not null)
        {
            build.Account = owner.account;
            build.IdProp.Account = owner.id;
            build.MapProp.Identity = owner.GetIdentity();
            build.MapProp.Group = owner.GetGroup();
            build.FixGroup = owner.GetGroup();
            if (row.ParentKey == "base")
                owner.baseBuild = build;
        }
        Logic.CreateBuild(build);
        return build;
    }

    public GameUnit Troops(int x, int y, GamePlayer owner, int troops = 10)
    {
        var unit = Logic.MakeUnit(owner.account, new(x, y), Tables.GetUnit("soldier")!, 0);
        unit.BattleProp.Health = unit.BattleProp.AllHealth = troops;
        Logic.CreateUnit(unit);
        return unit;
    }

    public Match Road(GameBuild from, GameBuild to, int kind = 0) =>
        Road(from.GetPosition().X, from.GetPosition().Y, to.GetPosition().X, to.GetPosition().Y, kind);

    /// <summary>A road both ways: along the first cell's row, then along the last one's column.</summary>
    public Match Road(int x, int y, int toX, int toY, int kind = 0)
    {
        List<Vector2Int> cells = [new(x, y)];
        while (x != toX)
            cells.Add(new(x += Math.Sign(toX - x), y));
        while (y != toY)
            cells.Add(new(x, y += Math.Sign(toY - y)));
        Roads.AddRoad([.. cells], kind);
        Roads.AddRoad([.. Enumerable.Reverse(cells)], kind);
        return this;
    }

    /// <summary>Plays frames up to a game time. The work runs before each frame's step, as commands do.</summary>
    public Match Run(int until, Action<int>? work = null)
    {
        while (Frames.CurrentFrame * Frames.FrameTime < until)
        {
            var next = Frames.CurrentFrame + 1;
            work?.Invoke(next);
            Frames.AdvanceFrameDirectly(next, []);
        }
        return this;
    }
}

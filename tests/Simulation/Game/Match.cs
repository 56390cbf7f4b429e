namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>
/// A match with a few small tables and a map made by hand. Every message that the view would hear is written down as
/// "time who what".
/// </summary>
public sealed class Match
{
    /// <summary>The attributes of the tables, whose ids are their places counted from 1.</summary>
    private static readonly string[] Attributes =
    [
        "health",
        "allHealth",
        "maxHealth",
        "attack",
        "defense",
        "speed",
        "view",
        "shieldHealth",
        "allShieldHealth",
        "groupHealth",
        "recoveryValue",
        "machineType",
        "fixedLevel",
        "aloneOne",
        "bindGroup",
        "need",
        "boss",
        "voluntary",
    ];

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
            Fill(Tables);
        map?.Invoke(Board);
        Logic.SetMap(Board);
        Logic.notice = news =>
            Notices.Add(string.Join(' ', news.Select(part => part is GamePlayer player ? player.id : part)));
    }

    public GameLogicModule Logic { get; }
    public GameDefineModule Tables { get; }
    public RoadModule Roads => Core.GetModule<RoadModule>()!;
    public FrameModule Frames { get; }
    public List<string> Notices { get; } = [];

    /// <summary>A side that plays, led by one of the characters of the tables.</summary>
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

    /// <summary>
    /// Plays frames up to this time; the work happens before the step of its frame, where commands belong.
    /// </summary>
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

    private static void Fill(GameDefineModule tables)
    {
        tables.SetAttrs([
            .. Attributes.Select((key, i) => new object?[] { i + 1, 2, key, false, true, key is "speed" ? 1500 : 0 }),
        ]);
        object?[] Effect(params (string Attribute, int Value)[] values) =>
            [
                .. values.Select(value =>
                    new object?[] { "attr", Array.IndexOf(Attributes, value.Attribute) + 1, value.Value }
                ),
            ];
        object?[] Targets(int dataType, object?[] effect) =>
            [new object?[] { new object?[] { new object?[] { dataType, null } }, effect }];
        object?[] Level(int repair, object?[] effect) =>
            [null, true, 0, repair, 1000, 0, 0, null, null, null, null, null, null, null, effect];
        object?[] House(int id, string key, string parent, int level, params (string, int)[] values) =>
            [
                id,
                key,
                1,
                0,
                0,
                0,
                true,
                new object?[] { Level(0, Effect(values)), Level(parent == "tower" ? 5000 : 0, Effect(values)) },
                $"name of {key}",
                "",
                null,
                0,
                Array.Empty<object>(),
                0,
                null,
                parent,
                level,
                null,
                0,
            ];
        tables.Register<BuildDefine>([
            House(1, "house", "house", 1, ("allHealth", 100), ("attack", 3), ("defense", 2), ("recoveryValue", 5)),
            House(2, "hall", "base", 1, ("allHealth", 200)),
            House(3, "castle", "base", 2, ("allHealth", 300)),
            House(4, "camp", "train", 1, ("allHealth", 120)),
            House(5, "barracks", "train", 2, ("allHealth", 160)),
            House(6, "tower", "tower", 1, ("allHealth", 50), ("allShieldHealth", 20)),
            House(7, "yard", "machine", 1, ("machineType", 1)),
            House(8, "stone", "custom", 1, ("allHealth", 10)),
            House(9, "shrine", "house", 1, ("allHealth", 10), ("aloneOne", 1), ("bindGroup", 1)),
        ]);
        object?[] soldier =
        [
            null,
            0,
            0,
            1,
            null,
            null,
            null,
            null,
            null,
            null,
            null,
            null,
            true,
            Effect(("attack", 1), ("view", 260)),
        ];
        tables.Register<UnitDefine>([
            new object?[]
            {
                1,
                "soldier",
                0,
                1,
                0,
                0,
                true,
                true,
                new object?[] { soldier },
                "",
                "",
                null,
                null,
                "",
                null,
            },
        ]);
        tables.Register<Config>([new object?[] { new object?[] { "game_xp", new object?[] { 100, 250 } } }]);

        // Each time card 1 is taken, buildings hold 10 more; as a gift at the start a card makes them attack with its
        // number.
        object?[] CardLevel(int level) =>
            [level, level, "", "", null, Targets(DefineType.BuildByte, Effect(("allHealth", 10 * level)))];
        tables.Register<Card>([
            .. new[] { 1, 2, 3 }.Select(id =>
                new object?[]
                {
                    id,
                    "",
                    "",
                    "",
                    0,
                    "",
                    null,
                    null,
                    Targets(DefineType.BuildByte, Effect(("attack", id))),
                    new object?[] { CardLevel(0), CardLevel(1), CardLevel(2) },
                    true,
                }
            ),
        ]);
        // Direct 1: a volley that hits at once, with the attack of who fires it. Its second form also enrages whom it
        // hits.
        object?[] hit =
        [
            new object?[] { (int)AttrTarget.Second, (int)ChangeType.SubHealth, 0, 9 },
            null,
            new object?[]
            {
                new object?[]
                {
                    0,
                    (int)AttrComputeAction.Equal,
                    (int)AttrComputeTarget.First,
                    Array.IndexOf(Attributes, "attack") + 1,
                },
            },
        ];
        tables.Register<AttrGroupDefine>([new object?[] { 1, 2, 2, new object?[] { hit } }]);
        tables.Register<SkillDefine>([
            new object?[]
            {
                1,
                null,
                0,
                0,
                0,
                0,
                1,
                0,
                0,
                0,
                0,
                0,
                0,
                0,
                0,
                0,
                0,
                (int)SkillPlan.Laser,
                0,
                0,
                0,
                true,
                new object?[] { new object?[] { new object?[] { 1, null } } },
                null,
                null,
            },
        ]);
        tables.Register<BuffDefine>([
            new object?[]
            {
                1,
                null,
                0,
                5,
                false,
                new object?[] { new object?[] { 4, 1 } },
                true,
                null,
                null,
                null,
                0,
                0,
                null,
                false,
                false,
                false,
                0,
                0,
            },
        ]);
        tables.Register<DirectDefine>([
            .. new[] { 1, 2 }.Select(id =>
            {
                var row = new object?[26];
                row[0] = id;
                row[16] = (int)TargetModeDefine.Range;
                row[20] = new object[] { 1, id - 1 };
                row[25] = new object?[] { new object?[] { 6, null } };
                return row;
            }),
        ]);

        tables.Register<DefineItemTemplate>([new object?[] { 1, "rocks", 1, 30 }]);
        tables.Register<ItemDefine>([
            new object?[] { 1, "bigRock", 1, 0, false, 0, null, false, null, "", "", null, null, null, null },
        ]);
    }
}

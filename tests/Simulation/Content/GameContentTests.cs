/*
 * Loads the game's own tables through GameCoreManager and checks their order, how damage is
 * handled, how rows are shared and how fights are decided. The loaders are static and so shared by
 * everything in the process: they are saved first, replaced by the constructor and put back by
 * Dispose. Tests that watch or spoil the loading wrap a loader before they call Start, since the
 * tables are read during the start. The fight test goes on from the loaded tables to an AttrModule
 * that runs single rules.
 */
namespace Hexmarch.Tests;

using global::Core;
using Game;
using Game.Defines;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch.Content;

/// <summary>The game's own tables, from the text to the rows.</summary>
public sealed class GameContentTests : IDisposable
{
    /// <summary>
    /// The exact order in which the tables are asked for; a new table needs its place here.
    /// </summary>
    private static readonly string[] InOrder = (
        "attr skill buff attrGroup build node area unit direct relationGroup buildTemplate areaTemplate unitTemplate unitTemplateGroup item "
        + "itemTemplate element tool config card trick character hero strengthen mapSingle mapMatch mapChallenge mapEndless mapPvp taskNew "
        + "taskDaily achievement trophyUnlock"
    ).Split(' ');

    /// <summary>
    /// Field initializers run before the constructor's body, so these are the loaders as they were
    /// before ContentFiles.Use.
    /// </summary>
    private readonly (
        Action<IReadOnlyList<string>, Action>,
        Func<string, TextAsset?>,
        Func<Type, string, object?>?
    ) _before = (GameCoreManager.LoadBundle, GameCoreManager.LoadAsset, BuiltIn.Source);
    private readonly LogCapture _log = PlatformLog.Capture();

    public GameContentTests() => ContentFiles.Use();

    public void Dispose()
    {
        (GameCoreManager.LoadBundle, GameCoreManager.LoadAsset, BuiltIn.Source) = _before;
        _log.Dispose();
    }

    private static GameCoreManager Start()
    {
        var game = new GameCoreManager();
        game.OnInit();
        return game;
    }

    [Fact]
    public void TheContentHasNoErrors() =>
        Assert.Empty(ContentBuild.Read(Path.Combine(Machine.ContentFolder, "../../content")).Errors.Lines);

    [Fact]
    public void EveryTableLoadsInItsOrder()
    {
        var read = new List<string>();
        // The loader is kept in a local, because a wrapper that called the static field would call
        // itself.
        var find = GameCoreManager.LoadAsset;
        var builtIn = BuiltIn.Source!;
        GameCoreManager.LoadAsset = name =>
        {
            read.Add(name);
            return find(name);
        };
        // Some tables come through this second loader, so both write to one list. It also serves
        // other types, and only text assets count as tables.
        BuiltIn.Source = (type, name) =>
        {
            if (type == typeof(TextAsset))
                read.Add(Path.GetFileName(name));
            return builtIn(type, name);
        };
        var game = Start();
        Assert.Equal(InOrder, read);
        Assert.Empty(game.Failures);
        Assert.DoesNotContain(_log.Lines, line => line.Level != Severity.Info);
        Assert.All(
            [
                game.GetBuildList().Count,
                game.GetCharacterList().Count,
                game.GetMatchMapList().Count,
                game.GetTrophyUnlockList().Count,
            ],
            count => Assert.True(count > 0)
        );
    }

    [Fact]
    public void AMissingAndADamagedTableAreNamedAndTheOthersLoad()
    {
        // The row built from this has 16 fields: the number 1, twelve nils, the rewards and two
        // more nils.
        byte[] rowOf16 = [0x91, 0xdc, 0, 16];
        static IEnumerable<byte> Nils(int count) => Enumerable.Repeat((byte)0xc0, count);
        var find = GameCoreManager.LoadAsset;
        // One table is missing and one cannot be read, the two ways in which loading can fail.
        GameCoreManager.LoadAsset = name =>
            name switch
            {
                "skill" => null,
                "card" => new(name, [0xc1, 1, 2, 3]),
                _ => find(name),
            };
        var game = Start();
        // Sorted by name, since skill is loaded long before card. The buildings come after skill
        // in the loading order and are still there.
        Assert.Equal(["card", "skill"], game.DamagedTables);
        Assert.NotNull(game.GetBuild("house"));
        Assert.NotEmpty(game.GetNewTaskList());
        // A row with the rewards {1: [], "1": []}, whose keys are the same text.
        byte[] sameKeys = [.. rowOf16, 1, .. Nils(12), 0x82, 1, 0x90, 0xa1, 0x31, 0x90, .. Nils(2)];
        game.GameDefineModule!.LoadResource("pvpMap", sameKeys);
        // The two equal keys do not cost the row: it loads and is the only one.
        Assert.Single(game.GetAll<PVPMap>());
        Errors.Expect("\"card\" cannot be used: MessagePack");
        Errors.Expect("\"skill\" cannot be used: it is missing");
    }

    [Fact]
    public void ARoomHostNeedsNoPicturesAndItsMatchesShareTheRows()
    {
        var bundles = new List<string>();
        var load = GameCoreManager.LoadBundle;
        GameCoreManager.LoadBundle = (names, done) =>
        {
            bundles.AddRange(names);
            load(names, done);
        };
        // The mode must be set before the start, which chooses the bundles. It is static, so the
        // finally block resets it even if the start throws; otherwise later tests would run as a
        // server.
        Global.IsServerMode = true;
        GameCoreManager game;
        try
        {
            game = Start();
        }
        finally
        {
            Global.IsServerMode = false;
        }
        Assert.Equal(["LocalData", "OnlineData"], bundles);

        var match = new Core("match");
        // The shared module is registered before Initialize. The match then returns the very same
        // row object as the game, so a change to a row would show in both.
        match.RegisterSharedModule(game.GameDefineModule!);
        match.Initialize();
        Assert.Same(game.GetBuild("house"), match.GetModule<GameDefineModule>()!.GetBuild("house"));
    }

    private const int Clash = 1;
    private const int Storm = 2;
    private const int Strike = 4;
    private const int Share = 5;
    private const int Mend = 6;

    /// <summary>
    /// Clash takes the smaller number from both sides: 30 against 20 costs each 20. Attack 50
    /// raises what the other side loses, 30 * 1.5 = 45, and defense divides it, 30 / 1.5 = 20.
    /// Storm with defense 25 gives 30 / 1.25 = 24. Share takes a percentage, 25% of 40 = 10, and
    /// Mend gives back, so its loss is negative.
    /// </summary>
    [Theory]
    // rule, numbers handed in; health, attack and defence of who acts and who is hit; what both lose
    [InlineData(Clash, new int[0], 30, 0, 0, 20, 0, 0, 20, 20)]
    [InlineData(Clash, new int[0], 30, 50, 0, 60, 0, 0, 30, 45)]
    [InlineData(Clash, new int[0], 30, 0, 0, 60, 0, 50, 30, 20)]
    [InlineData(Storm, new int[0], 30, 0, 0, 20, 0, 0, 20, 20)]
    [InlineData(Storm, new int[0], 30, 0, 0, 40, 0, 25, 30, 24)]
    [InlineData(Strike, new[] { 18 }, 50, 0, 0, 40, 0, 0, 0, 18)]
    [InlineData(Share, new[] { 25 }, 50, 0, 0, 40, 0, 0, 0, 10)]
    [InlineData(Mend, new[] { 20 }, 50, 0, 0, 40, 0, 0, 0, -20)]
    public void NumbersDecideFights(
        int rule,
        int[] given,
        int health,
        int attack,
        int defense,
        int health2,
        int attack2,
        int defense2,
        int loses,
        int loses2
    )
    {
        var tables = Start().DefineModule!;
        Unit Troop(int health, int attack, int defense)
        {
            var unit = new Unit(tables);
            unit.BattleProp.Health = health;
            // All troops have the same full health of 100, so Share's result of 10 shows that it
            // counts from the current 40 and not from the full number, which would give 25.
            unit.BattleProp.AllHealth = 100;
            unit.AbilityProp.AttrAbility["attack"] = attack;
            unit.AbilityProp.AttrAbility["defense"] = defense;
            unit.BattleBefore();
            return unit;
        }
        var rules = new AttrModule();
        rules.OnInit();
        rules.SetDefineModule(tables);
        var context = rules.GetContext();
        context.First = new BattleObject(Troop(health, attack, defense));
        context.Second = new BattleObject(Troop(health2, attack2, defense2));
        context.Result = true;

        var changes = rules.Execute(new AttrEventRuntime(rule, given), context).Changes;
        // Adds up the changes of one side. What is not a loss counts as negative, and a side
        // without changes gives 0.
        int Lost(AttrTarget side) =>
            changes
                .Where(info => info.Target == side)
                .Sum(info => info.Change.type == ChangeType.SubHealth ? info.Change.value : -info.Change.value);
        Assert.Equal((loses, loses2), (Lost(AttrTarget.First), Lost(AttrTarget.Second)));
    }
}

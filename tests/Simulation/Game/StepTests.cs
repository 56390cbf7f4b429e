/*
 * Checks the stepped simulation on small matches: state hashes, production stages, the choice of
 * directs, roads, and the array form of commands. Most tests build a Match, place sides, buildings
 * and troops through it and its Logic, then run it or call one method. Run takes the game time to
 * reach, not a duration, so later calls need later times. The sync and restart tests compare whole
 * lists of hashes, so equal setups must give equal runs.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;

public class StepTests
{
    /// <summary>
    /// An empty match hashes to 17. The snapshot spells out the hashed state as text;
    /// 5/2/cards[3,4] is the player's gold, level and cards. The hash is a fixed number here, so
    /// mixing the fields in another order breaks the test.
    /// </summary>
    [Fact]
    public void TheSnapshotShowsWhereTwoPeersDiffer()
    {
        var match = new Match();
        Assert.Equal((17, ""), (match.Logic.ComputeStateHash(), match.Logic.LastStateSnapshot));
        var build = match.Build(1, 1, "house");
        build.AbilityProp = null!;
        var player = match.Logic.MakePlayer(1, 0);
        player.gold = 5;
        player.level = 2;
        player.account.cardList.AddRange([3, 4]);
        Assert.Equal(-1801335891, match.Logic.ComputeStateHash());
        Assert.Equal("b0#537:10/-1/0/0 p1#491374773:5/2/cards[3,4] ", match.Logic.LastStateSnapshot);
    }

    /// <summary>
    /// Without cards the gold bonus ends at 2, the configured multiplier; with cards it ends at 4,
    /// and the "gold" notice tells of it, between stages 5 and 6 if production accelerates.
    /// </summary>
    [Theory]
    [InlineData(true, true, "1 2 3 4 5 gold 6 7 8 9", 4, 2)]
    [InlineData(true, false, "1 2 3 4 5 6 7 8 9", 2, 2)]
    [InlineData(false, true, "gold", 4, 1)]
    public void ProductionRisesInStages(bool accelerates, bool cards, string stages, float gold, float exp)
    {
        var match = new Match(map: map =>
            map.MapConfig = new()
            {
                ProductionAccelEnabled = accelerates,
                ProductionAccelInterval = 1000,
                ItemCardMode = cards,
                GoldMultiplier = 2,
            }
        );
        // The accelerated cases pass twelve intervals of 1000, yet the stages stop at 9.
        match.Run(accelerates ? 12000 : 300000);
        var told = match.Notices.Select(notice => notice is MatchNotice.Production(var stage) ? $"{stage}" : "gold");
        Assert.Equal(stages, string.Join(' ', told));
        Assert.Equal(
            (gold, exp, accelerates ? 6 : 5),
            (match.Logic.GoldBonus, match.Logic.ExpBonus, match.Logic.GetProductionAccelBonus())
        );

        // A restarted replay starts from the initial state.
        match.Logic.OnInit();
        Assert.Equal(
            (1f, 1f, 0, -1),
            (
                match.Logic.GoldBonus,
                match.Logic.ExpBonus,
                match.Logic.GetProductionAccelBonus(),
                match.Logic.firstCapturerId
            )
        );
    }

    [Fact]
    public void TheLastStagesMakeTroopsHitBuildingsHarder()
    {
        var match = new Match(
            map: map => map.MapConfig = new() { ProductionAccelEnabled = true, ProductionAccelInterval = 1000 },
            content: true
        );
        var side = match.Side(1);
        var first = BonusAt(0);
        // Stage 7 still gives the baseline, 8 and 9 add 10 each. Select calls BonusAt in this
        // order, so the match only runs forward.
        Assert.Equal([first, first + 10, first + 20], new[] { 7, 8, 9 }.Select(BonusAt));

        int BonusAt(int stage)
        {
            match.Run(until: stage * 1000);
            var unit = match.Logic.MakeUnit(side.account, new(1, 1), match.Tables.GetUnit("warden")!, 0);
            match.Logic.CreateUnit(unit);
            return unit.AbilityProp.Attr.BreakAttack;
        }
    }

    /// <summary>
    /// At Attack the rows 1, 3 and 4 of family 7 compete: level 1 loses, and of the two at level 2
    /// the earlier, 3, stays. Row 2 is outside that family and stands beside it. Id 404 has no row
    /// and is passed over.
    /// </summary>
    [Fact]
    public void EachTriggerSelectsTheStrongestDirectOfAFamily()
    {
        var match = new Match();
        // Moments in a TransmitSetting are HandleTime values plus one. Rows without moments get no
        // setting, so only their mode tells when they apply.
        DirectDefine Row(int id, int family, int level, DirectMode mode, params object?[] moments) =>
            new()
            {
                Id = id,
                Define = family,
                DefineLevel = level,
                Mode = mode,
                TransmitSetting = moments.Length == 0 ? null : new(new object?[] { 0, moments }),
            };
        DirectDefine[] rows =
        [
            Row(1, 7, 1, DirectMode.Main),
            Row(2, 0, 0, DirectMode.Main),
            Row(3, 7, 2, DirectMode.Transmit, 6, 9),
            Row(4, 7, 2, DirectMode.Main),
            Row(5, 0, 0, DirectMode.Release, 1, 4),
        ];
        // The raw rows hold only an index, which the factory swaps for the prepared define.
        match.Tables.DefineModule!.Register([.. rows.Select((_, i) => new object?[] { i })], row => rows[(int)row[0]!]);
        int[] At(GameLogicModule.HandleTime moment) =>
            [.. match.Logic.GetHandleDirect(moment, [1, 2, 3, 4, 5, 404]).Select(direct => direct.Id)];
        Assert.Equal([2, 3], At(GameLogicModule.HandleTime.Attack));
        Assert.Equal([5], At(GameLogicModule.HandleTime.Create));
        Assert.Equal([5], At(GameLogicModule.HandleTime.Auto));
        Assert.Empty(At(GameLogicModule.HandleTime.Win));
        Assert.Equal([3], At(GameLogicModule.HandleTime.Step));
    }

    /// <summary>
    /// Both carry the direct, but Touch fires only for the first argument of Battle: red gets a
    /// cool-down entry and blue gets none.
    /// </summary>
    [Fact]
    public void WhoeverMeetsAnEnemyTouchesHim()
    {
        var match = new Match();
        var touch = new DirectDefine
        {
            Id = 9,
            Mode = DirectMode.Transmit,
            TransmitSetting = new(new object?[] { 0, new object?[] { (int)GameLogicModule.HandleTime.Touch + 1 } }),
            TargetIdentity = TargetIdentityDefine.Enemy,
            TargetMode = TargetModeDefine.Single,
            TargetSelect = { [DefineType.UnitByte] = [] },
            CoolTime = 1000,
        };
        match.Tables.DefineModule!.Register([new object?[] { 0 }], _ => touch);
        var red = match.Troops(0, 0, match.Side(1), 500);
        var blue = match.Troops(0, 0, match.Side(2), 500);
        red.AbilityProp.DirectIds = blue.AbilityProp.DirectIds = [touch.Id];

        match.Logic.Battle(red, blue);
        Assert.True(red.live && blue.live);
        Assert.True(red.AbilityProp.DirectCoolMap.ContainsKey(touch.Id));
        Assert.False(blue.AbilityProp.DirectCoolMap.ContainsKey(touch.Id));
    }

    [Fact]
    public void BuildingsOnARoadAreNeighboursAndTheTargetOfTheMapIsNamed()
    {
        var match = new Match(map: map =>
        {
            map.Target = "5,0";
            map.KeyBuild = "9,9";
            map.Boss = 2;
            map.FeatureList = [new("TargetName", "王城")];
        });
        var left = match.Build(0, 0, "house");
        var middle = match.Build(5, 0, "house");
        var right = match.Build(9, 0, "house");
        var far = match.Build(3, 7, "house");
        // Ready works out the neighbours, so it follows the buildings and the road. This one road
        // passes through the middle building and links all three.
        match.Road(0, 0, 9, 0).Logic.Ready();
        // The long road stays beside its two halves.
        Assert.Equal([right, middle], left.Builds);
        Assert.Equal([right, left], middle.Builds);
        Assert.Empty(far.Builds);
        // A path lists stops, not cells: two for each of these, 4 together, although the ends lie
        // 5 and 9 cells apart.
        Assert.Equal(
            ("王城", null, 4),
            (
                middle.ShowName,
                match.Logic.keyBuild,
                match.Roads.FindPath(new(0, 0), new(5, 0)).Length + match.Roads.FindPath(new(0, 0), new(9, 0)).Length
            )
        );
    }

    /// <summary>
    /// Plays the same match from seed 5 twice without a view and once with one that throws on each
    /// call. Neither the view nor its exceptions may change the simulation or its random draws.
    /// </summary>
    [Fact]
    public void PeersStayInSyncWhateverTheirViewsDo()
    {
        List<string> Play(CoreMapHandle? view)
        {
            var match = new Match(
                seed: 5,
                map: map => map.MapConfig = new() { StartBuffEnabled = true, StartBuffPool = [1, 2, 3] }
            );
            match.Logic.SetTransfer(view);
            GamePlayer[] sides =
            [
                match.Logic.MakePlayer(1, 0),
                match.Logic.MakeAi(2, 0, 0, AiMode.Easy),
                match.Logic.MakeNpc(99, 0, true),
            ];
            // A grid of 5 by 4, six cells apart, dealt to the sides in turn; the first three are
            // halls, one for each side.
            for (var i = 0; i < 20; i++)
                match.Build(i % 5 * 6, i / 5 * 6, i < 3 ? "hall" : "house", sides[i % 3], troops: i);
            for (var i = 0; i < 4; i++)
                match.Road(0, 6 * i, 24, 6 * i).Road(6 * i, 0, 6 * i, 18);
            for (var i = 0; i < 3; i++)
            {
                var area = match.Logic.MakeArea();
                area.OpenWaitTime = 1000;
                area.OpenSustainedTime = 600;
                area.EndTime = 20000 * i;
                match.Logic.CreateArea(area);
            }
            match.Logic.Ready();
            var states = new List<string>();
            match.Run(
                600 * 200,
                frame =>
                {
                    // Recomputing a side's abilities draws its start buff again.
                    match.Logic.RefreshPlayer(sides[frame % 3]);
                    // 600 frames of 200 each, sampled every tenth, give the 60 states expected
                    // below.
                    if (frame % 10 == 0)
                        states.Add($"{match.Logic.ComputeStateHash()} {match.Logic.LastStateSnapshot}");
                }
            );
            return states;
        }
        using var log = PlatformLog.Capture();
        var states = Play(null);
        Assert.Equal(60, states.Count);
        // Equal lists would prove nothing if the match stood still.
        Assert.True(states.Distinct().Count() > 5);
        Assert.Equal(states, Play(null));
        Assert.Equal(states, Play(System.Reflection.DispatchProxy.Create<CoreMapHandle, BrokenView>()));
        Errors.Expect("no window");
    }

    /// <summary>
    /// DispatchProxy derives a class from this one at run time and routes each interface call to
    /// Invoke, so it must not be sealed.
    /// </summary>
    public class BrokenView : System.Reflection.DispatchProxy
    {
        protected override object Invoke(System.Reflection.MethodInfo? method, object?[]? args) =>
            throw new InvalidOperationException("no window");
    }

    /// <summary>
    /// A match played to 1000 and restarted must then equal a fresh one. Leftovers such as flying
    /// volleys, events or used random numbers would show in the recorded states.
    /// </summary>
    [Fact]
    public void ARestartedReplayGivesTheSameStates()
    {
        static List<string> Play(Match match, int until)
        {
            match.Logic.SetMap(match.Board);
            GamePlayer[] sides = [.. Enumerable.Range(1, 6).Select(identity => match.Side(identity))];
            foreach (var side in sides)
                match.Logic.RefreshPlayer(side);
            var houses = Array.ConvertAll(sides, side => match.Build(2, 3 * side.id, "house", side));
            var troops = match.Troops(4, 2, sides[1], 50);
            match
                .Core.GetModule<EventModule>()!
                .Register(
                    new()
                    {
                        TimeMode = TimeTriggerMode.Periodic,
                        TimeDelay = 400,
                        Text = "Hold on",
                        ActionParams = [],
                    },
                    target: houses[0]
                );
            match.Notices.Clear();
            var states = new List<string>();
            match.Run(
                until,
                frame =>
                {
                    match.Core.GetModule<CenterModule>()!.ExecuteDirect(1, houses[0], troops, [troops]);
                    states.Add($"{match.Logic.ComputeStateHash()} {sides[0].exp} {match.Notices.Count}");
                }
            );
            return states;
        }
        static Match Make()
        {
            var match = new Match(map: map =>
                map.MapConfig = new() { StartBuffEnabled = true, StartBuffPool = [1, 2, 3] }
            );
            match.Tables.GetSkill(1)!.castTime = 1;
            return match;
        }

        // The last volleys are still in flight when the replay restarts.
        var again = Make();
        Play(again, 1000);
        // The clock has to go back as well: Run stops at an absolute time, so from 1000 it would
        // record 10 states up to 3000 instead of 15.
        again.Frames.Init();
        again.Logic.Destroy();
        again.Logic.OnInit();
        Assert.Equal(Play(Make(), 3000), Play(again, 3000));
    }

    /// <summary>
    /// The sent form nests id, action and parameters in an inner array after the index. The frame
    /// form is flat: client, index, id, action as a byte, parameters, result.
    /// </summary>
    [Fact]
    public void CommandsKeepTheirNumbersInBothForms()
    {
        var sent = PlayerAction.FromSent("anna", [3, new object?[] { 2, 12, new object?[] { "1,1", 0.5f } }])!.Value;
        Assert.Equal(
            ("anna", 3, 2, GameAction.Move, ""),
            (sent.clientId, sent.index, sent.id, sent.action, sent.result)
        );
        var frame = sent.ToObject();
        Assert.Equal(["anna", 3, 2, (byte)12], frame[..4]);
        // A result written into a frame is not read back.
        frame[5] = "兵力不足";
        Assert.Equal("", PlayerAction.FromFrame(frame)!.Value.result);
        Assert.Equal(["", 0, 4, (byte)28, null, ""], new PlayerAction(4, GameAction.GiveUp, null).ToObject());

        // In turn: no fields, an index too large for int, an action too large for a byte,
        // parameters that are no array, a client that is no string.
        object?[][] unreadable =
        [
            [],
            ["a", 1L << 40, 2, 12, null],
            ["a", 1, 2, 300, null],
            ["a", 1, 2, 12, "x"],
            [7, 1, 2, 12, null],
        ];
        Assert.All(unreadable, form => Assert.Null(PlayerAction.FromFrame(form)));
        // The second form is tried only if the first gave null, so this passes just when both are
        // refused.
        Assert.Null(PlayerAction.FromSent("a", [1, new object?[] { 2, 12 }]) ?? PlayerAction.FromSent("a", [1, null]));
    }
}

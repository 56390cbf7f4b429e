/*
 * Plays one fixed war and checks it from several sides: no troops vanish, standing orders and
 * areas act without input, the lists hold only live objects, and equal seeds give equal worlds.
 * War builds the match afresh for each run, so no test shares state with another. Some tests
 * advance it with match.Run, while Play feeds frames of 200 ms through match.Frames and lets Notes
 * record the state. NobodyIsLeftBehind is the check made on a world that has already run.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>
/// A match without commands: two sides with standing orders, rebels between them, workshops, an airship and a
/// patrolling firestorm.
/// </summary>
public class WarTests
{
    private const int TenMinutes = 10 * 60 * 1000;

    /// <summary>
    /// Builds both lands with the same layout, so an index means the same role on either side: 0
    /// camp, 1 machine, 2 harbour, 3 and 5 the front houses, 4 the guard. Roads, orders and the
    /// storm below rely on this order, so a building added in the middle of the list would redirect
    /// them all.
    /// </summary>
    private static Match War(int seed = 7)
    {
        var match = new Match(seed, content: true);
        var west = match.Side(1, character: 1);
        var east = match.Side(2, character: 8);
        var rebels = match.Logic.MakeNpc(99, 0, isTarget: true);
        GameBuild[] Land(GamePlayer side, int home, int front, string harbour) =>
            [
                match.Build(home, 12, "camp", side, 50),
                match.Build(home, 2, "machine", side, 20),
                match.Build(home, 22, harbour, side, 20),
                match.Build(front, 4, "house", side, 20),
                match.Build(front, 12, "guard", side, 20),
                match.Build(front, 20, "house", side, 20),
            ];
        GameBuild[] a = Land(west, 2, 10, "hangar");
        GameBuild[] b = Land(east, 32, 24, "shipyard");
        var camp = match.Build(17, 12, "outpost", rebels, 30);
        camp.ActionType = 6;
        camp.characterId = 6;
        foreach (var land in new[] { a, b })
        {
            foreach (var (from, to) in new[] { (0, 1), (0, 2), (0, 4), (1, 3), (2, 5), (3, 4), (4, 5) })
                match.Road(land[from], land[to]);
            match.Road(land[4], camp);
        }
        match.Road(a[3], b[3]).Road(a[5], b[5]).Road(a[2], b[2], kind: 2);
        match.Logic.Ready();
        a[1].machineAutoType = b[1].machineAutoType = GameBuild.MachineAutoType.RandomEnemy;

        // Each side gets its orders through the same indexes, with the lands swapped: index 2 of
        // the west targets index 2 of the east, and the other way round. Both guards aim at the
        // one rebel outpost.
        foreach (var (side, land, foe) in new[] { (1, a, b), (2, b, a) })
        {
            void Order(int from, GameBuild to, string kind, int value) =>
                match.Logic.AutoGoTo(side, land[from].IdProp.Id, to.IdProp.Id, kind, value, null);
            Order(0, land[4], "timer", 50);
            Order(2, foe[2], "timer", 30);
            Order(3, foe[3], "number", 30);
            Order(4, camp, "retain", 25);
            Order(5, foe[5], "number", 1000);
        }

        var storm = match.Logic.MakeArea();
        storm.FormatAreaTemplate(match.Tables.GetAreaTemplate("storm")!);
        storm.MapProp = new(a[3].GetPosition()) { Key = "flames" };
        storm.ActionType = 4;
        // Plan holds the turning points, there and back, while Positions holds the cells of the
        // road for the first leg. The storm therefore begins on a[3], the first point of both.
        storm.MoveProp.Plan = [a[3].GetPosition(), b[3].GetPosition(), a[3].GetPosition()];
        storm.MoveProp.Positions = match.Roads.GetRoad(a[3].GetPosition(), b[3].GetPosition())!;
        storm.MoveProp.Moving = true;
        match.Logic.CreateArea(storm);
        return match;
    }

    [Fact]
    public void TroopCountsBalanceInEveryStep()
    {
        var match = War();
        // The ledger has to be opened before the first step, as its balance is checked from 200 ms
        // onwards. Checking after each single step makes a failure name the step in which the
        // troops went missing.
        var ledger = Ledger.Of(match);
        for (var time = 200; time <= TenMinutes; time += 200)
        {
            match.Run(time);
            Assert.True(ledger.Missing == 0, $"{ledger.Missing} troops are missing at {time}");
        }
        // Without real traffic the balance would hold trivially, so more than 1000 troops must
        // have been made and lost.
        Assert.True(ledger.Made > 1000 && ledger.Lost > 1000);
        Assert.All(match.Logic.BuildList, build => Assert.True(build.BattleProp.Health >= 0));
    }

    [Fact]
    public void StandingOrdersMachinesAndAreasRunWithoutCommands()
    {
        using var log = PlatformLog.Capture();
        var match = War();
        var heard = Listener.On(match);
        match.Run(TenMinutes);
        Assert.True(heard.Count(line => line.EndsWith("Occupy")) > 10);
        Assert.Contains(heard, line => line.EndsWith("Text 超出兵力上限 自动派遣"));
        Assert.DoesNotContain(log.Lines, line => line.Level == Severity.Error);

        // The first airship attacks once, returns and joins its home's garrison.
        var airship = heard.First(line => line.EndsWith("任务完成，立即返航！")).Split(' ')[1];
        // Lines are split at spaces: the second word is the object's id and the third the event.
        // Position lines are dropped and only the event word is kept, so the expected story does
        // not depend on the route or the wording of texts.
        var story = heard
            .Select(line => line.Split(' '))
            .Where(line => line[1] == airship && line[2] != "position")
            .Select(line => line[2]);
        Assert.Equal(
            "Create plan+planIndex+positions Move Stop Skill Text Continue Text plan+planIndex+positions Move status Arrive status Destroy",
            string.Join(' ', story)
        );

        // The storm is still patrolling.
        Assert.True(Assert.Single(match.Logic.AreaList).MoveProp.Moving);
        NobodyIsLeftBehind(match);
    }

    [LongFact]
    public void AfterAnHourTheListsHoldOnlyLiveObjects()
    {
        var match = War();
        match.Run(6 * TenMinutes);
        NobodyIsLeftBehind(match);
    }

    private static void NobodyIsLeftBehind(Match match)
    {
        var onCells = new List<GameUnit>();
        for (var x = 0; x < match.Board.x / 2; x++)
        {
            for (var y = 0; y < match.Board.y / 2; y++)
            {
                var cell = match.Logic.Get(new(x, y))!;
                Assert.All(
                    cell.units,
                    unit => Assert.Equal((true, new Vector2Int(x, y)), (unit.live, unit.GetPosition()))
                );
                onCells.AddRange(cell.units);
            }
        }

        // The loop has shown that each unit on a cell is alive and stands just there. Equal totals
        // then tie the cells to the global list and to the lists of the players, so a unit removed
        // from only one of them shows up.
        Assert.Equal(match.Logic.UnitList.Count, onCells.Count);
        Assert.Equal(match.Logic.UnitList.Count, match.Logic.PlayerList.Sum(player => player.unitList.Count));
    }

    [Fact]
    public async Task TheMatchIsDeterministicAcrossThreads()
    {
        using var log = PlatformLog.Capture();
        var alone = Play(War());
        // Guards the comparison itself: a world that stood still would also equal its twin. More
        // than half of the recorded states must differ.
        Assert.True(alone.Distinct().Count() > alone.Count / 2);
        // Two at once in one process, each with a thread of its own; a third with another seed beside them.
        var one = War();
        var two = War();
        var other = War(seed: 8);
        var wars = await Task.WhenAll(
            new[] { one, two, other }.Select(match => Task.Run(() => Play(match, thread: true)))
        );
        Assert.Equal([alone, alone], wars[..2]);
        Assert.NotEqual(alone, wars[2]);
    }

    /// <summary>The state of the world every two seconds.</summary>
    private static List<string> Play(Match match, bool thread = false)
    {
        // The last frame is 3000, and the loop below includes it. If it stopped one short, Done
        // would not be set and the wait would time out.
        var notes = new Notes(match, TenMinutes / 200);
        match.Frames.Set(notes);
        if (thread)
            match.Frames.OpenThread();
        for (var frame = 0; frame <= TenMinutes / 200; frame++)
            match.Frames.AddFrame(frame, []);
        // The frames may run on another thread, so States is read only after Done is set, when the
        // last state has been added.
        Assert.True(notes.Done.Wait(TimeSpan.FromMinutes(1)));
        match.Core.Destroy();
        return notes.States;
    }

    private sealed class Notes(Match match, int last) : FrameHandle
    {
        public readonly List<string> States = [];
        public readonly ManualResetEventSlim Done = new();

        public void FrameFinish(int frame)
        {
            if (frame % 10 == 0)
            {
                // The hash covers the state in brief, while the list of ids, positions and health
                // shows where two runs part when they differ.
                States.Add(
                    $"{match.Logic.ComputeStateHash()} {string.Join(' ', match.Logic.UnitList.Select(unit => $"{unit.IdProp.Id}:{unit.GetPosition()}:{unit.BattleProp.Health}"))}"
                );
            }

            if (frame == last)
                Done.Set();
        }

        public void Frame(int frame, object?[] data) { }

        public void HandleAction(object?[] data, Action<string>? result) { }

        public void HandleResult(object?[] data, string result) { }
    }
}

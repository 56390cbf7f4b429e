namespace Hexmarch.Tests.Match;

using System.Diagnostics;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>
/// What a frame of the whole battle scene costs the main thread, with and without the HUD, and without the GL driver. The world is that of the
/// view's benchmark: eight sides hold 300 full houses, between which 2,000 units march for ever. Times are printed and
/// never judged: run a Release build with <c>-showLiveOutput</c>.
/// </summary>
public sealed class CrowdMeasures(ITestOutputHelper output) : IDisposable
{
    private const int Units = 2000;
    private const int Sides = 8;
    private const int Columns = 20;
    private const int Rows = 15;
    private const int Apart = 3;
    private const int FramesAStep = 12;
    private const float FrameTime = 1 / 60f;

    private readonly GameDriver _game = InBattle("challenge/12");

    private GameModule Match => _game.Match.GameModule;
    private GameLogicModule Rules => Match.GameLogicModule;

    public void Dispose() => _game.Dispose();

    [LongFact]
    public void TheHudAndTheViewWithTwoThousandUnits()
    {
        SendTroops(BuildHouses());
        // Without fog, every unit in the picture is drawn.
        Global.ViewShow = Global.StatusShow = true;
        BigGameService.single.RefreshElement();
        _game.View.FreeCamera.SetPosition(default);
        for (var frame = 0; frame < 25; frame++)
            MarchOn();
        output.WriteLine($"{_game.Buildings.Count} buildings, {_game.OwnBuildings.Count} of them in the HUD's list");

        // The minimap's land is drawn once, in the first real frame.
        Display.Quality = 0;
        GameWindow.Turn(Stage.Step, FrameTime);
        MeasureDry("view and HUD, opening zoom", _game.View.FreeCamera.normal);
        MeasureDry("view and HUD, widest near zoom", zoom: 3);
        MeasureDry("view and HUD, overview", _game.View.FreeCamera.max);
        _game.Page.state["main"] = false;
        _game.Page.RefreshUI();
        MeasureDry("view alone, widest near zoom", zoom: 3);
        Assert.False(_game.IsOver);
    }

    private void MeasureDry(string what, float zoom)
    {
        _game.View.FreeCamera.SetProcess(zoom);
        using var drawing = new DryDrawing();
        Stage.IsSeen = false;
        Measure(
            what,
            frames: 1200,
            () =>
            {
                Stage.Step(FrameTime);
                drawing.Draw();
            }
        );
    }

    private void Measure(string what, int frames, Action frame)
    {
        for (var i = 0; i < frames / 4; i++)
        {
            if (i % FramesAStep == 0)
                GrowAndEarn(step: i / FramesAStep);
            frame();
        }
        var times = new double[frames];
        var garbage = 0L;
        var calls = 0;
        for (var i = 0; i < frames; i++)
        {
            if (i % FramesAStep == 0)
                GrowAndEarn(step: i / FramesAStep);
            WaitForFrameThread();
            var bytes = GC.GetAllocatedBytesForCurrentThread();
            var start = Stopwatch.GetTimestamp();
            frame();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            garbage += GC.GetAllocatedBytesForCurrentThread() - bytes;
            calls = Math.Max(calls, DryDrawing.DrawCalls);
        }
        Array.Sort(times);
        var units = BigGameService.single.Units.Count;
        output.WriteLine(
            $"{what}: {units} units, up to {calls} draw calls, mean {times.Average():F2} ms, "
                + $"median {times[frames / 2]:F2} ms, 99th percentile {times[frames * 99 / 100]:F2} ms, "
                + $"{garbage / frames} bytes a frame"
        );
        Assert.InRange(units, Units * 0.9, Units * 1.1);
    }

    /// <summary>Keeps the HUD as busy as in a fight: every house changes every two seconds, and experience flows.</summary>
    private void GrowAndEarn(int step) =>
        Match.FrameModule.WithoutFrames(() =>
        {
            Rules.KeepMarching();
            var player = PlayerService.single.GetCurrentPlayer()!;
            foreach (var house in player.buildList.Where((_, index) => index % 10 == step % 10))
            {
                var report = new UpdateResult();
                report.AddField(DefineType.Health, house.BattleProp.Health++);
                Rules.UpdateBuild(house, report);
            }
            for (var hit = 0; hit < 5; hit++)
                Rules.AddExp(player.id, 1, default);
        });

    /// <summary>For one frame of the match.</summary>
    private void MarchOn()
    {
        Match.FrameModule.WithoutFrames(Rules.KeepMarching);
        _game.Play(0.2f);
    }

    /// <summary>A row of houses belongs to one side and has a road of its own.</summary>
    private List<GameBuild>[] BuildHouses()
    {
        var rows = new List<GameBuild>[Rows];
        Match.FrameModule.WithoutFrames(() =>
        {
            // In the first frame the computers have recruited heroes and sent men, whose roads go now.
            _game.Match.GetModule<GameAiModule>()!.scripts.Clear();
            Rules.UnitList.ToList().ForEach(Rules.DestroyUnit);
            Match.RoadModule.Clear();
            for (var row = 0; row < Rows; row++)
            {
                var identity = row % Sides + 1;
                var side = Rules.GetPlayer(identity) ?? Rules.MakePlayer(identity, 0);
                side.account.characterId = side.account.baseLevel = 1;
                var y = ClearRow((row - Rows / 2) * Apart, side);
                var cells = Enumerable
                    .Range(0, Columns)
                    .Select(column => new Vector2Int((column - Columns / 2) * Apart, y));
                rows[row] = [.. cells.Where(cell => Rules.FindBuild(cell) is null).Select(cell => House(cell, side))];
                foreach (var (left, right) in rows[row].Zip(rows[row].Skip(1)))
                    Join(left.GetPosition(), right.GetPosition());
            }
        });
        return rows;
    }

    /// <summary>Finds a row without a capital near this one, and gives the side whatever stands on it.</summary>
    private int ClearRow(int near, GamePlayer side)
    {
        var rows = _game.Buildings.ToLookup(build => build.Offset.Y);
        var y = Enumerable.Range(near, Apart).First(y => rows[y].All(build => build.State.Family != BuildFamily.Base));
        foreach (var build in rows[y])
            _game.HandOver(build, side);
        return y;
    }

    private GameBuild House(Vector2Int cell, GamePlayer owner)
    {
        var house = Rules.MakeBuild().Set(cell);
        house.MapProp.Key = "house";
        house.MapProp.Identity = owner.GetIdentity();
        house.ParentKey = "train";
        house.ParentLevel = 1;
        house.BattleProp.Health = 100_000;
        house.Account = owner.account;
        house.IdProp.Account = owner.id;
        Rules.CreateBuild(house);
        return house;
    }

    private void Join(Vector2Int left, Vector2Int right)
    {
        Vector2Int[] road = [.. Enumerable.Range(left.X, right.X - left.X + 1).Select(x => new Vector2Int(x, left.Y))];
        Match.RoadModule.AddRoad(road, 0);
        Match.RoadModule.AddRoad([.. Enumerable.Reverse(road)], 0);
    }

    private void SendTroops(List<GameBuild>[] rows)
    {
        for (var sent = 0; sent < Units; sent++)
        {
            var row = rows[sent % Rows];
            var column = sent / Rows * 7 % row.Count;
            var from = row[column];
            var goal = row[(column + 3 + sent % 7) % row.Count];
            var troops = 5 + sent % 40;
            Match.FrameModule.WithoutFrames(() => Rules.GoToMove((GameAccount)from.Account!, from, goal, troops, null));
            if (sent % (Units / 100) == 0)
                MarchOn();
        }
    }
}

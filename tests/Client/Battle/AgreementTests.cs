/*
 * Plays matches with the simulation and the view side by side and compares the two again and
 * again. The tests differ in what they do to the match in between: nothing, a catch-up from its
 * record, seeks in a replay, or frames that the view misses. PlayAndCompare moves both on and
 * calls Compare, which first lets the view catch up with the simulation, then checks the lists of
 * things by id and each building and unit in detail. The loops also end when the match does.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using Fog;
using global::Core.Defines;
using global::Game.Basics;
using Hexmarch.Engine;
using Kiv;

/// <summary>What the view shows is what the simulation holds.</summary>
public class AgreementTests : WithMatch
{
    /// <summary>
    /// An upper limit in frames; a match that ends earlier stops the loop.
    /// </summary>
    private const int LongestMatch = 6000;

    private bool IsRunning => Match.Frames.Status == FrameModule.FrameState.Start;

    [Theory]
    [InlineData("match/101", false, false)]
    [InlineData("match/101", true, true)]
    [InlineData("match/301", true, false)]
    [InlineData("official/$12", false, true)]
    [InlineData("match/403", true, false)]
    public void ThroughAWholeMatch(string map, bool thread, bool fog) => PlayToTheEnd(map, thread, fog, LongestMatch);

    public static TheoryData<string> AllMaps => [.. GameMaps.Files];

    /// <summary>
    /// The length of the name picks the mode, so that the maps are spread over both: "match/101"
    /// has 9 characters and runs without the frame thread, "official/$12" has 12 and runs with it.
    /// </summary>
    [LongTheory]
    [MemberData(nameof(AllMaps))]
    public void OnEveryMap(string map) => PlayToTheEnd(map, thread: map.Length % 2 == 0, fog: true, frames: 1500);

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AfterACatchUp(bool thread)
    {
        Watch("match/103", thread, fog: true);
        SeeEverything();
        PlayAndCompare(400);
        // Units must be on their way, or the rebuilt world would have none to compare.
        while (View.Units.Count < 3)
            PlayAndCompare(1);
        var live = (PlayGameCore)Match.Core;
        var record = live.GameModule.RecordModule.GetData();

        // Frames whose reports still wait in the queue when the world is emptied.
        for (var i = 0; i < 30; i++)
            live.Update(0.2f);
        // The frame thread has to be done with its work before the world is taken away.
        WaitForFrames();
        live.DestroyForReplay();
        live.PrepareReplay(record.Length);
        live.GameModule.RecordModule.Load(record);
        // The record is played in portions, and the view steps between them while the world is
        // only partly caught up.
        while (!live.TickReplay(50, out _))
            Stage.Step(0.02f);
        live.FinishReplay();
        Match.WatchFrom(Match.Logic.PlayerList[0]);
        Match.Frames.ContinueFrame();

        // With no units left, their comparison would pass without checking anything.
        Assert.NotEmpty(Match.Logic.UnitList);
        Compare();
        PlayAndCompare(200);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AfterSeeksInAReplay(bool thread)
    {
        Watch("match/102");
        // This live match only supplies the record that the second Watch replays.
        StepUntil(() => Match.Frames.CurrentFrame >= 900);
        Watch("match/102", thread, record: Match.Core.GameModule.RecordModule.GetData());
        SeeEverything();
        // The order matters: forward, back, forward again, and back to the very start. Seek takes
        // milliseconds.
        foreach (var second in (int[])[120, 30, 150, 0])
        {
            Match.Seek(second * 1000);
            Compare();
            PlayAndCompare(60);
        }
    }

    /// <summary>
    /// Whoever comes back after a broken line sees each unit where it is, whatever it has done meanwhile. The missed frames come all at
    /// once and are not shown, or in portions.
    /// </summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(true, true)]
    public void AfterABrokenLine(bool thread, bool inPortions)
    {
        // Which of these a match brings, and when, changes with every card and every building of the game.
        var awaited = new HashSet<string> { "Moving", "Retreating", "halted", "revived" };
        // One match need not bring all that is awaited, so up to five are played, with the seeds 7
        // to 11.
        for (var match = 0; awaited.Count > 0; match++)
        {
            Assert.True(match < 5, $"never met: {string.Join(", ", awaited)}");
            Watch("match/403", thread, fog: true, seed: 7 + match);
            // Each side needs a hero, since "revived" is only met when one has fallen and lives
            // again.
            foreach (var side in Match.Logic.PlayerList)
                side.account.heroMap = new() { [6] = new("6|1|0|0|0|0|0|0") };
            SeeEverything();
            PlayAndCompare(400);
            // Ten gaps at least in each match, even if nothing is awaited any more; further ones
            // only while something is, and the match runs.
            for (var i = 0; i < 10 || (awaited.Count > 0 && IsRunning); i++)
                MissFrames(inPortions, awaited);
        }
    }

    private void MissFrames(bool inPortions, HashSet<string> awaited)
    {
        // Listed before the gap: a lazy query would look only afterwards and miss those who have
        // been revived.
        var fallen = Match.Logic.PlayerList.SelectMany(side => side.heroUnit).Where(hero => !hero.live).ToList();
        if (inPortions)
            PlayInPortions(70);
        else
            PlayUnseen(70);
        // A unit that stands still counts as halted whatever its status says; only a moving one is
        // entered by its status.
        awaited.ExceptWith(Match.Logic.UnitList.Select(unit => unit.MoveProp.Moving ? $"{unit.status}" : "halted"));
        if (fallen.Exists(hero => hero.live))
            awaited.Remove("revived");
        // The end of a match stops the figures at once. The frame thread may have played some frames more by then.
        if (!IsRunning)
            return;
        Compare();
        PlayAndCompare(40, every: 4);
    }

    /// <summary>
    /// Cuts the view off from the simulation, plays on, and joins them again. The view then has to
    /// learn from Refresh alone what has happened.
    /// </summary>
    private void PlayUnseen(int frames)
    {
        var view = Match.Logic.transfer;
        // The units leave the view while the transfer is still there to tell it so.
        Match.Frames.WithoutFrames(() =>
        {
            Match.Logic.RemoveFromView();
            Match.Logic.SetTransfer(null);
        });
        var last = Match.Frames.CurrentFrame + frames;
        while (Match.Frames.CurrentFrame < last && IsRunning)
        {
            Stage.Step(0.2f);
            WaitForFrames();
        }
        // The transfer has to be back before Refresh, or the news would not reach the view.
        Match.Frames.WithoutFrames(() =>
        {
            Match.Logic.SetTransfer(view);
            Match.Logic.Refresh();
        });
    }

    private void PlayInPortions(int frames)
    {
        // The view gets a step only after each fourteenth frame, so 70 frames reach it in five
        // portions.
        for (var i = 1; i <= frames; i++)
        {
            Match.Core.Update(0.2f);
            if (i % 14 != 0)
                continue;
            WaitForFrames();
            Stage.Step(0.02f);
        }
        // The figures run after what they have missed.
        Run(0.2f);
        WaitForFrames();
    }

    private void PlayToTheEnd(string map, bool thread, bool fog, int frames)
    {
        Watch(map, thread, fog);
        SeeEverything();
        PlayAndCompare(frames);

        // Nothing is left over, also of what was only being shown to its end.
        Match.IsHeld = true;
        Match.Frames.WithoutFrames(Match.Logic.Destroy);
        // Gives what is still being shown four seconds to end, while the held match adds nothing
        // new.
        Run(4, frame: 0.1f);
        Assert.Empty(View.Units);
        Assert.Empty(OverlayService.single.overlayItemList);
        Assert.Empty(MiniMapService.single.itemList);
        // IsShown applies to all four types, as the pattern binds tighter than &&. Hidden ones may
        // stay.
        Assert.DoesNotContain(
            Scenes.FindAll<Component>(),
            one => one is BaseElement or SkinBase or OverlayText or FogOfWar && one.IsShown
        );
        // Apart from the two roads named here, a road may remain only if it is hidden or has no
        // points.
        Assert.DoesNotContain(
            Scenes.FindAll<RoadShow>(),
            road =>
                road.SceneObject.Name is not ("Base-seaRoad" or "Base-roadRoad")
                && road.line is { IsShown: true, Points.Count: > 0 }
        );
        // Each cell must have given back its viewers and its units, or a count has gone wrong on
        // the way.
        Match.View.GridTerrain.xyMap!.ForEach(
            (cell, info) => Assert.True(info is { view: 0, unitElements: [] }, $"{info}"),
            center: true
        );
    }

    /// <summary>
    /// Steps go in whole rounds of "every", with one comparison after each, so a call for 1 frame
    /// still takes ten steps.
    /// </summary>
    private void PlayAndCompare(int frames, int every = 10)
    {
        var last = Match.Frames.CurrentFrame + frames;
        while (Match.Frames.CurrentFrame < last && IsRunning)
        {
            for (var i = 0; i < every; i++)
            {
                // With the frame thread on, the frame that this step asks for is played while the view runs.
                Stage.Step(0.2f);
                WaitForFrames();
            }
            Compare();
        }
    }

    /// <summary>
    /// The view runs behind the simulation, so the two can only be compared at a standstill. The
    /// match is held while the stage steps on until both clocks agree, and one more step lets the
    /// view show that moment.
    /// </summary>
    private void Compare()
    {
        WaitForFrames();
        Match.IsHeld = true;
        StepUntil(() => View.Clock.Time == Global.gameTime, frame: 0.05f);
        Run(0.05f);
        Match.IsHeld = false;

        var at = $"frame {Match.Frames.CurrentFrame}";
        // Ids are sorted, because the two lists need not have the same order.
        Assert.Equal(
            Match.Logic.BuildList.Select(build => build.IdProp.Id).Order(),
            View.Builds.Select(build => build.State.Id).Order()
        );
        // The dead may linger on either side for a while, so neither side's are counted.
        Assert.Equal(
            Match.Logic.UnitList.Where(unit => unit.live).Select(unit => unit.IdProp.Id).Order(),
            View.Units.Where(unit => !unit.destroy).Select(unit => unit.State.Id).Order()
        );
        Assert.Equal(
            Match.Logic.AreaList.Select(area => area.IdProp.Id).Order(),
            View.Areas.Select(area => area.State.Id).Order()
        );
        // An item that the view lacks gives null here and fails as well.
        Assert.All(
            Match.Logic.ItemList,
            item => Assert.Equal(item.BattleProp.Health, View.GetItem(item)?.State.Health)
        );
        foreach (var build in Match.Logic.BuildList)
            CompareBuild(build, at);
        foreach (var unit in Match.Logic.UnitList.Where(unit => unit.live))
            CompareUnit(unit, at);
    }

    private static void CompareBuild(GameBuild build, string at)
    {
        var element = View.FindBuild(build.GetPosition())!;
        var where = $"{at}, {build.MapProp.Key} {build.IdProp.Id}";
        var owner = MaterialTools.Get("Build", $"{(Identity)Global.GetIdentity(build)}");
        // The place stands on both sides of the comparison only to be printed when it fails.
        Assert.Equal(
            (where, build.MapProp.Key, owner),
            (where, element.BuildSkin!.key, element.BuildSkin.renderers[0].Materials[0])
        );

        var isOurs = Global.IsView(build.GetIdentity(), build.GetGroup());
        // Our own buildings need a plate, and all do under ViewShow. Others may go without one,
        // and then there is no number to check.
        Assert.True(element.Panel is not null || !(isOurs || Global.ViewShow), $"{where} has no plate");
        if (element.Panel is not { } plate)
            return;
        var guests = plate.otherNum.Active ? int.Parse(plate.otherNumText.Content) : 0;
        var mayCount = Global.StatusShow || isOurs || build.GetIdentity() == 0;
        // Guests have a number of their own on the plate: with a health of 10, groups of 5 in all
        // and 3 guests, the main number is 12.
        var troops = build.BattleProp.Health + build.BattleProp.GroupHealth.Total() - guests;
        Assert.Equal((where, mayCount ? $"{troops}" : "?"), (where, plate.numText.Content));
    }

    private static void CompareUnit(GameUnit unit, string at)
    {
        var element = View.FindUnit(unit.IdProp.Id)!;
        var where = $"{at}, {unit.MapProp.Key} {unit.IdProp.Id}";
        Assert.Equal((where, unit.BattleProp.Health, unit.status), (where, element.State.Health, element.State.Status));
        // The place and the figures are only checked for units on the march.
        if (unit.status is not (GameUnitStatus.Moving or GameUnitStatus.Retreating))
            return;

        // Only the distance on the ground counts, so height is dropped. The figure may be a little
        // more than 1 away from the cell that the simulation has reached.
        var apart = (element.GetRealPosition() - HexCube.FromOffset(unit.GetPosition()).ToPosition()) with { Y = 0 };
        Assert.True(apart.Length() < 1.1f, $"{where} is shown {apart.Length()} from its cell");
        // A unit that the watcher may not see needs neither figures nor a number.
        if (!Global.ViewShow && !Global.IsView(unit.GetIdentity(), unit.GetGroup()))
            return;
        Assert.True(element.UnitSkin.objs is [{ show: true }, ..], $"{where} has no figures");
        Assert.Equal((where, $"{unit.BattleProp.Health}"), (where, element.Panel?.text.Content));
    }
}

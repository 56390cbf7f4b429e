/*
 * Plays raids on the castle with the pointer and checks them on the screen's texts and on
 * Space.Raid. A test opens its own game with InCastle, passes the search and attack phases, clicks
 * entrance cells to send troops and lets time run. PixelOf goes through the camera as it stands at
 * that moment, so a pixel has to be asked for again once the camera has moved.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using static CastleSteps;

public sealed class CastleRaidTests
{
    [Theory]
    [InlineData(GameDriver.English)]
    [InlineData(GameDriver.Chinese)]
    public void ARaidFromBothSidesTakesTheCastle(string language)
    {
        using var game = InCastle(language);
        game.Screenshot("castle-home");
        game.Enter("CASTLE_SEARCH");
        game.Screenshot("castle-scout");
        game.Enter("CASTLE_ATTACK");

        // The entrances take turns, so 15 soldiers go to each side.
        game.SendTroops(30, West, East);
        game.Expect(Localization.Pair(GameDriver.Local("CASTLE_ARMY"), 0));
        game.Run(3);
        game.Screenshot("castle-raid");
        game.ExpectResult("★★★", percent: 100);
        game.Screenshot("castle-result");

        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
    }

    [Fact]
    public void ARaidThroughTheFrontGateIsShotDown()
    {
        using var game = InCastle();
        game.BeginRaid();
        game.Expect("0% destroyed");
        game.SendTroops(30, Front);
        game.PlayUntil(() => Space.Raid.DestroyedPercent > 0, "the fall of a building");
        Assert.False(Space.Raid.Ended);
        game.Expect($"{Space.Raid.DestroyedPercent}% destroyed");
        game.ExpectResult("☆☆☆", percent: 14);
        Assert.Empty(Space.Raid.Troops);
    }

    [Fact]
    public void ARaidThatScattersOverAllEntrancesFailsAndMayBeTriedAgain()
    {
        using var game = InCastle();
        game.BeginRaid();
        game.SendTroops(30, Front, West, East);
        game.PlayUntil(() => Space.Raid.Ended, "the end of the raid", 120);
        game.Expect("CASTLE_RESULT_0");
        game.Screenshot("castle-held");

        game.Click("CASTLE_AGAIN");
        game.Run(0.6f);
        game.Enter("CASTLE_ATTACK");
        Assert.Equal((30, 0), (Space.Raid.Army, Space.Raid.DestroyedPercent));
    }

    [Fact]
    public void OnlyAClickNearAnEntranceSendsATroopAndTimeEndsTheRaid()
    {
        using var game = InCastle();
        game.Enter("CASTLE_SEARCH");
        // Neither this click while scouting, nor the one on the keep, nor the drag that begins at
        // the entrance may cost a soldier; the reserve is read once for all three.
        game.Click(PixelOf(West));
        game.Enter("CASTLE_ATTACK");
        game.Click(PixelOf((0, 0)));
        game.Draw(West, (-8, 1));
        game.Expect("Reserve: 30");

        // One column and one row off West still counts as near.
        game.SendTroops(1, (-9, 5));
        game.Expect("Reserve: 29");
        // Bounds the raid's length from both sides: it still runs after 170 seconds and must end
        // within the next 10.
        game.Play(170);
        Assert.False(Space.Raid.Ended);
        game.ExpectResult("☆☆☆", percent: 7, withinSeconds: 10);
    }

    [Fact]
    public void AHeldPressSendsOneSoldierAfterTheOther()
    {
        using var game = InCastle();
        game.BeginRaid();
        game.Press(PixelOf(West));
        game.Play(1.5f);
        // Between 5 and 15 of the 30 have left after 1.5 seconds.
        Assert.InRange(Space.Raid.Army, 15, 25);
        game.Release();
        var left = Space.Raid.Army;
        game.Play(1);
        Assert.Equal(left, Space.Raid.Army);

        // Whoever pans the map and comes back to the entrance sends nobody.
        var gate = PixelOf(West);
        game.Press(gate);
        game.MoveTo(gate + new Vector2(80, 0));
        game.Frames(2);
        game.MoveTo(gate);
        game.Play(1);
        game.Release();
        Assert.Equal(left, Space.Raid.Army);
    }

    [Fact]
    public void PressesAndTheWheelOnTheInterfaceDoNotReachTheBoard()
    {
        using var game = InCastle();
        game.BeginRaid();
        var counter = game.PlaceOf("Reserve: 30");
        // The eastern entrance comes to lie under the counter.
        Space.freeCamera.SetPosition(Space.freeCamera.GetPoint() + GroundAt(PixelOf(East)) - GroundAt(counter));
        game.Frames(2);
        var zoom = Space.freeCamera.process;

        // Asked for anew after the camera's move, this pixel now lies on the counter.
        game.Click(PixelOf(East));
        game.Scroll(3);
        Assert.Equal(30, Space.Raid.Army);
        Assert.Equal(zoom, Space.freeCamera.process);

        // The same turn of the wheel over the board does zoom, so the equal value above was not
        // due to a wheel without effect.
        game.MoveTo(PixelOf((0, 0)));
        game.Scroll(3);
        Assert.NotEqual(zoom, Space.freeCamera.process);

        static Vector3 GroundAt(Vector2 pixel) => Scenes.Find<CastleUISpace>()!.GetRealPoint(pixel);
    }
}

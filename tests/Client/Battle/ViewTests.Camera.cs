/*
 * Moves the camera, the fingers and the watcher in a running match and measures what comes of it
 * on the screen, in the fog and on the minimap. Nearly all tests begin with Watch, change
 * something through Eye, Match or the input, and let the stage run before they measure, since the
 * view follows only as time passes. The last one draws a fog mask without any match. Input and
 * screen size are shared beyond a single test, so they are put back before the assertions.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core.Defines;
using global::Game.Elements;
using Hexmarch.Engine;
using Kiv;

// What the camera, the fog and the minimap show.
public partial class ViewTests
{
    [Theory]
    [InlineData(0.4f, 0)]
    [InlineData(1.7f, 0)]
    [InlineData(1.7f, 45)]
    [InlineData(3, 100)]
    [InlineData(6, 200)]
    public void AllThatTheCameraSeesLiesInTheAreaOfShownElements(float zoom, float turn)
    {
        Watch();
        Eye.SetProcess(zoom);
        Eye.ChangeRound(turn);
        Run(0.1f);

        var (width, height) = Eye.Camera.PixelSize;
        foreach (var corner in (Vector2[])[new(0, 0), new(width, 0), new(0, height), new(width, height)])
        {
            var ray = Eye.Camera.ToRay(corner);
            // Follows the ray to the height 0: from a height of 10 with a slope of -0.5 the
            // quotient is -20, so the point lies 20 directions ahead.
            var ground = ray.Origin - ray.Direction * (ray.Origin.Y / ray.Direction.Y);
            Assert.True(SystemInput.CheckInArea(ground), $"the corner {corner} shows {ground}");
        }
    }

    [Fact]
    public void TheCameraTravelsWhileTheMatchIsPausedAndStaysOverTheMap()
    {
        Watch();
        // The match stands still from here on, and the camera has to travel all the same.
        Stage.Clock.Scale = 0;
        var start = Eye.GetPoint();
        var goal = new Vector3(5, 0, 3);

        Eye.ToPosition(goal, zoom: 1);
        Run(0.15f);
        // On its way: no longer at the start, but not yet at the goal, so neither a jump nor a
        // standstill passes.
        Assert.InRange(Vector3.Distance(SystemInput.center, goal), 0.5f, Vector3.Distance(start, goal) - 0.1f);
        Run(2);
        Assert.True(Vector3.Distance(SystemInput.center, goal) < 0.01f);
        Assert.Equal(1, Eye.GetProcess(), 3);

        // A place far outside the map is drawn back to its edge in both directions.
        Eye.SetPosition(new(900, 0, -900));
        Assert.True(Vector3.Distance(Eye.GetPoint(), new(Eye.maxWidth, 0, -Eye.maxHeight)) < 0.01f);
    }

    /// <summary>
    /// The fingers start 200 apart. 3 more is too little to zoom. 10 aside turns their line by
    /// about 3 degrees, which is ignored; 40 aside turns it by about 11 and lengthens it by only 4,
    /// so it turns without zooming.
    /// </summary>
    [Theory]
    [InlineData(60, 0, true, false)]
    [InlineData(3, 0, false, false)]
    [InlineData(0, 10, false, false)]
    [InlineData(0, 40, false, true)]
    public void TwoFingersZoomAndTurnOnlyWhenTheyMeanIt(int apart, int aside, bool zooms, bool turns)
    {
        Watch();
        var gestures = Match.View.ScreenHandle;
        gestures.scale = true;
        InputState.FingerDown(0, new(300, 300));
        InputState.FingerDown(1, new(500, 300));
        Controls.Step();
        // The first call sees the fingers where they start, so that the second has something to
        // measure the movement against.
        gestures.HandleMobile();

        InputState.FingerMove(1, new(500 + apart, 300 + aside));
        Controls.Step();
        gestures.HandleMobile();
        InputState.LetGo();
        Controls.Step();
        Controls.Step();

        Assert.Equal((zooms, turns), (SystemInput.si > 0, SystemInput.sr != 0));
    }

    [Theory]
    [MemberData(nameof(GameMapsTests.Files), MemberType = typeof(GameMapsTests))]
    public void TheOverviewShowsAllLandAndEveryNumber(string map)
    {
        Watch(map);
        Match.View.ShowOverview(zoom: 4.5f);
        Run(1.5f, frame: 0.1f);

        // Right of the minimap, above the order bar and below the sides' shares.
        var (low, high) = Match.View.GridTerrain.LandBounds;
        // Parts of the screen from 0 to 1, so the limits below do not depend on its size in
        // pixels.
        var (lowerLeft, upperRight) = (PartOfScreen(low), PartOfScreen(high));
        Assert.True(lowerLeft is { X: > 0.22f, Y: > 0.19f }, $"{lowerLeft}");
        Assert.True(upperRight is { X: < 0.98f, Y: < 0.9f }, $"{upperRight}");
        // Narrow land stands in the middle, clear of the panels that open at the right.
        if (upperRight.X - lowerLeft.X < 0.45f)
            Assert.Equal(0.5f, (lowerLeft.X + upperRight.X) / 2, 0.02f);

        // Plates may touch or overlap a little at their edges; both are made smaller by this
        // before they are compared.
        const float Rim = 3;
        var plates = View.Builds.Select(build => build.Panel!).ToList();
        foreach (var (index, plate) in plates.Index())
        {
            Assert.True(plate.numText.IsShown);
            var bounds = plate.Bounds.Shrunk(Rim);
            // Only the plates before this one are looked at, so each pair is checked once and none
            // against itself.
            Assert.DoesNotContain(plates.Take(index), other => other.Bounds.Shrunk(Rim).Overlaps(bounds));
        }

        Vector2 PartOfScreen(Vector2 ground)
        {
            var (width, height) = Eye.Camera.PixelSize;
            var pixel = Eye.Camera.ToScreen(MathTools.ToVector3(ground));
            return new(pixel.X / width, pixel.Y / height);
        }
    }

    [Fact]
    public void TheFogFollowsWhoeverWatches()
    {
        Watch(fog: true);
        SeeEverything();
        Run(0.3f);
        var ours = Match.Capital;
        var theirs = View.Builds.Single(build => build.State is { Relation: Relation.Enemy, Family: "base" });
        var fog = Eye.FogOfWar!;
        // A lower value means less fog.
        Assert.True(fog.FogAt(ours.GetPosition()) < fog.FogAt(theirs.GetPosition()));
        Assert.Equal((true, false), (ours.IsView(), theirs.IsView()));
        // Heroes strike from three cells away, and no building is to fall to one that nobody sees.
        Assert.All(HexCube.DistanceRange(ours.Offset, 4), cell => Assert.True(View.IsSeen(cell)));

        // The same two buildings are now seen from the other side, and both comparisons must turn
        // round.
        Match.WatchFrom(Match.Logic.PlayerList.Single(side => side.GetIdentity() == theirs.State.IdentityNumber));
        Run(2);
        Assert.True(fog.FogAt(ours.GetPosition()) > fog.FogAt(theirs.GetPosition()));
        Assert.Equal((false, true), (ours.IsView(), theirs.IsView()));
    }

    [Fact]
    public void OurLandStaysClearOfFogWhileTheCameraIsAtTheFarEndOfALargeMap()
    {
        Watch("official/$12", fog: true);
        var home = Match.Capital.GetPosition();

        // Across the middle of the map and four times as far out: a home at (10, 5) puts the
        // centre at (-40, -20).
        Eye.UpdateCenter(new Vector2(home.X, home.Z) * -4);
        Run(1);

        Assert.Equal(0, Eye.FogOfWar!.FogAt(home));
    }

    [Fact]
    public void TheFogCoversAMapThatIsWiderThanItsUsualSquare()
    {
        Watch(fog: true);
        // Clears the fog around itself at one end of the map, while the camera looks at the other,
        // 195 away.
        var farAway = new SceneObject("scout") { Position = new(-95, 0, 0) };
        farAway.Add<Fog.FogOfWar>();

        Eye.SetSize(new Vector2(200, 60));
        Eye.UpdateCenter(new(100, 0));
        Run(1);

        Assert.Equal(0, Eye.FogOfWar!.FogAt(farAway.Position));
        // 25 away from the scout the fog is whole, so the zero above is not just a lack of fog.
        Assert.Equal(1, Eye.FogOfWar.FogAt(new(-70, 0, 0)));
    }

    [Fact]
    public void TheDotsOfTroopsCanBeSeenOnTheMinimapOfTheLargestMap()
    {
        Watch("official/$12");
        StepUntil(() => View.Units.Any(unit => unit.ShowHealth()));

        var dot = View.Units.First(unit => unit.ShowHealth()).mapItem.SceneObject;

        // The size of the dot on the minimap itself: large enough to be seen, small enough not to
        // cover its surroundings.
        Assert.InRange(dot.Scale.X * Match.View.MiniMap.ratio, 3.8f, 11);
    }

    [Fact]
    public void ABoulderCanBeMadeOutInTheOverviewOfTheLargestMap()
    {
        Watch("official/$12");
        var boulder = Match.Logic.MakeItem().Set(default);
        boulder.MapProp.Key = "bigRock";
        boulder.BattleProp.Health = 5;
        Match.Logic.CreateItem(boulder);
        Match.View.ShowOverview(zoom: 4.5f);
        Run(1.5f, frame: 0.1f);

        var disc = Scenes.Find<MapSign>()!.SceneObject.Children.First(child => child.Name == "disc");
        var middle = disc.Position;
        // Half the scale reaches from the middle to the rim, so a radius is measured: 8 to 20
        // pixels, or a disc 16 to 40 wide.
        var rim = middle + new Vector3(disc.Scale.X / 2, 0, 0);
        Assert.InRange(Eye.Camera.ToScreen(rim).X - Eye.Camera.ToScreen(middle).X, 8, 20);
    }

    [Fact]
    public void AVeryWideWindowSeesALimitedWidth()
    {
        Watch();
        var usual = Eye.GetOffsetX(10);
        var screen = SystemInput.screenSize;

        SystemInput.screenSize = new(6000, 1000);
        var wide = Eye.GetOffsetX(10);
        // Put back before the assertion, or a failure would leave the wide screen to later tests.
        SystemInput.screenSize = screen;

        // Wider than usual is allowed, but not in step with a window six times as wide as high.
        Assert.InRange(wide, usual, 100);
    }

    [Fact]
    public void AMaskRevealsItsCellsAroundTheViewersPlaceOnTheGround()
    {
        var drawer = new Fog.SoftwareFogDrawer();
        drawer.Initialise(new(new(32, 32), size: 32));
        drawer.Clear(byte.MaxValue);
        // A mask of 9 by 9 cells, of which the columns 0 to 3, left of the middle one, are
        // visible.
        bool[] leftHalf = [.. Enumerable.Range(0, 9 * 9).Select(i => i % 9 < 4)];

        drawer.Draw(new(new(5, 0, -8), new(4)) { visibleCells = leftHalf });

        // The place (0, 0) is the middle of the 32 by 32 values, so z = -8 is row 8 and x = 5 is
        // column 21. The mask covers the columns 17 to 25: 20 lies in its visible half and is
        // cleared, 22 keeps its fog.
        var row = drawer.GetValues().Slice(8 * 32, 32);
        Assert.Equal((0, 255), (row[20], row[22]));
    }
}

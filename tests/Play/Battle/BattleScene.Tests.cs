/*
 * Brings matches to a chosen moment and checks pixels of screenshots and the state of scene
 * objects. Start opens the window, loads the match through Watch and lets Hurry pass the time
 * undrawn; a test then places the camera through Eye and takes a picture, often with LookFrom.
 * Points found with ToScreen hold only for the camera as it stood then, so they are computed after
 * the camera has moved. The match, BigGameService.single and the flags in Global are shared, so
 * ShowFog changes what later queries see.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Game;
using global::Core.Defines;
using global::Game.Effects;
using global::Game.Elements;
using Hexmarch.Engine;
using Kiv;

public partial class BattleScene
{
    [Fact]
    public void AMatchCanBeReadFromNearAndFar()
    {
        Start("match/101", fog: false, seconds: 75);
        Eye.SetPosition(BusiestPlace());
        Run(0.5f);
        var seen = Screenshot("start", fine: true);
        var plates = BigGameService
            .single.Builds.Where(build => build.Panel is not null && IsOnScreen(build.Panel.body.WorldPoint(default)))
            .ToList();
        Assert.NotEmpty(plates);
        foreach (var build in plates)
        {
            var colour = SideLook.Colour(build.State.Identity, build.State.Relation);
            Assert.True(
                seen.Share(colour, build.Panel!.body.WorldPoint(default), reach: 16) > 0.1f,
                $"the plate of {build.State.Id} does not show its owner"
            );
        }

        LookFrom(0.5f, "near");
        Eye.SetPosition(default);
        LookFrom(3, "far");
        var table = LookFrom(5.2f, "table");
        Assert.True(_match.View.IsTable);
        // A little beside the capital, so that the land is measured and not the building.
        var land = Eye.Camera.ToScreen(_match.Capital.GetPosition() + new Vector3(0, 0, -1.6f));
        var tint = table.At(new(land.X, land.Y));
        Assert.True(tint.R > tint.G && tint.R > tint.B, $"the red player's land looks {tint}");

        var road = RoadService.single.GetRoads(_match.Capital.Offset).Values.MaxBy(cells => cells.Length)!;
        // An army's number would hide it.
        var signs = BigGameService.single.Builds.Concat<CoreElement>(BigGameService.single.Units).ToList();
        // Takes the cell whose nearest building or unit is farthest away. With nearest distances
        // of 1, 4 and 2 it is the second cell.
        var bare = road.Select(cell => HexCube.FromOffset(cell).ToPosition() with { Y = TerrainHeight.Y(cell) })
            .MaxBy(place => signs.Min(sign => Vector3.Distance(sign.GetPosition(), place)));
        var halfway = Eye.Camera.ToScreen(bare);
        // Searches a square of 9 by 9 points, as the road may miss the computed point by a little:
        // 0 is the corner at -4, -4, 40 the middle and 80 the corner at 4, 4.
        var darkest = Enumerable.Range(0, 81).Min(i => table.At(new(halfway.X - 4 + i % 9, halfway.Y - 4 + i / 9)).R);
        Assert.True(darkest < tint.R * 0.85f, $"the road ({darkest}) does not stand out from the land ({tint.R})");
    }

    [Fact]
    public void FogHidesWhatNobodyOfOursSees()
    {
        Start("match/102", fog: true, seconds: 50);
        Eye.SetPosition(_match.Capital.GetPosition() * 0.55f);
        var foggy = LookFrom(2.4f, "fog");
        // The list is fixed while the fog is on. A lazy query would ask IsView again after
        // ShowFog(false) and could lose the very buildings to compare.
        var hidden = BigGameService.single.Builds.Where(build => !build.IsView()).ToList();
        Assert.All(hidden, build => Assert.Null(build.Panel));
        Assert.All(BigGameService.single.Units.Where(unit => !unit.IsView()), unit => Assert.False(unit.IsVisible()));

        ShowFog(false);
        var clear = LookFrom(2.4f, "no-fog");
        var unseen = hidden.Select(ScreenPoint).First(IsOnScreen);
        Assert.True(foggy.At(unseen).G < clear.At(unseen).G * 0.8f);
        // The capital must look alike in both pictures, or a fog that darkens everything would
        // pass as well.
        Assert.True(Seen.IsLike(foggy.At(ScreenPoint(_match.Capital)), clear.At(ScreenPoint(_match.Capital)), 0.04f));

        var enemy = hidden.First(build => build.State is { Relation: Relation.Enemy, Family: "base" });
        Assert.True(foggy.At(MiniMapPoint(enemy)).B < clear.At(MiniMapPoint(enemy)).B * 0.8f);
        var home = MiniMapPoint(_match.Capital);
        Assert.True(Seen.IsLike(foggy.At(home), clear.At(home), 0.04f));
    }

    [Fact]
    public void TheMinimapDrawsItsLandAgainWhenThePictureWasLost()
    {
        Start("match/102", fog: false, seconds: 1);
        var before = LookFrom(2.4f, "minimap");
        var land = _match.View.MiniMap.landCamera!;
        // The camera of the land is off between drawings, so a lost picture does not come back by
        // itself.
        Assert.False(land.IsEnabled);

        // What the engine does to a picture that nobody has shown for some seconds.
        land.Target!.Release();
        // This look only gives the minimap frames in which to notice the loss. The next one is
        // compared.
        LookFrom(2.4f, "minimap");
        var after = LookFrom(2.4f, "minimap");

        var home = MiniMapPoint(_match.Capital);
        Assert.True(Seen.IsLike(before.At(home), after.At(home), 0.04f));
        Assert.False(land.Target.IsEmpty);
    }

    [Fact]
    public void TheMinimapMovesTheCameraAndPlatesKeepUpWithIt()
    {
        // Build reads the language when it loads the texts, so it is set before Start.
        _language = "Chinese";
        Start("official/$12", fog: false, seconds: 100);
        var map = _match.View.MiniMap;
        var enemy = BigGameService.single.Builds.First(build =>
            build.State is { Relation: Relation.Enemy, Family: "base" }
        );
        var marker = MiniMapService.single.itemList.Single(item => item.element == enemy).SceneObject.Position;
        Click(new(marker.X, marker.Y));
        // Height is left out, since only the place on the ground matters.
        Assert.True(Vector3.Distance(enemy.GetPosition() with { Y = 0 }, Eye.GetPoint()) < 0.2f);
        Screenshot("campaign", fine: true);

        // In the very frame in which the camera has moved, or plates would swim over the map.
        InputState.Press(Key.W);
        Frames(5);
        InputState.Release(Key.W);
        // The plate floats above the roof along the camera's up direction, not the world's, so the
        // expected point is built in the same way.
        var clearance = Eye.SceneObject.Up * enemy.Panel!.roofDepth;
        var roof = Eye.Camera.ToScreen(enemy.GetPosition() + Vector3.UnitY * enemy.GetHeight() + clearance);
        Assert.True(Vector3.Distance(roof with { Z = 0 }, enemy.Panel!.SceneObject.Position) < 0.5f);
        Assert.True(map.IsShown);
    }

    [Fact]
    public void ADraggedOrderShowsItsArrowItsRoadAndItsTarget()
    {
        Start("match/101", fog: false, seconds: 1);
        var home = _match.Capital;
        // The third nearest building, as the list without the capital is sorted by distance and
        // counted from 0.
        var target = BigGameService
            .single.Builds.Where(build => build != home)
            .OrderBy(build => Vector3.Distance(build.GetPosition(), home.GetPosition()))
            .ElementAt(2);
        var drag = _match.View.dragSelectNode;
        // Midway between the two, so that the arrow's middle lies near the centre of the picture.
        Eye.SetPosition((home.GetPosition() + target.GetPosition()) / 2);
        drag.Ready(HexCube.FromOffset(home.Offset), home);
        drag.SelectElement(target);
        _match.View.dragSelect.SetSize(2);
        _match.View.dragSelect.SetSprite(Resources.Load<Texture>("icons/Skill/fire-wave.svg"));
        _match.View.dragSelect.Show();
        _match.View.dragSelect.ShowOk(home.GetPosition() + new Vector3(-1, 0, -3.5f));
        Run(0.4f);
        var seen = Screenshot("order", fine: true);

        var middle = Eye.Camera.ToScreen(drag.arrowRenderer.shaft.Points[10]);
        Assert.True(seen.Share(SideLook.OfAttack(), new(middle.X, middle.Y), reach: 2) > 0.8f);
        Assert.Equal((home.Offset, target.Offset), (drag.Roads[0][0], drag.Roads[0][^1]));
        Assert.True(target.BuildSkin!.selectRenderer!.IsShown);

        // Back to the start and out to the same target again: it lights up anew.
        drag.Hide();
        Assert.False(target.BuildSkin.selectRenderer.IsShown);
        drag.SelectElement(target);
        Assert.True(target.BuildSkin.selectRenderer.IsShown && drag.arrowRenderer.shaft.IsShown);
    }

    [Fact]
    public void ACaptureIsNoticed()
    {
        Start("match/101", fog: false, seconds: 0);
        Eye.SetProcess(1);
        // Remembers the unowned buildings at the very start. Later, one of them that is ours must
        // have been captured.
        var free = BigGameService.single.Builds.Where(build => build.State.IdentityNumber == 0).ToList();
        Eye.SetPosition(_match.Capital.GetPosition() * 0.8f);
        Hurry(() => free.Exists(build => build.State.IsSelf));
        var taken = free.First(build => build.State.IsSelf);
        Eye.SetPosition(taken.GetPosition());
        // Short, because the effect must still be shown when it is looked for.
        Run(0.3f);
        Screenshot("capture", fine: true);
        Assert.Contains(
            Scenes.FindAll<CaptureEffect>(),
            effect => effect.IsShown && effect.SceneObject.Position == taken.GetPosition()
        );
    }

    /// <summary>
    /// Stricter than the window itself: at 1600 by 900, X must lie between 300 and 1560 and Y
    /// between 40 and 860.
    /// </summary>
    private static bool IsOnScreen(Vector2 point) =>
        point.X > 300 && point.X < Size.X - 40 && point.Y > 40 && point.Y < Size.Y - 40;

    /// <summary>
    /// The place of the unit with the most units nearer than 6, itself counted. It throws when
    /// there are no units, so the match must have run for a while.
    /// </summary>
    private static Vector3 BusiestPlace()
    {
        var places = BigGameService.single.Units.Select(unit => unit.GetRealPosition()).ToList();
        return places.MaxBy(place => places.Count(other => Vector3.Distance(place, other) < 6));
    }

    /// <summary>
    /// Beside the building's centre, for the camera as it stands now.
    /// </summary>
    private Vector2 ScreenPoint(BuildElement build)
    {
        var point = Eye.Camera.ToScreen(build.GetPosition() + new Vector3(0, 0, -0.9f));
        return new(point.X, point.Y);
    }

    /// <summary>On the building's land, clear of its marker.</summary>
    private Vector2 MiniMapPoint(BuildElement build)
    {
        var map = _match.View.MiniMap;
        // The map is flat: the world's X and Z become its X and Y. A building at (5, 1, 3) gives
        // (7, 3, 0) times the ratio.
        var place = build.GetPosition() + new Vector3(2, 0, 0);
        var point = map.Body.ToWorld(new Vector3(place.X, place.Z, 0) * map.ratio);
        return new(point.X, point.Y);
    }

    private void Start(string file, bool fog, int seconds)
    {
        Open(1600, 900);
        Watch(file, fog);
        // The game time counts in milliseconds, so 75 seconds are 75,000.
        Hurry(() => _match.IsReady && Global.gameTime >= seconds * 1000);
        Run(1.2f);
    }

    /// <summary>In long steps, without drawing.</summary>
    private void Hurry(Func<bool> until)
    {
        Stage.IsSeen = false;
        // The condition is asked before each step, so one that already holds costs no frame. The
        // limit of 5000 steps of 0.1 makes 500 seconds, after which the test fails instead of
        // hanging.
        for (var step = 0; !until(); step++)
        {
            Assert.True(step < 5000, "it does not happen");
            Frame(0.1f);
        }
    }

    private Seen LookFrom(float zoom, string name)
    {
        // The half second lets the view follow the new zoom before the picture is taken.
        Eye.SetProcess(zoom);
        Run(0.5f);
        return Screenshot(name, fine: true);
    }
}

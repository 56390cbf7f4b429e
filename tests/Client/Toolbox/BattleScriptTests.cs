namespace Hexmarch.Tests;

using System.Numerics;
using Fog;
using Game.Scripts;
using Game.Scripts.Panel;
using global::Core.Defines;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>Lines, markers and cameras that battle scenes may carry.</summary>
public sealed class BattleScriptTests : SceneTest
{
    private static readonly Vector2Int[] Road = [new(0, 0), new(0, 1), new(0, 2), new(0, 3)];

    private static readonly Colour _green = new(0, 1, 0),
        _blue = new(0, 0, 1),
        _red = new(1, 0, 0);

    [Theory]
    [InlineData("onward", 0, 6)]
    [InlineData("round a corner", 3, 3)]
    [InlineData("sharply back", 1, 0)]
    public void ARoutesLineGoesRoundTheNextPlaceAndShrinksAsTheUnitWalks(string way, int x, int y)
    {
        var unit = MakeFighter();
        var part = unit.SceneObject.Add<GridPathPart>();
        part.Init(unit);
        var route = MakeRoute();
        route.Init(unit, part);
        part.MoveHexPosition(Road, 0, [Road[0], Road[^1], new(x, y)], 0, 0);

        var corner = Fighter.Cell(0, 3);
        var before = float.MaxValue;
        Run(
            2.9f,
            () =>
            {
                part.OnUpdate();
                var points = route.line.Points;
                Assert.Equal(unit.GetPosition(), points[0]);
                AssertNear(Fighter.Cell(x, y), points[^1]);
                Assert.True(points.Min(point => Vector3.Distance(point, corner)) < 0.7f, $"{way}: passes by the place");
                var length = points.Zip(points.Skip(1), Vector3.Distance).Sum();
                Assert.True(length < before + 0.12f, $"{way}: grows from {before} to {length}");
                before = length;
            }
        );

        part.StopHexPosition(Road[2]);
        Run(FrameTime);
        Assert.Equal([unit.GetPosition(), Fighter.Cell(0, 2)], route.line.Points);
        route.Cancel();
        Assert.Equal((0, true), (route.line.Points.Count, route.end.Active));
        Run(3, part.OnUpdate);
        Assert.Equal((0, false), (route.line.Points.Count, route.end.Active));
    }

    [Theory]
    [InlineData(3, 4, 5)]
    [InlineData(2, 2, 3)]
    [InlineData(1, 2, 9)]
    public void AThirdPointHasTheGivenDistances(float fromB, float fromA, float between)
    {
        var a = new Vector2(1, 1);
        var b = a + between * Vector2.Normalize(new(1, 2));
        var corner = ArrowShow.GetThreePoint(a, b, fromB, fromA, between);
        Assert.Equal(fromA, Vector2.Distance(a, corner), 0.001f);
        // Sides that are too short to meet point at each other.
        Assert.Equal(Math.Max(fromB, between - fromA), Vector2.Distance(b, corner), 0.001f);
    }

    [Fact]
    public void AnArrowFliesToTheEndOfItsArch()
    {
        var show = new SceneObject("show").Add<ArrowShow>();
        show.lineRenderer = new SceneObject("line").Add<Ribbon>();
        show.arrow = new SceneObject("arrow");
        show.SetPositions(Vector3.Zero, new(6, 0, 0));
        var top = show.lineRenderer.Points.MaxBy(point => point.Y);
        AssertNear((show.GetThreePoint(Vector3.Zero, new(6, 0, 0)) + new Vector3(3, 0, 0)) / 2, top);
        show.Make();
        Run(0.3f);
        Assert.True(show.ing);
        Assert.InRange(show.arrow.Position.X, 1.5f, 4.5f);
        Assert.True(show.arrow.Position.Y > 0.1f);
        Run(0.34f);
        Assert.False(show.ing);
        AssertNear(new(6, 0, 0), show.arrow.Position, within: 1.2f);
    }

    [Fact]
    public void ASkillsGuideFollowsItsTargetOrMarksItsRange()
    {
        var guide = new SceneObject("guide").Add<AttackGuide>();
        guide.line = new SceneObject("line").Add<Ribbon>();
        guide.area1 = new("one") { Active = false };
        guide.area2 = new("two") { Active = false };
        var target = MakeFighter(Vector3.UnitX);
        guide.Init(MakeFighter());
        Assert.False(guide.Check());
        guide.Target(target);
        target.MoveTo(new(2, 0, 0));
        guide.OnUpdate();
        Assert.Equal([default, new(2, 0, 0)], guide.line.Points);
        target.Recovery();
        Assert.False(guide.Check());

        guide.Set(new SkillDefine { range = 1 });
        guide.Position(Vector3.One);
        Assert.False(guide.area1.Active, "a skill without a ready time is cast before anybody could look");
        foreach (var range in new[] { 1, 2, 7 })
        {
            guide.Set(new SkillDefine { range = range, readyTime = 1 });
            guide.Position(Vector3.One * range);
            Assert.Equal((range == 1, range != 1), (guide.area1.Active, guide.area2.Active));
        }
        Assert.Equal(new(7), guide.area2.Position);
        Assert.True(guide.Check());
        guide.Clear();
        Assert.False(guide.area2.Active || guide.Check());
    }

    [Theory]
    [InlineData(30, 5, 10)]
    [InlineData(30, 28, 20)]
    [InlineData(30, 17, 17)]
    [InlineData(15, 3, 7)]
    public void TheFollowingMinimapStaysInsideItsMap(int width, float wanted, float x)
    {
        var map = new TargetMiniMap
        {
            fixedSize = true,
            x = width,
            y = width,
        };
        Assert.Equal(new(x, 2, x), map.FormatFullPosition(new(wanted, 2, wanted)));
    }

    [Fact]
    public void MarkersStandOnTheCellsOfTheirRangeOnly()
    {
        var markers = new SceneObject("range").Add<ShowNode>();
        markers.item = new("marker");
        foreach (var (range, count) in new[] { (2, 19), (1, 7) })
        {
            markers.Refresh(new(3, 3), range);
            var shown = markers.SceneObject.Children.Where(marker => marker.Active).ToList();
            Assert.Equal(count, shown.Count);
            Assert.All(shown, marker => Assert.True(markers.In(HexCube.FromPosition(marker.Position).ToOffset())));
        }
        Assert.False(markers.In(new(3, 5)));
        markers.Cancel();
        Assert.DoesNotContain(markers.SceneObject.Children, marker => marker.Active);
    }

    [Fact]
    public void ALinkAndACameraFollowWhatMoves()
    {
        var unit = MakeFighter();
        var link = new SceneObject("link").Add<LinkNode>();
        link.line = new SceneObject("line").Add<Ribbon>();
        link.center = new("centre") { Active = false };
        link.Init(unit);
        link.To(new(4, 0, 0));
        var camera = new SceneObject("camera").Add<FollowCamera>();
        camera.offsetPosition = Vector3.UnitY;
        camera.SetTarget(unit);
        unit.MoveTo(Vector3.UnitZ);
        Run(3);
        Assert.Equal([Vector3.UnitZ, new(4, 0, 0)], link.line.Points);
        AssertNear(new(0, 1, 1), camera.SceneObject.Position, within: 0.01f);

        link.Clear();
        camera.StopFollow();
        unit.MoveTo(Vector3.Zero);
        Run(1);
        Assert.Empty(link.line.Points);
        AssertNear(new(0, 1, 1), camera.SceneObject.Position, within: 0.01f);
    }

    [Theory]
    [InlineData(Relation.Self, "self", "self")]
    [InlineData(Relation.Partner, "partner", "partner")]
    [InlineData(Relation.Enemy, "enemy", "enemy")]
    [InlineData(Relation.None, "none", "enemy")]
    public void FlatAreasAndRoadsWearTheMaterialOfTheirRelation(Relation relation, string area, string road)
    {
        var show = new SceneObject("area").Add<AreaSimpleShow>();
        show.line = show.areaLine = new SceneObject("line").Add<Ribbon>();
        show.mesh = new SceneObject("mesh").Add<MeshRenderer>();
        show.mesh_none = new() { Name = "none" };
        show.mesh_green = new() { Name = "self" };
        show.mesh_blue = new() { Name = "partner" };
        show.mesh_red = new() { Name = "enemy" };
        show.SetRelation(relation);
        Assert.Equal(area, show.mesh.Materials[0]?.Name);

        var way = new SceneObject("road").Add<MapRoadShow>();
        way.line = new SceneObject("line").Add<Ribbon>();
        way.green = show.mesh_green;
        way.blue = show.mesh_blue;
        way.red = show.mesh_red;
        way.SetRelation(relation);
        Assert.Equal(road, way.line.SharedMaterial.Name);
    }

    [Fact]
    public void AnAreaIsCutIntoTrianglesEarByEar()
    {
        Vector3[] corner = [new(0, 0, 0), new(2, 0, 0), new(2, 0, 1), new(1, 0, 1), new(1, 0, 2), new(0, 0, 2)];
        var sizes = Polygons
            .Triangulate(corner)
            .Chunk(3)
            .Select(ear => Vector3.Cross(corner[ear[2]] - corner[ear[0]], corner[ear[1]] - corner[ear[0]]).Y / 2)
            .ToList();
        Assert.Equal((4, 3), (sizes.Count, sizes.Sum()));
        Assert.All(sizes, size => Assert.True(size > 0));

        Assert.Empty(Polygons.Triangulate([.. corner.Reverse()]));
        Assert.Empty(Polygons.Triangulate(corner[..2]));
        Assert.True(Polygons.PointInTriangle(new(1, 0), Vector2.Zero, new(2, 0), new(0, 2)), "on an edge");
    }

    [Fact]
    public void FogIsDrawnAtAPartOfTheScreensSizeWhileItIsShown()
    {
        var model = new SceneObject("fog").Add<FogOfWarModel>();
        model.SceneObject.Add<Camera>().Target = new(80, 40);
        var camera = model.targetCamera = new SceneObject("camera").Add<Camera>();
        model.ratio = 0.5f;
        Run(2 * FrameTime);
        Assert.Equal((40, 20, true), (camera.Target!.Width, camera.Target.Height, camera.IsEnabled));
        Assert.Same(camera.Target, model.texture);
        model.SceneObject.Active = false;
        Assert.Equal((null, false), (camera.Target, camera.IsEnabled));
    }

    [Fact]
    public void APlateShowsTheDetailsThatItsTemplateHasAPlaceFor()
    {
        var plate = new SceneObject("plate").Add<BuildPanel>();
        plate.SetNumber(3);
        plate.SetUpgradable(true);
        plate.SetUnitList(Json.List());

        plate.numberText = new SceneObject("number") { Active = false }.Add<Text>();
        plate.upgradable = new("upgradable");
        var row = new SceneObject("row").Add<NodeHelper>();
        var units = new SceneObject("units").Add<ListHelper>();
        units.item = row.SceneObject;
        plate.unitHelper = units;
        plate.SetNumber(12);
        plate.SetUpgradable(false);
        plate.SetUnitList(Json.Parse("[{}, {}]"));
        Assert.Equal(
            ("12", true, false),
            (plate.numberText.Content, plate.numberText.IsShown, plate.upgradable.Active)
        );
        Assert.Equal(2, units.total);
    }

    private static MoveNode MakeRoute()
    {
        var route = new SceneObject("route").Add<MoveNode>();
        route.line = new SceneObject("line").Add<Ribbon>();
        route.end = new("end");
        route.green = _green;
        route.blue = _blue;
        route.red = _red;
        route.SetRelation(Relation.Partner);
        Assert.Equal(_blue, route.line.Material.Colour);
        return route;
    }
}

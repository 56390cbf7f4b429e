/*
 * Checks meshes and what shows them: smoothed normals, merged blocks, joints of roads, the
 * camera's mapping to the screen and back, and the motions of AnimationPlayer. Expected values are
 * worked out by hand from small shapes, or come from going there and back. Only the motion test
 * lets time pass, a tenth of a second for one Step.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

public class ModelTests : StageTest
{
    /// <summary>
    /// The pairs fit rounding to thousandths with ties to the even one: 0.5 goes down to 0, 1.5 up
    /// to 2.
    /// </summary>
    [Theory]
    [InlineData(0.0004f, 0)]
    [InlineData(0.0005f, 0)]
    [InlineData(0.0015f, 0.002f)]
    public void CornersAtOnePlaceCountAsOne(float a, float b) =>
        Assert.Equal(SmoothNormalBaker.HashPosition(new(b, 0, 0)), SmoothNormalBaker.HashPosition(new(a, 0, 0)));

    /// <summary>
    /// Two normals share one place, the first pointing up. Opposite ones add up to zero, which must
    /// stay zero and not turn into NaN; at 90 degrees a limit of 60 leaves the first as it was, and
    /// 91 gives (1, 1, 0) / √2.
    /// </summary>
    [Theory]
    [InlineData(0, -1, 0, 180, 0, 0, 0)]
    [InlineData(1, 0, 0, 60, 0, 1, 0)]
    [InlineData(1, 0, 0, 91, 0.7071068f, 0.7071068f, 0)]
    public void NormalsJoinOnlyWithinTheAngle(float x, float y, float z, float angle, float ex, float ey, float ez)
    {
        var mesh = new Mesh();
        mesh.Positions.AddRange([default, default]);
        mesh.Normals.AddRange([Vector3.UnitY, new(x, y, z)]);
        SmoothNormalBaker.Bake(mesh, angle);
        Assert.True(mesh.Normals[0].IsNear(new(ex, ey, ez)), $"{mesh.Normals[0]}");
    }

    [Fact]
    public void ASmoothedObjectLeavesItsLikesAsTheyWere()
    {
        var template = new SceneObject("crate");
        template.Add<Model>().Shapes = [new Box()];
        var smooth = template.Clone();
        // Clones share the template's mesh, so the baker has to give its object a mesh of its own
        // before it changes normals.
        smooth.Add<SmoothNormalBaker>();

        var mesh = template.Get<Model>()!.Mesh!;
        Assert.NotSame(mesh, smooth.Get<Model>()!.Mesh);
        Assert.Same(mesh, template.Clone().Get<Model>()!.Mesh);
        Assert.Contains(mesh.Normals, normal => normal == Vector3.UnitY);
        Assert.DoesNotContain(smooth.Get<Model>()!.Mesh!.Normals, normal => normal == Vector3.UnitY);
    }

    [Fact]
    public void ACombinedChunkLooksTheSameInAsManyPiecesAsItHasMaterials()
    {
        var chunk = new SceneObject("chunk") { LocalPosition = new(10, 0, 0), LocalAngles = new(0, 90, 0) };
        Material stone = new();
        Material wood = new();
        for (var i = 0; i < 6; i++)
        {
            var block = new SceneObject("block", chunk) { LocalPosition = new(i, 0, 0) }.Add<Model>();
            block.Shapes = [new Box()];
            block.Material = i % 2 == 0 ? stone : wood;
        }
        chunk.Add<MeshCombiner>().Combine();

        var shown = chunk.FindAll<MeshRenderer>().Where(one => one.IsShown).ToList();
        Assert.Equal([stone, wood], shown.Select(one => one.Materials[0]));
        // Three stone blocks of 12 triangles with 3 corners each. They stand at 0, 2 and 4, so the
        // centre is 2 in the chunk's own space, whatever its place and turn.
        Assert.Equal(3 * 12 * 3, shown[0].Mesh!.Triangles.Count);
        Assert.True(shown[0].Mesh!.Bounds.Centre.IsNear(new(2, 0.5f, 0)));
    }

    [Fact]
    public void NoGrassShowsBetweenThreeJoinedPiecesOfRoad()
    {
        // The second cell lies away from the viewer of the first, the third one to the right of both.
        var apart = MathF.Sqrt(3) / 2;
        Vector3 second = new(0, 0, apart);
        Vector3 third = new(0.75f, 0, apart / 2);
        var roads = new Mesh();
        // Sides are degrees from +Z towards +X, and each pair points at the two other cells: from
        // the first, the second lies at 0 and the third at 60.
        new Way { Sides = [0, 60] }.AddTo(roads);
        new Way { Sides = [120, 180], Position = second }.AddTo(roads);
        new Way { Sides = [240, 300], Position = third }.AddTo(roads);

        var between = (second + third) / 3;
        foreach (var corner in (ReadOnlySpan<Vector3>)[Vector3.Zero, second, third])
        {
            for (var t = 0f; t < 0.6f; t += 0.05f)
                Assert.True(IsCovered(Vector3.Lerp(between, corner, t)), $"a hole at {t} of the way to {corner}");
        }

        bool IsCovered(Vector3 place) => roads.Triangles.Chunk(3).Any(face => IsInside(place, face));

        bool IsInside(Vector3 place, int[] face)
        {
            var (a, b, c) = (roads.Positions[face[0]], roads.Positions[face[1]], roads.Positions[face[2]]);
            return IsRightOf(a, b, place) && IsRightOf(b, c, place) && IsRightOf(c, a, place);
        }

        // Positive Y means the place lies right of the edge seen from above, so a face wound the
        // other way covers nothing inside it. The tolerance lets places on a shared edge count.
        static bool IsRightOf(Vector3 from, Vector3 to, Vector3 place) =>
            Vector3.Cross(to - from, place - from).Y >= -0.00001f;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ARayThroughAScreenPointPassesWhatIsSeenThere(bool orthographic)
    {
        var camera = new SceneObject("camera")
        {
            LocalPosition = new(3, 9, -4),
            LocalAngles = new(40, 25, 0),
        }.Add<Camera>();
        camera.IsOrthographic = orthographic;
        foreach (var place in (ReadOnlySpan<Vector3>)[new(3, 0, 4), new(-2, 1, 6), new(9, 0, 1)])
        {
            var on = camera.ToScreen(place);
            var hit = camera.ToRay(on.AsVector2()).MeetsGround(place.Y)!.Value;
            Assert.True((hit - place).Length() < 0.001f, $"{place} became {hit}");
            Assert.True(on.Z > 0);
        }
        Assert.True(camera.ToScreen(new(3, 20, -20)).Z < 0);
    }

    [Fact]
    public void AMotionCallsAtItsMomentAndGivesWayToTheNext()
    {
        var figure = new SceneObject("knight");
        var player = figure.Add<AnimationPlayer>();
        player.Motions =
        [
            new() { Name = "Idle" },
            new()
            {
                Name = "Attack",
                Length = 1,
                Loops = false,
                Calls = nameof(Sword.Strike),
                CallsAt = 0.5f,
                Then = "Idle",
            },
            new() { Name = "Run", When = "running" },
            new() { Name = "Die", Loops = false },
        ];
        var sword = figure.Add<Sword>();

        // Steps of 0.1 s: 0.4 is before the call at 0.5, 0.6 just after it, and 1.2 past the
        // length of 1, where Then takes over.
        player.Play("Attack");
        Step(4);
        Assert.Equal((0, "Attack"), (sword.Strikes, player.Current));
        Step(2);
        Assert.Equal(1, sword.Strikes);
        Step(6);
        Assert.Equal((1, "Idle"), (sword.Strikes, player.Current));

        player.SetFlag("running", true);
        Assert.Equal("Run", player.Current);
        player.SetFlag("running", false);
        player.Play("Fly");
        Assert.Equal("Idle", player.Current);
        // Without Then, a motion that does not loop stays current after its end.
        player.Play("Die");
        Step(30);
        Assert.Equal("Die", player.Current);
    }

    /// <summary>
    /// Strike is reached by its name alone, on a component added after Motions was set.
    /// </summary>
    public class Sword : Component
    {
        public int Strikes { get; private set; }

        public void Strike() => Strikes++;
    }
}

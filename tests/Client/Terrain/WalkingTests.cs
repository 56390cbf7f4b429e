/*
 * Tests navigation meshes that belong to terrains: they appear when built, go with their terrain,
 * and carry walkers while they are rebuilt. Building is asynchronous and moves on only as frames
 * run, so the tests start a build and pass its task to Await, which runs frames until it is done.
 * CanWalk then asks the shared Ground for a short way, and the longer tests add up how far the
 * walkers come from frame to frame.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Game.Scripts;
using Game.Scripts.Helper;
using Hexmarch.Engine;
using Hexmarch.Title;
using Kiv;

/// <summary>Terrains with their own navigation meshes, and who walks there.</summary>
public sealed class WalkingTests : SceneTest
{
    private readonly List<Vector3> _way = [];

    [Fact]
    public void ATerrainThatGoesTakesOnlyItsOwnMeshAway()
    {
        var old = MakeTerrain(new(0, 0, 0));
        // The floors reach 4 to each side, from -4 to 4 and from 26 to 34, so neither mesh can
        // answer for the other.
        var young = MakeTerrain(new(30, 0, 0));
        Await(old.BuildNav());
        Await(young.BuildNav());
        Assert.True(CanWalk(0));
        Assert.True(CanWalk(30));
        old.SceneObject.Destroy();
        // The mesh goes in the frame after Destroy, while Hide further down must work without a
        // frame in between.
        Run(FrameTime);
        Assert.False(CanWalk(0));
        Assert.True(CanWalk(30));

        young.Hide();
        Assert.False(CanWalk(30));
        // Moved while hidden and not built again: Show has to put the mesh where the terrain is
        // now.
        young.SceneObject.Position = new(60, 0, 0);
        young.Show();
        Assert.True(CanWalk(60));

        var building = young.UpdateNavMesh();
        // The build has been started but not awaited when the terrain is hidden. Once it ends, it
        // must not bring the mesh of a hidden terrain back.
        young.Hide();
        Await(building);
        Assert.False(CanWalk(60));
    }

    /// <summary>Five rocks follow the walker about, while the mesh is rebuilt again and again.</summary>
    [Fact]
    public void AWandererGoesRoundRocksThatComeAndGo()
    {
        var terrain = MakeTerrain<AutoNavMesh>(new(0, 0, 0), size: 12);
        var walker = new SceneObject("walker").Add<RandomMoveHelper>();
        var agent = walker.SceneObject.Add<CrowdAgent>();
        agent.radius = 0.15f;
        (walker.x, walker.y) = (6, 6);
        terrain.target = walker.SceneObject;
        terrain.radius = 6;
        // The rock is only a pattern to copy from, so it is inactive and stands outside the
        // terrain, where Rocks does not count it.
        terrain.Cube = new SceneObject("rock") { Active = false };
        var (rock, _, _) = Floors.Box(new(-0.5f, 0, -0.5f), new(0.5f, 1, 0.5f));
        terrain.Cube.Add<MeshRenderer>().Mesh = rock;

        // Later meshes may take as many frames as they like.
        Await(terrain.BuildNav());
        var length = 0f;
        for (var i = 0; i < 400; i++)
        {
            var before = walker.SceneObject.Position;
            Run(FrameTime);
            // Summed frame by frame, as a walker that wanders may end close to where it began.
            length += Vector3.Distance(before, walker.SceneObject.Position);
        }
        Assert.True(length > 5, $"it walked {length}");
        // One that stays too far behind is taken away, and the next one needs a few frames to find its place.
        for (var i = 0; i < 200 && Rocks() < 5; i++)
            Run(FrameTime);
        Assert.Equal(5, Rocks());

        int Rocks() =>
            terrain.SceneObject.GetFromChildren<MeshRenderer>().Count(one => one.SceneObject.Name != "floor");
    }

    [Fact]
    public void PeopleStrollAboutTheTitlesIslandAndKeepOffTheSea()
    {
        var board = new SceneObject("board");
        board.Add<TitleBoard>();
        var people = board.GetFromChildren<Stroller>();
        var walked = people.ToDictionary(one => one, _ => 0f);
        Await(board.Get<TerrainBase>()!.UpdateNavMesh());
        Run(0.1f);
        // 600 steps of 0.1 are one minute. The upper limit of 20 on the average below also catches
        // people who leap instead of walking.
        for (var i = 0; i < 600; i++)
        {
            var before = people.ConvertAll(one => one.SceneObject.Position);
            Run(0.1f);
            foreach (var (one, place) in people.Zip(before))
            {
                walked[one] += Vector3.Distance(place, one.SceneObject.Position);
                // Checked after each step and not just at the end, so that a short stray onto the
                // sea fails too.
                Assert.True(Ground.FindNearest(one.SceneObject.Position, 0.1f, out _), $"{one.SceneObject.Position}");
            }
        }
        // One of them may rest for most of the minute.
        Assert.InRange(walked.Values.Average(), 1, 20);
    }

    /// <summary>Work that is awaited goes on in a frame.</summary>
    private static void Await(Task task)
    {
        // Blocking on the task instead would stop the very frames that it needs to go on.
        while (!task.IsCompleted)
            Run(FrameTime);
    }

    /// <summary>
    /// The way crosses the middle of the terrain at x, from one unit left of it to one unit right.
    /// Only whether there is one counts; the list is reused and its points are not read.
    /// </summary>
    private bool CanWalk(float x) => Ground.FindPath(new(x - 1, 0, 0), new(x + 1, 0, 1), _way);

    private static TerrainBase MakeTerrain(Vector3 place) => MakeTerrain<TerrainBase>(place, size: 4);

    private static T MakeTerrain<T>(Vector3 place, float size)
        where T : TerrainBase, new()
    {
        var terrain = new SceneObject("terrain") { Position = place };
        var floor = new SceneObject("floor", terrain);
        // The box is given around the terrain's own origin, and as a child it goes along when the
        // terrain is placed or moved.
        floor.Add<MeshRenderer>().Mesh = Floors.Box(new(-size, 0, -size), new(size, 0, size)).Mesh;
        floor.Add<TerrainMesh>();
        return terrain.Add<T>();
    }
}

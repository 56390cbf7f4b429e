namespace Hexmarch.Tests;

using System.Numerics;
using Game.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// The maps of the game as a player finds them when his match begins. Drag pans, the wheel zooms, the right button
/// turns, the space bar shows the next map.
/// </summary>
public class GroundScene : TestScene
{
    private Pilot _pilot = null!;
    private int _shown;
    private GridTerrain? _terrain;

    protected override void Build()
    {
        Palette.Use();
        _pilot = Pilot.Start();
        _pilot.Farthest = 120;
        Show(GameMaps.Files[0]);
    }

    protected override void Frame(float seconds)
    {
        if (Controls.Pressed(Key.Space))
            Show(GameMaps.Files[++_shown % GameMaps.Files.Length]);
        base.Frame(seconds);
    }

    private List<(Vector3 Place, int Side)> Show(string file)
    {
        _terrain?.SceneObject.DestroyNow();
        _terrain = Templates.Find("Terrain/ground")!.Clone().Get<GridTerrain>()!;
        var map = GameMaps.Read(file);
        _terrain.SetData(map);
        _terrain.Render();

        var buildings = new List<(Vector3, int)>();
        foreach (var thing in GameMaps.Things(map))
        {
            if (_terrain.xyMap!.Get(MathTools.ToVector2(thing["offset"].Text), center: true) is not { } cell)
                continue;
            var row = GameCoreManager.single.GetElement(thing["id"].Int)!;
            var model =
                row.Type == "Builds"
                    ? $"models/buildings/{GameCoreManager.single.GetBuild(row.DataId)!.Key}"
                    : $"Create/Elements/{row.Key}";
            var shown = Templates
                .Find(model)!
                .Clone(cell.position, EulerAngles.ToRotation(new(0, cell.angle, 0)), _terrain.SceneObject);
            if (row.Type != "Builds")
                continue;
            var side = Math.Max(thing["detail"]["identity"].Int, thing["detail"]["defaultIdentity"].Int);
            Owners.Give(shown, side);
            buildings.Add((cell.position, side));
        }
        return buildings;
    }

    [Fact]
    public void EachMapIsAPlaceToPlayOn() =>
        LookAt("single/1", "match/101", "match/102", "match/103", "match/403", "official/$12");

    /// <summary>From far away the camera shows other layers; the country stays.</summary>
    [Fact]
    public void TheOverviewShowsLandAndSea()
    {
        Open(1200, 700);
        Show("match/101");
        _pilot.Distance = 44;
        Run(0.1f);
        var near = Screenshot("overview");
        Camera.Main!.Sees = Layers.Mask(3, 6, 7, 8);
        var far = Screenshot("overview-far");
        foreach (var point in (Vector2[])[new(60, 60), new(1100, 350), new(600, 500), new(500, 250)])
        {
            Assert.True(
                Seen.IsLike(near.At(point), far.At(point), 0.2f),
                $"{near.At(point)} became {far.At(point)} at {point}"
            );
        }
    }

    [LongFact]
    public void SoAreAllOthers() => LookAt(GameMaps.Files);

    /// <summary>From above, and as a player sees his seat.</summary>
    private void LookAt(params string[] maps)
    {
        Open(1600, 900);
        foreach (var file in maps)
        {
            var buildings = Show(file);
            var reach = buildings.Max(one => Math.Max(MathF.Abs(one.Place.X) * 0.6f, MathF.Abs(one.Place.Z)));
            _pilot.Target = new(0, 0, -reach * 0.12f);
            _pilot.Distance = reach * 3.1f + 8;
            _pilot.Pitch = 60;
            Run(0.1f);
            Screenshot(file.Replace('/', '-'), fine: true);
            _pilot.Target = buildings.Find(one => one.Side == 1).Place;
            _pilot.Distance = 13;
            _pilot.Pitch = 52;
            Run(0.1f);
            Screenshot($"{file.Replace('/', '-')}-near", fine: true);
        }
    }
}

namespace Hexmarch.Tests;

using System.Numerics;
using Game.Defines;
using Kiv;
using MessagePack;

/// <summary>
/// The maps of the game as a player finds them when his match begins. Drag pans, the wheel zooms, the right button turns, the
/// space bar shows the next map.
/// </summary>
public class GroundScene : TestScene
{
    private static readonly string[] Maps =
        [.. new[] { "single", "match", "official" }.SelectMany(folder => Directory.EnumerateFiles(Path.Combine(Machine.ContentFolder, folder)).Order(StringComparer.Ordinal)).Select(file => Path.GetRelativePath(Machine.ContentFolder, file))];

    private int _shown;
    private GridTerrain? _terrain;

    protected override void Build()
    {
        ContentFiles.Use();
        if (GameCoreManager.single.GetElementList().Count == 0) GameCoreManager.single.OnInit();
        Resources.AddFolder(Machine.ContentFolder);
        var camera = SmallMap.Eye(default, 50);
        camera.IsMain = true;
        camera.SceneObject.Add<Pilot>().Farthest = 120;
        Show(Maps[0]);
    }

    protected override void Frame(float seconds)
    {
        if (Controls.Pressed(Key.Space)) Show(Maps[++_shown % Maps.Length]);
        base.Frame(seconds);
    }

    private List<(Vector3 Place, int Side)> Show(string file)
    {
        _terrain?.SceneObject.DestroyNow();
        _terrain = Templates.Find("Terrain/ground")!.Clone().Get<GridTerrain>()!;
        var map = SavedMap.Read(File.ReadAllBytes(Path.Combine(Machine.ContentFolder, file)));
        _terrain.SetData(map);
        _terrain.Render();

        var buildings = new List<(Vector3, int)>();
        foreach (var thing in MessagePackSerializer.Deserialize<string[]>(PackedBytes.Unpack(map["info"])).Select(text => Json.Parse(text)))
        {
            if (_terrain.xyMap!.Get(MathTools.ToVector2(thing["offset"].Text), center: true) is not { } cell) continue;
            var row = GameCoreManager.single.GetElement(thing["id"].Int)!;
            var model = row.Type == "Builds" ? $"models/buildings/{GameCoreManager.single.GetBuild(row.DataId)!.Key}" : $"Create/Elements/{row.Key}";
            var shown = Templates.Find(model)!.Clone(cell.position, EulerAngles.ToRotation(new(0, cell.angle, 0)), _terrain.SceneObject);
            if (row.Type != "Builds") continue;
            var side = Math.Max(thing["detail"]["identity"].Int, thing["detail"]["defaultIdentity"].Int);
            Owners.Give(shown, side);
            buildings.Add((cell.position, side));
        }
        return buildings;
    }

    [Fact]
    public void EachMapIsAPlaceToPlayOn() => LookAt("single/1", "match/101", "match/102", "match/103", "official/$202", "official/$12");

    /// <summary>From far away the camera shows other layers; the country stays.</summary>
    [Fact]
    public void TheOverviewShowsLandAndSea()
    {
        Open(1200, 700);
        Show("match/101");
        Scenes.Find<Pilot>()!.Distance = 44;
        Run(0.1f);
        var near = Screenshot("overview");
        Camera.Main!.Sees = Layers.Mask(3, 6, 7, 8);
        var far = Screenshot("overview-far");
        foreach (var point in (Vector2[])[new(60, 60), new(1100, 350), new(600, 500), new(500, 250)])
            Assert.True(Seen.IsLike(near.At(point), far.At(point), 0.2f), $"{near.At(point)} became {far.At(point)} at {point}");
    }

    [LongFact]
    public void SoAreAllOthers() => LookAt(Maps);

    /// <summary>From above, and as a player sees his seat.</summary>
    private void LookAt(params string[] maps)
    {
        Open(1600, 900);
        var pilot = Scenes.Find<Pilot>()!;
        foreach (var file in maps)
        {
            var buildings = Show(file);
            var reach = buildings.Max(one => Math.Max(MathF.Abs(one.Place.X) * 0.6f, MathF.Abs(one.Place.Z)));
            (pilot.Target, pilot.Distance, pilot.Pitch) = (new(0, 0, -reach * 0.12f), reach * 3.1f + 8, 60);
            Run(0.1f);
            Screenshot(file.Replace('/', '-'), fine: true);
            (pilot.Target, pilot.Distance, pilot.Pitch) = (buildings.Find(one => one.Side == 1).Place, 13, 52);
            Run(0.1f);
            Screenshot($"{file.Replace('/', '-')}-near", fine: true);
        }
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Photographs a saved map from above. The map is built, drawn once and taken away within the call.</summary>
public static class MapCamera
{
    private const int Width = 1024;
    private const int Height = 576;
    private const int JpgQuality = 84;

    /// <summary>It is drawn this many times as large and then made small, which smooths the edges.</summary>
    private const int Supersampling = 2;

    /// <summary>Nothing else lies on it, so the scene that is open stays out of the picture.</summary>
    private const int StudioLayer = 30;

    private const float Pitch = 48;
    private const float FieldOfView = 24;
    private const float Margin = 3.2f;

    /// <summary>At their true size, buildings are lost in a small picture.</summary>
    private const float BuildingScale = 1.7f;

    /// <summary>A JPG file. Needs a window, and a scene without a battle or a board: a ground registers itself there.</summary>
    public static byte[] Photograph(SavedMap map)
    {
        var studio = new SceneObject("map studio");
        try
        {
            var model = new MapModel(map, studio, BuildingScale);
            var sun = new SceneObject("sun", studio) { LocalAngles = new(52, 40, 0) };
            sun.Add<Daylight>().HazeFrom = 1000;
            foreach (var renderer in studio.FindAll<MeshRenderer>())
                renderer.SceneObject.Layer = StudioLayer;
            var camera = MakeCamera(studio);
            Frame(camera, [.. model.Buildings]);
            return camera.Photograph().ToPicture(Width, Height).ToJpg(JpgQuality);
        }
        finally
        {
            studio.DestroyNow();
        }
    }

    private static Camera MakeCamera(SceneObject studio)
    {
        var camera = new SceneObject("camera", studio) { LocalAngles = new(Pitch, 0, 0) }.Add<Camera>();
        camera.Target = new CameraPicture(Width * Supersampling, Height * Supersampling);
        camera.FieldOfView = FieldOfView;
        camera.Sees = Layers.Mask(StudioLayer);
        camera.SeesFog = false;
        camera.Near = 5;
        return camera;
    }

    /// <summary>Steps back until all buildings are in the picture.</summary>
    private static void Frame(Camera camera, List<Vector3> buildings)
    {
        var low = buildings.Count > 0 ? buildings.Aggregate(Vector3.Min) : new Vector3(-8);
        var high = buildings.Count > 0 ? buildings.Aggregate(Vector3.Max) : new Vector3(8);
        var reach = (high - low) / 2 + new Vector3(Margin);
        var (sine, cosine) = MathF.SinCos(Pitch * Vectors.ToRadians);
        var halfHeight = Math.Max(reach.X * Height / Width, reach.Z * sine);
        var distance = halfHeight / MathF.Tan(FieldOfView / 2 * Vectors.ToRadians) + reach.Z * cosine / 2;
        var middle = ((low + high) / 2) with { Y = 0 };
        camera.SceneObject.Position = middle - camera.SceneObject.Forward * distance;
    }
}

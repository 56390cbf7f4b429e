namespace Hexmarch.Maps;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;
using SkiaSharp;

/// <summary>
/// Photographs the models of commanders, heroes and buildings for the cards of the menu. It needs a screen, or
/// xvfb-run.
/// </summary>
public static class Portraits
{
    private const int Size = 384;
    private const int StudioSize = 2048;
    private const float Distance = 9;

    private static readonly Studio Commanders = new("commanders", Turn: 162, Pitch: 8, Height: 0.7f);
    private static readonly Studio Heroes = new("heroes", Turn: 162, Pitch: 8, Height: 1.5f);
    private static readonly Studio Buildings = new("buildings", Turn: 20, Pitch: 24, Height: 2.6f);

    /// <summary>A skin is written "skin:model". Each is painted in its colour of the material group "Showcase".</summary>
    private static readonly (Studio Studio, string Keys)[] Sitters =
    [
        (Commanders, "marshal marksman architect druid pyromancer winterWitch spymaster merchant"),
        (Commanders, "golden:marshal emerald:marksman granite:architect"),
        (Heroes, "knight ranger giant healer rider mage silver:knight crimson:mage"),
        (Buildings, "camp fort castle house flat mansion ground guard watch arrow bunker cannon"),
    ];

    /// <param name="wanted">The cards that get a new picture; all if it names none.</param>
    public static int Take(string folder, string[] wanted)
    {
        var sitters = Sitters
            .SelectMany(group => group.Keys.Split(' ').Select(key => (group.Studio, Names: key.Split(':'))))
            .ToList();
        if (wanted.Except(sitters.Select(sitter => sitter.Names[0])).FirstOrDefault() is { } unknown)
        {
            Console.Error.WriteLine($"tools/Maps/Portraits.cs does not name \"{unknown}\".");
            return 1;
        }
        if (!GameWindow.Open("Hexmarch portraits", 320, 180))
        {
            Console.Error.WriteLine("The portraits need a screen: try xvfb-run.");
            return 1;
        }
        GameWindow.ShowStage();
        Directory.CreateDirectory(folder);
        foreach (var (studio, names) in sitters.Where(sitter => wanted is [] || wanted.Contains(sitter.Names[0])))
        {
            var colour = studio == Buildings ? "building" : names[0];
            File.WriteAllBytes(Path.Combine(folder, $"{names[0]}.png"), Take(studio, names[^1], colour));
            Console.WriteLine(names[0]);
        }
        GameWindow.Close();
        return 0;
    }

    private static byte[] Take(Studio studio, string key, string colour)
    {
        var room = new SceneObject("studio");
        var model = Templates.Find($"models/{studio.Folder}/{key}")!.Clone(room);
        model.LocalAngles = new(0, studio.Turn, 0);
        MapModel.Paint(model, MaterialTools.Get("Showcase", colour));
        new SceneObject("sun", room) { LocalAngles = new(35, 28, 0) }
            .Add<Daylight>()
            .CastsShadows = false;

        var camera = new SceneObject("camera", room) { LocalAngles = new(studio.Pitch, 0, 0) }.Add<Camera>();
        camera.Target = new CameraPicture(StudioSize, StudioSize);
        camera.FieldOfView = 2 * MathF.Atan(studio.Height / 2 / Distance) * Vectors.ToDegrees;
        camera.SeesFog = false;
        camera.Backdrop = Backdrop.Colour;
        camera.SceneObject.Position = new Vector3(0, studio.Height / 4, 0) - camera.SceneObject.Forward * Distance;

        camera.Background = Colour.Black;
        var onBlack = camera.Photograph();
        camera.Background = Colour.White;
        var onWhite = camera.Photograph();
        room.DestroyNow();

        using var cutOut = CutOut(onBlack.Pixels, onWhite.Pixels, out var bounds);
        return Frame(cutOut, bounds);
    }

    /// <summary>As much as a pixel differs between the two backgrounds, it is transparent.</summary>
    private static SKImage CutOut(byte[] onBlack, byte[] onWhite, out SKRect bounds)
    {
        var (low, high) = (new Vector2(StudioSize), Vector2.Zero);
        for (var pixel = 0; pixel < StudioSize * StudioSize; pixel++)
        {
            var green = 4 * pixel + 1;
            var alpha = 255 - Math.Max(0, onWhite[green] - onBlack[green]);
            onBlack[4 * pixel + 3] = (byte)alpha;
            if (alpha > 200)
            {
                var place = new Vector2(pixel % StudioSize, pixel / StudioSize);
                (low, high) = (Vector2.Min(low, place), Vector2.Max(high, place));
            }
            else
            {
                // The glow around a building would be cut off at the picture's edge.
                onBlack.AsSpan(4 * pixel, 4).Clear();
            }
        }
        bounds = new SKRect(low.X, low.Y, high.X, high.Y);
        return SKImage.FromPixelCopy(new SKImageInfo(StudioSize, StudioSize, SKColorType.Rgba8888), onBlack);
    }

    /// <summary>A square PNG file with the model as large as fits, standing on the lower edge.</summary>
    private static byte[] Frame(SKImage cutOut, SKRect bounds)
    {
        const float Margin = 6;
        var scale = (Size - 2 * Margin) / Math.Max(bounds.Width, bounds.Height);
        using var surface = SKSurface.Create(new SKImageInfo(Size, Size));
        surface.Canvas.Translate(Size / 2, Size - Margin);
        surface.Canvas.Scale(scale);
        var smooth = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
        surface.Canvas.DrawImage(cutOut, -bounds.MidX, -bounds.Bottom, smooth);
        using var picture = surface.Snapshot();
        return picture.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    /// <param name="Height">what the camera sees from bottom to top; more than the tallest model</param>
    private sealed record Studio(string Folder, float Turn, float Pitch, float Height);
}

namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

public sealed class MapPictureTests
{
    [Fact]
    public void EveryMapOfTheGameComesWithItsPicture()
    {
        var pictures = Directory.GetFiles(Path.Combine(Machine.ContentFolder, MapPictures.Folder));
        var without = GameMaps.Files.Where(map =>
        {
            var name = MapPictures.NameOf(File.ReadAllBytes(Path.Combine(Machine.ContentFolder, map)));
            return !pictures.Any(picture => picture.EndsWith(name));
        });
        Assert.True(!without.Any(), $"run 'dotnet run --project tools/Maps pictures' for {string.Join(", ", without)}");
    }

    [Fact]
    public void AnOwnMapIsPhotographedOnceAndAgainWhenItChanges()
    {
        using var game = MenuSteps.InMenu();
        var file = game.Folder.At("own-map");
        var stored = Path.Combine(Machine.DataFolder, MapPictures.Folder);

        Save("official/$1");
        var green = Middle(PictureOf(file)!);
        Assert.True(green.G > green.R && green.G > green.B, $"the meadows are {green}");
        Assert.Single(Directory.GetFiles(stored));
        Assert.Same(PictureOf(file), PictureOf(file));

        Save("official/$10");
        var white = Middle(PictureOf(file)!);
        Assert.True(white.B > green.B + 0.2f, $"the snow is {white}");

        File.WriteAllText(file, "no map");
        Assert.Null(PictureOf(file));
        Errors.Expect("has no picture");
        Assert.Null(PictureOf(game.Folder.At("missing")));
        game.LookAtMenu("after-photographs");

        // One more entry makes it a map that the game brings no picture of.
        void Save(string original)
        {
            var map = GameMaps.Read(original);
            map["note"] = [1];
            File.WriteAllBytes(file, map.ToFile());
        }

        Photo? PictureOf(string map)
        {
            var answers = new List<Photo?>();
            MapPictures.Request(map, place: new(256, 144), answers.Add);
            game.RunUntil(() => answers.Count > 0, "the picture");
            return answers[0];
        }
    }

    /// <summary>The mean colour along the middle of the picture.</summary>
    private static Colour Middle(Photo photo)
    {
        var picture = photo.ToPicture(photo.Width / 4, photo.Height / 4);
        var colours = Enumerable
            .Range(picture.Width / 4, picture.Width / 2)
            .Select(x => picture[x, picture.Height / 2])
            .ToList();
        return new(
            colours.Average(colour => colour.R),
            colours.Average(colour => colour.G),
            colours.Average(colour => colour.B)
        );
    }
}

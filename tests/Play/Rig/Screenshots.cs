namespace Hexmarch.Tests;

using Hexmarch.Engine;

internal static class Screenshots
{
    /// <summary>Draws a frame in which no time passes, keeps it as out/play/NAME.png, and checks its layout.</summary>
    public static Seen Take(string name, Action<float> step, bool fine, List<string> allowedFaults)
    {
        Display.RenderScale = fine ? 2 : 1;
        var picture = Draw(step);
        Display.RenderScale = 1;

        var folder = Directory.CreateDirectory(Path.Combine(Places.Root, "out", "play"));
        var file = Path.Combine(folder.FullName, name + ".png");
        File.WriteAllBytes(file, picture.ToPng());
        var faults = LayoutCheck.Faults().FindAll(fault => !allowedFaults.Exists(fault.Contains));
        Assert.True(faults.Count == 0, $"{file} has faults (see AllowLayoutFault):\n{string.Join('\n', faults)}");
        return new(picture);
    }

    public static Picture Draw(Action<float> step)
    {
        Picture? picture = null;
        GameWindow.Turn(
            seconds =>
            {
                step(seconds);
                picture = GameWindow.ReadPicture();
            },
            0
        );
        return picture!;
    }
}

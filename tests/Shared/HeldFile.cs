namespace Hexmarch.Tests;

/// <summary>
/// A file that another program has open, as on Windows: it can be neither replaced nor deleted. Linux refuses that only for a folder,
/// so one stands in the file's place until the program closes it. Nobody really waits meanwhile. Dispose it.
/// </summary>
public sealed class HeldFile : IDisposable
{
    private readonly string _path;
    private readonly string _file;

    /// <param name="tries">How often it is refused before the program closes it. Without a number it stays open.</param>
    public HeldFile(string path, int? tries = null)
    {
        _path = path;
        _file = path + ".held";
        File.Move(path, _file);
        Directory.CreateDirectory(Path.Combine(path, "open"));
        SafeFile.Pause = _ =>
        {
            if (--tries == 0)
                Close();
        };
    }

    public void Dispose()
    {
        SafeFile.Pause = Thread.Sleep;
        Close();
    }

    private void Close()
    {
        if (!File.Exists(_file))
            return;
        Directory.Delete(_path, recursive: true);
        File.Move(_file, _path);
    }
}

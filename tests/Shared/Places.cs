namespace Hexmarch.Tests;

public static class Places
{
    /// <summary>The project's folder, wherever the tests were built to.</summary>
    public static string Root { get; } = Find();

    private static string Find()
    {
        for (var folder = new DirectoryInfo(AppContext.BaseDirectory); folder is not null; folder = folder.Parent)
        {
            if (File.Exists(Path.Combine(folder.FullName, "Hexmarch.slnx")))
                return folder.FullName;
        }

        throw new DirectoryNotFoundException($"no Hexmarch.slnx above {AppContext.BaseDirectory}");
    }
}

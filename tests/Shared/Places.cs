namespace Hexmarch.Tests;

using System.Reflection;

public static class Places
{
    /// <summary>The project's folder, wherever the tests were built to.</summary>
    public static string Root { get; } = Find();

    /// <summary>A file of another project's output, in the configuration of these tests.</summary>
    public static string Built(string project, string file)
    {
        var configuration = typeof(Places).Assembly.GetCustomAttribute<AssemblyConfigurationAttribute>()!.Configuration;
        return Path.Combine(Root, project, "bin", configuration, "net10.0", file);
    }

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

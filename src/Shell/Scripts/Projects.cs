namespace Kiv.ScriptVmExt;

using System.Collections;
using System.Runtime.Loader;
using Hexmarch;

/// <summary>
/// Loads game logic as an assembly from a content package, when <see cref="Resource.ScriptVm"/> is on: it is off in every
/// build of ours. Its classes derive from the program's pages, components and listeners like any others, and run with all
/// the program's rights.
/// </summary>
public static class Projects
{
    private static bool _isInited;

    /// <summary>Once, before the first script is loaded.</summary>
    public static event Action? OnInitialize;

    /// <summary>Holds every loaded script assembly. None is ever unloaded.</summary>
    public static AssemblyLoadContext Domain { get; private set; } = NewDomain();

    /// <summary>Loads the file "Project/NAME" if the package's manifest has its digest. Calls back once.</summary>
    public static IEnumerator Load(string project, Action<bool> callback)
    {
        if (!_isInited)
        {
            _isInited = true;
            OnInitialize?.Invoke();
        }
        var ns = Resource.NamespaceStatus ? project : Resource.MainNamespace;
        var file = "Project/" + project;
        byte[]? bytes = null;
        yield return Resource.Download(file, downloaded => bytes = downloaded, ns);
        callback(TryLoad(Resource.GetNamespace(ns), file, bytes));
    }

    /// <summary>The script class with this full name. Throws when none is loaded.</summary>
    public static Type GetType(string target) =>
        FindType(target) ?? throw new TypeLoadException($"no script has the class \"{target}\"");

    internal static Type? FindType(string target) => FindType(Domain, target);

    internal static Type? FindType(AssemblyLoadContext context, string target) =>
        context.Assemblies.Select(assembly => assembly.GetType(target)).FirstOrDefault(type => type is not null);

    internal static void Reset()
    {
        _isInited = false;
        OnInitialize = null;
        if (Domain.Assemblies.Any())
            Domain = NewDomain();
    }

    private static AssemblyLoadContext NewDomain() => new("scripts");

    private static bool TryLoad(NamespaceInfo package, string file, byte[]? bytes)
    {
        try
        {
            if (bytes is null)
                throw new FileNotFoundException("the package does not have it");
            if (!Digest.Matches(bytes, package.DigestOf(file)))
            {
                // The next try fetches it again.
                package.Forget(file);
                throw new InvalidDataException("it does not match the digest in the package's manifest");
            }
            using var stream = new MemoryStream(bytes);
            Domain.LoadFromStream(stream);
            return true;
        }
        catch (Exception error) when (error is IOException or InvalidDataException or BadImageFormatException)
        {
            PlatformLog.Error(error, $"the script {file} is not loaded");
            return false;
        }
    }
}

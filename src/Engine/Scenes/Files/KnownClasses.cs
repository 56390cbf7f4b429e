namespace Hexmarch.Engine;

using System.Reflection;

/// <summary>
/// The components, UI elements and records that files may name: those of every game assembly that references the
/// engine.
/// </summary>
internal static class KnownClasses
{
    private static readonly HashSet<Assembly> _assemblies = [];
    private static readonly Dictionary<string, List<Type>> _types = [];

    /// <summary>The class of this kind with this name; the exception says what is wrong with the name.</summary>
    public static Type Find(string name, Type kind)
    {
        if (!_types.ContainsKey(name))
            ScanAssemblies();
        var found = _types.GetValueOrDefault(name, []).FindAll(type => type.IsAssignableTo(kind));
        if (found.Count == 1)
            return found[0];
        if (found.Count > 1)
        {
            throw new FormatException(
                $"\"{name}\" may be {string.Join(" or ", found.Select(type => type.FullName))}: write the full name"
            );
        }

        var known = _types.Where(pair => pair.Value.Exists(type => type.IsAssignableTo(kind))).Select(pair => pair.Key);
        throw new FormatException($"there is no {kind.Name} \"{name}\"{Spelling.Hint(name, known)}");
    }

    public static void ScanAssemblies()
    {
        var stage = typeof(Component).Assembly;
        // An assembly of a higher layer is not loaded until it is used, and the first scene may be the first to need
        // it. The folder may have other programs too, such as the servers, so this asks for the game's own.
        var files = (string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!;
        foreach (var name in files.Split(Path.PathSeparator).Select(Path.GetFileNameWithoutExtension))
        {
            if (name!.StartsWith("Hexmarch", StringComparison.Ordinal))
                Assembly.Load(name);
        }
        foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies())
        {
            if (assembly != stage && assembly.GetReferencedAssemblies().All(used => used.Name != stage.GetName().Name))
                continue;
            if (!_assemblies.Add(assembly))
                continue;
            foreach (var type in assembly.GetTypes())
            {
                if (
                    type.IsAbstract
                    || !(
                        type.IsSubclassOf(typeof(Component))
                        || type.IsAssignableTo(typeof(Documents.Element))
                        || SavedClass.IsRecord(type)
                    )
                )
                {
                    continue;
                }

                Add(type.Name, type);
                Add(type.FullName!, type);
            }
        }
    }

    private static void Add(string name, Type type)
    {
        if (!_types.TryGetValue(name, out var types))
            _types[name] = types = [];
        types.Add(type);
    }
}

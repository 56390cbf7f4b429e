namespace Core;

using System.Reflection;
using Hexmarch;

/// <summary>
/// Reads what module classes declare about each other, finds their start order and fills their references.
/// </summary>
public static class ModuleDependencyResolver
{
    /// <summary>
    /// First the declared dependencies, then the types of reference fields; own ones before inherited ones.
    /// </summary>
    public static List<Type> GetDependencies(Type module)
    {
        var needed = new List<Type>();
        for (var type = module; type is not null; type = type.BaseType)
        {
            foreach (var declared in type.GetCustomAttributes<DependsOnAttribute>(inherit: false))
            {
                if (!needed.Contains(declared.ModuleType))
                    needed.Add(declared.ModuleType);
            }
        }

        foreach (var (field, _) in References(module))
        {
            if (!needed.Contains(field.FieldType))
                needed.Add(field.FieldType);
        }

        return needed;
    }

    /// <summary>
    /// A module starts after its dependencies. One that becomes ready late queues behind those already waiting,
    /// whatever its priority. Dependencies outside the list, such as shared modules, do not affect the order.
    /// </summary>
    public static List<IModule> TopologicalSort(IReadOnlyList<IModule> modules)
    {
        var byType = new Dictionary<Type, IModule>();
        foreach (var module in modules)
        {
            byType[module.GetType()] = module;
            foreach (var implemented in module.GetType().GetInterfaces())
            {
                if (typeof(IModule).IsAssignableFrom(implemented))
                    byType.TryAdd(implemented, module);
            }
        }

        var inDegree = modules.ToDictionary(module => module, _ => 0);
        var dependents = modules.ToDictionary(module => module, _ => new List<IModule>());
        foreach (var module in modules)
        {
            foreach (var type in GetDependencies(module.GetType()))
            {
                if (!byType.TryGetValue(type, out var needed) || needed == module)
                    continue;
                inDegree[module]++;
                dependents[needed].Add(module);
            }
        }

        var ready = modules.Where(module => inDegree[module] == 0).ToList();
        StableSort.Sort(ready, ByPriority);
        for (var i = 0; i < ready.Count; i++)
        {
            var released = dependents[ready[i]];
            StableSort.Sort(released, ByPriority);
            foreach (var module in released)
            {
                if (--inDegree[module] == 0)
                    ready.Add(module);
            }
        }
        if (ready.Count == modules.Count)
            return ready;

        var stuck = modules.Where(module => inDegree[module] > 0).Select(module => module.Key);
        throw new InvalidOperationException($"Circular dependency detected in modules: {string.Join(", ", stuck)}");
    }

    public static void InjectDependencies(IModule module, Func<Type, IModule?> resolver)
    {
        foreach (var (field, optional) in References(module.GetType()))
        {
            if (resolver(field.FieldType) is { } found)
            {
                field.SetValue(module, found);
            }
            else if (!optional)
            {
                throw new InvalidOperationException(
                    $"Required dependency '{field.FieldType.Name}' not found for module '{module.GetType().Name}'"
                );
            }
        }
    }

    /// <summary>The modules in this module's injected fields.</summary>
    internal static IEnumerable<IModule> ReferencedBy(IModule module) =>
        References(module.GetType()).Select(reference => reference.Field.GetValue(module)).OfType<IModule>();

    internal static int ByPriority(IModule a, IModule b) => a.Priority.CompareTo(b.Priority);

    /// <summary>The class's own fields in declaration order, then the inherited non-private ones.</summary>
    private static IEnumerable<(FieldInfo Field, bool Optional)> References(Type module)
    {
        const BindingFlags declared =
            BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        for (var type = module; type is not null; type = type.BaseType)
        {
            foreach (var field in type.GetFields(declared).OrderBy(field => field.MetadataToken))
            {
                if (type != module && field.IsPrivate || !typeof(IModule).IsAssignableFrom(field.FieldType))
                    continue;
                if (field.GetCustomAttribute<InjectAttribute>() is { } inject)
                    yield return (field, inject.Optional);
            }
        }
    }
}

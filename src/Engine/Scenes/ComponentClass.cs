/*
 * Each component class is inspected by reflection once, and the result serves all its instances.
 * Of hands out the one description per type; building it checks that the class can be created and
 * notes which frame steps it overrides. Make creates an instance and ties it to this description,
 * so callers reach Has and FindMethod through the component. FindMethod turns a method name into a
 * compiled call when the name is first asked for.
 */
namespace Hexmarch.Engine;

using System.Linq.Expressions;
using System.Reflection;

/// <summary>Cached reflection data of a component class, so that no frame needs reflection.</summary>
internal sealed class ComponentClass
{
    private const BindingFlags Members = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
    private static readonly Dictionary<Type, ComponentClass> _classes = [];
    private static readonly (Hook Hook, string Method)[] _hooks =
    [
        (Hook.Started, "WhenStarted"),
        (Hook.Frame, "EachFrame"),
        (Hook.LateFrame, "EachLateFrame"),
    ];

    private readonly Type _type;
    private readonly Hook _overridden;
    /// <summary>
    /// A name without a method is kept too, with null, so a failed search is not repeated.
    /// </summary>
    private readonly Dictionary<string, Action<Component>?> _methods = [];

    private ComponentClass(Type type)
    {
        if (!type.IsSubclassOf(typeof(Component)) || type.IsAbstract || type.GetConstructor(Members, []) is null)
        {
            throw new ArgumentException(
                $"{type} cannot be put on an object: it must be a component class with a constructor without arguments"
            );
        }

        _type = type;
        Saved = SavedClass.Of(type);
        foreach (var (hook, method) in _hooks)
        {
            // GetMethod gives the most derived version, so a declaring type other than Component
            // means that a class below it has its own. Component must have each method listed in
            // _hooks, without parameters and visible to subclasses, or this line fails on null.
            if (type.GetMethod(method, Members, [])!.DeclaringType != typeof(Component))
                _overridden |= hook;
        }
    }

    public SavedClass Saved { get; }

    public static ComponentClass Of(Type type)
    {
        // The entry is stored after the constructor has succeeded, so a type that is refused
        // throws again at each call.
        if (!_classes.TryGetValue(type, out var known))
            _classes[type] = known = new(type);
        return known;
    }

    public Component Make()
    {
        var component = (Component)Activator.CreateInstance(_type, nonPublic: true)!;
        // Class is set once the component's own constructor has run, so that constructor cannot
        // use it yet.
        component.Class = this;
        return component;
    }

    /// <summary>Whether the class does anything in this step of the frame.</summary>
    public bool Has(Hook hook) => _overridden.HasFlag(hook);

    public Action<Component>? FindMethod(string name)
    {
        if (!_methods.TryGetValue(name, out var call))
            _methods[name] = call = Compile(name);
        return call;
    }

    /// <summary>What <see cref="FindMethod"/> may find, for suggestions.</summary>
    public IEnumerable<string> MethodNames =>
        _type.GetMethods(Members).Where(method => method.GetParameters().Length == 0).Select(method => method.Name);

    private Action<Component>? Compile(string name)
    {
        // Reflection on a class does not return the private methods of its bases, so each level is
        // searched by itself, from the class upwards. The most derived match wins, and the call
        // converts the component to the level that declares it. A return value is dropped.
        for (var type = _type; type is not null; type = type.BaseType)
        {
            if (type.GetMethod(name, Members | BindingFlags.DeclaredOnly, []) is not { } method)
                continue;
            var component = Expression.Parameter(typeof(Component));
            return Expression
                .Lambda<Action<Component>>(Expression.Call(Expression.Convert(component, type), method), component)
                .Compile();
        }
        return null;
    }
}

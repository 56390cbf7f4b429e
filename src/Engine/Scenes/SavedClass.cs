/*
 * Finds out by reflection what is saved of a type, and compiles the copying of it into a delegate.
 * Of returns the cached instance for a type, whose constructor collects the members through
 * SavedMember.From; the first Copy then joins their CopyStep expressions into the delegate and
 * keeps it. The static tests sort types into kinds, by which SavedMember accepts a member and
 * chooses how to copy it.
 */
namespace Hexmarch.Engine;

using System.Linq.Expressions;
using System.Numerics;
using System.Reflection;

/// <summary>The saved values of a component class or record: which there are, and how a copy takes them over.</summary>
internal sealed class SavedClass
{
    private static readonly Dictionary<Type, SavedClass> _classes = [];
    private static readonly HashSet<Type> _values =
    [
        typeof(string),
        typeof(decimal),
        typeof(Vector2),
        typeof(Vector3),
        typeof(Vector4),
        typeof(Quaternion),
        typeof(Vector2Int),
        typeof(Vector3Int),
        typeof(Colour),
        typeof(Paint),
    ];
    private Action<object, object>? _copy;

    private SavedClass(Type type)
    {
        Type = type;
        var members = new List<SavedMember>();
        for (
            var part = type;
            part is not null && part != typeof(Component) && part != typeof(object);
            part = part.BaseType
        )
        {
            const BindingFlags own =
                BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
            // Each class is asked for its own members only, because reflection does not show a
            // derived type the private fields of its bases. Inserting at the front puts the
            // members of a base class before those of its subclasses.
            members.InsertRange(0, part.GetMembers(own).Select(SavedMember.From).OfType<SavedMember>());
        }
        Members = members;
    }

    public Type Type { get; }
    public IReadOnlyList<SavedMember> Members { get; }

    public static SavedClass Of(Type type)
    {
        if (!_classes.TryGetValue(type, out var known))
            _classes[type] = known = new(type);
        return known;
    }

    /// <summary>
    /// A private parameterless constructor is enough; a class without any parameterless constructor
    /// makes this throw.
    /// </summary>
    public object Make() => Activator.CreateInstance(Type, nonPublic: true)!;

    public void Copy(object from, object to) => (_copy ??= Compile())(from, to);

    /// <summary>
    /// These are the kinds that a plain assignment copies, so an IShared object ends up as the same
    /// object in both owners. A nullable counts if its inner type does, as int? does through int.
    /// </summary>
    public static bool IsValue(Type type) =>
        type.IsPrimitive
        || type.IsEnum
        || _values.Contains(type)
        || type.IsAssignableTo(typeof(IShared))
        || (Nullable.GetUnderlyingType(type) is { } inner && IsValue(inner));

    public static bool IsReference(Type type) => type == typeof(SceneObject) || type.IsAssignableTo(typeof(Component));

    public static bool IsRecord(Type type) => type.IsDefined(typeof(SavedAttribute), inherit: true);

    /// <summary>What a list or array holds.</summary>
    public static Type? ItemOf(Type type)
    {
        if (type.IsSZArray)
            return type.GetElementType();
        // The type must be List itself: a class derived from it gives null, and so does an array
        // of several dimensions.
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
            return type.GetGenericArguments()[0];
        return null;
    }

    /// <summary>
    /// Lists may be nested: a List of int[] passes by way of int[] and then int.
    /// </summary>
    public static bool CanSave(Type type) =>
        IsValue(type)
        || IsReference(type)
        || IsRecord(type)
        || type == typeof(Signal)
        || (ItemOf(type) is { } item && CanSave(item));

    private Action<object, object> Compile()
    {
        var from = Expression.Parameter(typeof(object));
        var to = Expression.Parameter(typeof(object));
        var source = Expression.Variable(Type);
        var target = Expression.Variable(Type);
        var steps = new List<Expression>
        {
            Expression.Assign(source, Expression.Convert(from, Type)),
            Expression.Assign(target, Expression.Convert(to, Type)),
        };
        foreach (var member in Members)
            steps.Add(member.CopyStep(source, target));
        return Expression.Lambda<Action<object, object>>(Expression.Block([source, target], steps), from, to).Compile();
    }
}

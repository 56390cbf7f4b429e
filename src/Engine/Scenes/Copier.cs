/*
 * The way to copy a value is chosen once per type T and kept as a delegate, so cloning does not
 * examine the type again. Plain values pass through, references are redirected, and lists go to
 * ListCopier, which comes back to Copier for each item. Records and structs are copied member by
 * member through SavedClass. Nested types therefore work by one copier calling another.
 */
namespace Hexmarch.Engine;

using System.Linq.Expressions;

/// <summary>
/// How a clone takes over a saved value of this type: lists and records are copied, a reference to something that is
/// being cloned turns into one to its copy.
/// </summary>
internal static class Copier<T>
{
    public static readonly Func<T, T> Copy = Choose();

    private static Func<T, T> Choose()
    {
        if (SavedClass.IsValue(typeof(T)))
            return value => value;
        // CurrentCopy is null for an object outside the clone, and then the reference stays on the
        // object itself. A null reference stays null.
        if (typeof(T) == typeof(SceneObject))
            return value => (T)(object?)((value as SceneObject)?.CurrentCopy ?? value as SceneObject)!;
        if (SavedClass.IsReference(typeof(T)))
            return value => (T)(object?)((value as Component)?.CurrentCopy ?? value as Component)!;
        // The item type is known only at run time, so the method is bound by reflection. The int
        // in nameof only completes the name; MakeGenericType puts in the real item type.
        if (SavedClass.ItemOf(typeof(T)) is { } item)
        {
            return (Func<T, T>)
                Delegate.CreateDelegate(
                    typeof(Func<T, T>),
                    typeof(ListCopier<>).MakeGenericType(item),
                    typeof(T).IsSZArray ? nameof(ListCopier<int>.CopyArray) : nameof(ListCopier<int>.CopyList)
                );
        }

        // A struct cannot have a subclass, so its steps can be compiled once for T. A class may
        // hold a derived record, which has to be looked up for each value.
        return typeof(T).IsValueType ? CompileStruct() : CopyRecord;
    }

    private static T CopyRecord(T value)
    {
        if (value is null)
            return value;
        // The runtime class counts, not T: a derived record in a field of its base type keeps its
        // class and its additional members.
        var record = SavedClass.Of(value.GetType());
        var copy = record.Make();
        record.Copy(value, copy);
        return (T)copy;
    }

    private static Func<T, T> CompileStruct()
    {
        var value = Expression.Parameter(typeof(T));
        var copy = Expression.Variable(typeof(T));
        // The whole struct is assigned first, so members that are not saved come along as they
        // are. The steps then replace the saved ones, and the last expression is what the block
        // returns.
        var steps = new List<Expression> { Expression.Assign(copy, value) };
        steps.AddRange(SavedClass.Of(typeof(T)).Members.Select(member => member.CopyStep(value, copy)));
        steps.Add(copy);
        return Expression.Lambda<Func<T, T>>(Expression.Block([copy], steps), value).Compile();
    }
}

internal static class ListCopier<T>
{
    public static T[]? CopyArray(T[]? items)
    {
        if (items is null)
            return null;
        var copy = new T[items.Length];
        // Each item goes through its own copier, so a list of lists gets new inner lists too.
        for (var i = 0; i < copy.Length; i++)
            copy[i] = Copier<T>.Copy(items[i]);
        return copy;
    }

    public static List<T>? CopyList(List<T>? items)
    {
        if (items is null)
            return null;
        var copy = new List<T>(items.Count);
        foreach (var item in items)
            copy.Add(Copier<T>.Copy(item));
        return copy;
    }
}

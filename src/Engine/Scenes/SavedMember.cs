/*
 * Wraps a field or a property so that the two can be read, written and copied alike. From decides
 * whether a member is saved at all. Get and Set handle single values by reflection, while CopyStep
 * returns an expression that SavedClass compiles into its copy delegate.
 */
namespace Hexmarch.Engine;

using System.Linq.Expressions;
using System.Reflection;

/// <summary>One saved field or property.</summary>
internal sealed class SavedMember
{
    private readonly MemberInfo _member;

    private SavedMember(MemberInfo member, Type type, SavedAttribute? mark)
    {
        _member = member;
        Type = type;
        Mark = mark;
    }

    public string Name => _member.Name;
    public Type Type { get; }
    public SavedAttribute? Mark { get; }

    /// <summary>None if the member is not saved.</summary>
    public static SavedMember? From(MemberInfo member)
    {
        var mark = member.GetCustomAttribute<SavedAttribute>();
        var type = member switch
        {
            FieldInfo field when mark is not null || IsOpen(field) => field.FieldType,
            PropertyInfo property when mark is not null => property.PropertyType,
            _ => null,
        };
        if (type is null)
            return null;
        // A Shared mark admits any type, since its value is merely assigned. Without one, an
        // unmarked public field of an unsuitable type is skipped silently, and a marked member
        // throws.
        if (SavedClass.CanSave(type) || mark is { Shared: true })
            return new(member, type, mark);
        if (mark is null)
            return null;
        throw new InvalidOperationException(
            $"{member.DeclaringType}.{member.Name} is marked as saved, but {type} is no saved kind of value"
        );
    }

    public object? Get(object owner) =>
        _member is FieldInfo field ? field.GetValue(owner) : ((PropertyInfo)_member).GetValue(owner);

    /// <summary>
    /// A struct owner must be boxed by the caller and read back from that box, because the change
    /// does not reach the variable it was boxed from.
    /// </summary>
    public void Set(object owner, object? value)
    {
        if (_member is FieldInfo field)
            field.SetValue(owner, value);
        else
            ((PropertyInfo)_member).SetValue(owner, value);
    }

    public Expression CopyStep(Expression source, Expression target)
    {
        var from = Expression.MakeMemberAccess(source, _member);
        var to = Expression.MakeMemberAccess(target, _member);
        // The target's Signal object stays in place and CopyWires is called on it; the member is
        // not assigned.
        if (Type == typeof(Signal))
            return Expression.Call(to, nameof(Signal.CopyWires), null, from);
        if (Mark is { Shared: true } || SavedClass.IsValue(Type))
            return Expression.Assign(to, from);
        // The int in nameof only serves to name the field; the copier is that of the member's own
        // type.
        var copier = typeof(Copier<>).MakeGenericType(Type).GetField(nameof(Copier<int>.Copy))!;
        return Expression.Assign(to, Expression.Invoke(Expression.Field(null, copier), from));
    }

    /// <summary>
    /// CopyStep cannot assign a read-only field, so one is accepted only if it holds a Signal,
    /// which needs no assignment.
    /// </summary>
    private static bool IsOpen(FieldInfo field) =>
        field.IsPublic
        && (!field.IsInitOnly || field.FieldType == typeof(Signal))
        && !field.IsDefined(typeof(NonSerializedAttribute));
}

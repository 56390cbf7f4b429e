namespace Hexmarch.Engine;

/// <summary>
/// Marks a serialised member: what template files may hold and clones copy. Public fields of the usual kinds (text,
/// numbers, flags, enumerations, vectors, colours, scene objects, components, resources, and lists of them) are saved
/// without it. Private fields and properties need the mark, and so does a class or struct that is a record of such
/// values. <c>[NonSerialized]</c> takes a public field out.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Class | AttributeTargets.Struct)]
public sealed class SavedAttribute : Attribute
{
    /// <summary>
    /// Clones use the very same list or record instead of a copy, for what never changes after loading.
    /// </summary>
    public bool Shared { get; init; }

    /// <summary>
    /// The list takes the elements that stand directly inside the component's element, each named by its class, for
    /// example the shapes of a model.
    /// </summary>
    public bool Inside { get; init; }
}

namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// Cloning, in two passes. The first copies the tree, and every original notes its copy. The second copies the saved
/// values, and redirects references within the tree to the copies.
/// </summary>
public sealed partial class SceneObject
{
    /// <summary>Its copy, while its tree is being cloned.</summary>
    internal SceneObject? CurrentCopy { get; private set; }

    /// <summary>
    /// Copies the whole tree with the saved values of its components. References into the tree point into the copy,
    /// others are shared. The copy has exactly this name and active switch, keeps the local placement and stands
    /// complete before its first hook runs, inside this call.
    /// </summary>
    public SceneObject Clone(SceneObject? parent = null)
    {
        var copy = Copy();
        copy.Join(parent);
        copy.Refresh();
        return copy;
    }

    /// <summary>The copy has this world position before its first hook runs.</summary>
    public SceneObject Clone(Vector3 position, Quaternion rotation, SceneObject? parent = null)
    {
        var copy = Copy();
        copy.Join(parent);
        copy.Position = position;
        copy.Rotation = rotation;
        copy.Refresh();
        return copy;
    }

    /// <summary>A complete copy that is in no scene yet.</summary>
    internal SceneObject Copy()
    {
        try
        {
            var copy = CopyTree();
            CopyValues();
            return copy;
        }
        finally
        {
            ClearCurrentCopy();
        }
    }

    private SceneObject CopyTree()
    {
        var copy = CurrentCopy = new(Name)
        {
            Layer = Layer,
            _active = _active,
            _position = _position,
            _scale = _scale,
            _rotation = _rotation,
            _turn = _turn,
        };
        foreach (var component in Components)
            copy.Place(component.CurrentCopy = component.Class.Make());
        foreach (var child in Children)
            copy.Append(child.CopyTree());
        return copy;
    }

    private void CopyValues()
    {
        foreach (var component in Components)
        {
            component.CurrentCopy!.IsEnabled = component.IsEnabled;
            component.Class.Saved.Copy(component, component.CurrentCopy);
        }
        foreach (var child in Children)
            child.CopyValues();
    }

    private void ClearCurrentCopy()
    {
        CurrentCopy = null;
        foreach (var component in Components)
            component.CurrentCopy = null;
        foreach (var child in Children)
            child.ClearCurrentCopy();
    }
}

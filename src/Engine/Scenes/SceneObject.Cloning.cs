namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// Copies. The tree is built first, every original remembering its twin; then the saved values go over, and references
/// into the tree find the twins.
/// </summary>
public sealed partial class SceneObject
{
    /// <summary>Its copy, while its tree is being cloned.</summary>
    internal SceneObject? Twin { get; private set; }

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

    /// <summary>The copy stands at this place in the world when its first hook runs.</summary>
    public SceneObject Clone(Vector3 position, Quaternion rotation, SceneObject? parent = null)
    {
        var copy = Copy();
        copy.Join(parent);
        copy.Position = position;
        copy.Rotation = rotation;
        copy.Refresh();
        return copy;
    }

    /// <summary>A complete copy that stands nowhere yet.</summary>
    internal SceneObject Copy()
    {
        try
        {
            var copy = MakeTwin();
            FillTwin();
            return copy;
        }
        finally
        {
            ForgetTwin();
        }
    }

    private SceneObject MakeTwin()
    {
        var twin = Twin = new(Name)
        {
            Layer = Layer,
            _active = _active,
            _position = _position,
            _scale = _scale,
            _rotation = _rotation,
            _turn = _turn,
        };
        foreach (var component in Components)
            twin.Place(component.Twin = component.Class.Make());
        foreach (var child in Children)
            twin.Append(child.MakeTwin());
        return twin;
    }

    private void FillTwin()
    {
        foreach (var component in Components)
        {
            component.Twin!.IsEnabled = component.IsEnabled;
            component.Class.Saved.Copy(component, component.Twin);
        }
        foreach (var child in Children)
            child.FillTwin();
    }

    private void ForgetTwin()
    {
        Twin = null;
        foreach (var component in Components)
            component.Twin = null;
        foreach (var child in Children)
            child.ForgetTwin();
    }
}

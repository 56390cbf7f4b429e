namespace Hexmarch;

using System.Numerics;

/// <summary>How objects are copied and how they end.</summary>
public sealed partial class SceneObject
{
    /// <summary>
    /// Copies the whole tree with the saved values of its components. References into the tree point into the copy, others
    /// are shared. The copy has exactly this name and active switch, keeps the local placement and stands complete before
    /// its first hook runs, inside this call.
    /// </summary>
    public SceneObject Clone(SceneObject? parent = null)
    {
        var copy = Copying.Copy(this);
        copy.Join(parent);
        copy.Refresh();
        return copy;
    }

    /// <summary>The copy stands at this place in the world when its first hook runs.</summary>
    public SceneObject Clone(Vector3 position, Quaternion rotation, SceneObject? parent = null)
    {
        var copy = Copying.Copy(this);
        copy.Join(parent);
        (copy.Position, copy.Rotation) = (position, rotation);
        copy.Refresh();
        return copy;
    }

    /// <summary>The object and all below it are gone at once for everybody; their last hooks run at the end of the frame.</summary>
    public void Destroy()
    {
        if (IsGone) return;
        Go();
        Stage.Leaving.Add(this);
    }

    /// <summary>As <see cref="Destroy"/>, the last hooks included.</summary>
    public void DestroyNow()
    {
        if (IsGone) return;
        Go();
        End();
    }

    /// <summary>Keeps the object when the scene changes: it becomes a root that belongs to no scene.</summary>
    public void Persist()
    {
        Leave();
        _scene = Scenes.Persistent;
        _scene.Roots.Add(this);
        Touch();
        Refresh();
    }

    private void Go()
    {
        Leave();
        MarkGone();
    }

    private void MarkGone()
    {
        IsGone = true;
        foreach (var child in Children) child.MarkGone();
    }

    /// <summary>Hides the whole tree, then lets every component clean up, parents first.</summary>
    internal void End()
    {
        Refresh();
        EndComponents();
    }

    private void EndComponents()
    {
        foreach (var component in Components) component.End();
        foreach (var child in Children) child.EndComponents();
    }
}

public static class SceneObjectExtensions
{
    /// <summary>Neither missing nor destroyed.</summary>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this SceneObject? one) => one is { IsGone: false };
    /// <inheritdoc cref="Exists(SceneObject?)"/>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this Component? one) => one is { IsGone: false };
}

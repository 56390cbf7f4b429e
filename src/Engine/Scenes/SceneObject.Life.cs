namespace Hexmarch.Engine;

using System.Diagnostics.CodeAnalysis;

/// <summary>How objects end, or outlive their scene.</summary>
public sealed partial class SceneObject
{
    /// <summary>
    /// Hides and detaches the object and its descendants at once; their clean-up hooks run at the end of the frame.
    /// </summary>
    public void Destroy()
    {
        if (IsGone)
            return;
        Go();
        Stage.Leaving.Add(this);
    }

    /// <summary>As <see cref="Destroy"/>, the cleaning up included.</summary>
    public void DestroyNow()
    {
        if (IsGone)
            return;
        Go();
        EndComponents();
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
        // The last position stays readable for whatever still refers to the object, such as a shot in flight.
        Derive();
        MarkGone();
        Refresh();
        Leave();
    }

    private void MarkGone()
    {
        IsGone = true;
        foreach (var child in Children)
            child.MarkGone();
    }

    /// <summary>Lets every component clean up, parents first.</summary>
    internal void EndComponents()
    {
        foreach (var component in Components)
            component.End();
        foreach (var child in Children)
            child.EndComponents();
    }
}

public static class SceneObjectExtensions
{
    /// <summary>Neither missing nor destroyed.</summary>
    public static bool Exists([NotNullWhen(true)] this SceneObject? one) => one is { IsGone: false };

    /// <inheritdoc cref="Exists(SceneObject?)"/>
    public static bool Exists([NotNullWhen(true)] this Component? one) => one is { IsGone: false };
}

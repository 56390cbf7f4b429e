namespace Hexmarch.Engine;

using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Rendering;

/// <summary>
/// Dirty flags. An object notifies its dependants of a change, so that the renderer and the canvases need not poll
/// thousands of unchanged objects in every frame, at a cache miss each.
/// </summary>
public sealed partial class SceneObject
{
    // The children whose world placement was ever computed, as a linked list. The others stay dirty, and need not be told.
    private SceneObject? _firstDependant;
    private SceneObject? _nextDependant;
    private SceneObject? _previousDependant;
    private bool _isDependant;

    /// <summary>The first of its renderers' places in batches; they are a linked list.</summary>
    internal BatchSlot? FirstSlot;

    /// <summary>Its <see cref="RectNode"/>, without a search through the components.</summary>
    internal RectNode? Rect;

    /// <summary>Its rectangle or something below it has changed since a canvas has last cleared this.</summary>
    internal bool IsLayoutDirty = true;

    internal void MarkLayoutDirty()
    {
        for (var above = this; above is { IsLayoutDirty: false }; above = above.Parent)
            above.IsLayoutDirty = true;
    }

    internal void MarkInstancesDirty()
    {
        for (var slot = FirstSlot; slot is not null; slot = slot.NextOfObject)
            slot.MarkDirty();
    }

    private void Touch()
    {
        Parent?.MarkLayoutDirty();
        MarkStale();
    }

    private void MarkStale()
    {
        // A dirty transform has only dirty children: computing a child computes its parents first.
        if (_isStale)
            return;
        _isStale = true;
        MarkInstancesDirty();
        for (var child = _firstDependant; child is not null; child = child._nextDependant)
            child.MarkStale();
    }

    private void DependOnParent()
    {
        if (_isDependant || Parent is null)
            return;
        _isDependant = true;
        _nextDependant = Parent._firstDependant;
        _nextDependant?._previousDependant = this;
        Parent._firstDependant = this;
    }

    private void StopDependingOnParent()
    {
        if (!_isDependant)
            return;
        _isDependant = false;
        _nextDependant?._previousDependant = _previousDependant;
        if (_previousDependant is null)
            Parent!._firstDependant = _nextDependant;
        else
            _previousDependant._nextDependant = _nextDependant;
        _nextDependant = _previousDependant = null;
    }
}

namespace Kiv;

using Hexmarch.Engine;

/// <summary>Copies of a template in their order. The pool only grows: what is not needed is hidden.</summary>
public sealed class CopyPool
{
    private readonly List<SceneObject> _copies = [];

    public SceneObject this[int position] => _copies[position];

    public void Move(SceneObject copy, int position)
    {
        if (_copies.Remove(copy))
            _copies.Insert(Math.Min(position, _copies.Count), copy);
    }

    /// <summary>Shows exactly the first so many copies, and makes those that are missing.</summary>
    public void Show(int count, SceneObject template, SceneObject parent)
    {
        while (_copies.Count < count)
            _copies.Add(ModelTools.Create(template, parent));
        for (var i = 0; i < _copies.Count; i++)
            _copies[i].Active = i < count;
    }
}

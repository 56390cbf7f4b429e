namespace Kiv;

using Hexmarch.Engine;

/// <summary>The pool behind <see cref="ObjectService"/>: free scene objects by name, first in, first out.</summary>
public sealed class CacheService : GameService
{
    private readonly Dictionary<string, Queue<SceneObject>> _cache = [];
    private readonly HashSet<SceneObject> _held = [];

    public static CacheService single { get; private set; } = new();

    // A pooled effect still references its last caster, and through it the whole match.
    static CacheService() => Scenes.Closed += static () => single.DropEnded();

    public void OnInit()
    {
        _cache.Clear();
        _held.Clear();
    }

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    /// <summary>The oldest free object, activated. Those that ended with their scene are dropped on the way.</summary>
    public SceneObject? GetCache(string key)
    {
        if (!_cache.TryGetValue(key, out var free))
            return null;
        while (free.TryDequeue(out var obj))
        {
            _held.Remove(obj);
            if (obj.IsGone)
                continue;
            obj.Active = true;
            return obj;
        }
        return null;
    }

    /// <summary>An object that is in the pool already stays there once: it would be handed to two owners.</summary>
    public void SetCache(string key, SceneObject obj)
    {
        if (!_held.Add(obj))
            return;
        if (!_cache.TryGetValue(key, out var free))
        {
            free = [];
            _cache.Add(key, free);
        }
        free.Enqueue(obj);
    }

    public bool Holds(SceneObject obj) => _held.Contains(obj);

    private void DropEnded()
    {
        _held.RemoveWhere(obj => obj.IsGone);
        foreach (var key in _cache.Keys.ToList())
            _cache[key] = new(_cache[key].Where(_held.Contains));
    }
}

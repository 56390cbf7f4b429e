namespace Game.Effects;

using Hexmarch.Engine;
using Kiv;

/// <summary>Carries its target round while its spinning part is animated, and then puts it back.</summary>
public class TornadoEffect : DefaultEffect, AnimationHelper.Notice
{
    public AnimationManagerHelper rotation = null!;

    private SceneObject? t,
        _home;
    private bool _isCarrying;

    public override void SetTarget(SceneObject obj)
    {
        PutBack();
        rotation.SetNotice(this);
        base.SetTarget(obj);
        SceneObject.Position = obj.Position;
        t = obj;
    }

    public void OnStart(string key)
    {
        if (_isCarrying || !t.Exists())
            return;
        _isCarrying = true;
        _home = t.Parent;
        t.SetParent(rotation.SceneObject, keepWorld: true);
    }

    public void OnEnd(string key) => PutBack();

    public override void Clear()
    {
        PutBack();
        t = null;
        base.Clear();
    }

    private void PutBack()
    {
        // Its owner may have taken it back meanwhile, into the pool for example.
        if (_isCarrying && t?.Parent == rotation.SceneObject)
            t.SetParent(_home, keepWorld: true);
        _isCarrying = false;
    }
}

/// <summary>All that a black hole shows lies in its template.</summary>
public class BlackHoleEffect : DefaultEffect;

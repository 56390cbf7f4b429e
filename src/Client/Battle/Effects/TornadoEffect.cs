namespace Game.Effects;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>Carries its target round while its spinning part is animated, and then puts it back.</summary>
public class TornadoEffect : DefaultEffect, AnimationHelper.Notice
{
    public AnimationManagerHelper rotation = null!;

    /// <summary>From its axis to a figure that it whirls round.</summary>
    private static readonly Vector3 Orbit = new(0.28f, 0.22f, 0);

    private SceneObject? t,
        _home;
    private bool _isCarrying;

    /// <summary>A figure on the march. Its unit goes on moving it, so the tornado goes with it.</summary>
    private UnitSkinItem? _walker;
    private Vector3 _usualOffset;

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
        _walker = t.Get<UnitSkinItem>();
        if (_walker is not null)
        {
            _usualOffset = _walker.offset;
            return;
        }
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

    protected override void EachLateFrame()
    {
        if (_walker is null)
            return;
        if (!_walker.IsShown)
        {
            // It has fallen, and may soon be another unit's.
            _walker = null;
            return;
        }
        SceneObject.Position = _walker.SceneObject.Position - _walker.offset;
        _walker.offset = _usualOffset + Vector3.Transform(Orbit, rotation.SceneObject.Rotation);
    }

    private void PutBack()
    {
        _walker?.offset = _usualOffset;
        _walker = null;
        // Its owner may have taken it back meanwhile, into the pool for example.
        if (_isCarrying && t?.Parent == rotation.SceneObject)
            t.SetParent(_home, keepWorld: true);
        _isCarrying = false;
    }
}

/// <summary>All that a black hole shows lies in its template.</summary>
public class BlackHoleEffect : DefaultEffect;

namespace Kiv;

using System.Numerics;
using Game;
using Hexmarch.Engine;

/// <summary>How the figures glide along the places that the match reports five times a second.</summary>
public partial class UnitSkin
{
    /// <summary>Game milliseconds without a step after which the figures stand at ease.</summary>
    private const int Patience = 300;

    /// <summary>Seconds of marching between one figure and the next.</summary>
    public float _followInterval = 0.5f;

    private readonly Footsteps _steps = new();
    private double _time;
    private bool _isMoving;

    private string Gait
    {
        get
        {
            if (!_isMoving)
                return "Idle";
            return run ? "Run" : "Walk";
        }
    }

    /// <summary>Puts all figures on one spot at once.</summary>
    public override void SetPosition(Vector3 position)
    {
        _steps.Restart(position);
        _isMoving = false;
        for (var i = 0; i < objs.Count; i++)
            objs[i].SetPosition(position);
    }

    /// <summary>Where the unit is at the present game time. The leader gets there within one frame of the match.</summary>
    public void ToPosition(Vector3 position) => _steps.Add(position, Global.gameTime);

    /// <summary>One frame of the view: the element and the figures move on along the footsteps.</summary>
    public void Glide()
    {
        _time = BigGameService.single.Clock.Time;
        var place = _steps.At(_time);
        if (place != unitElement!.SceneObject.Position)
            unitElement.UpdatePosition(place);
        SetMoving(_time < _steps.EndTime + Patience && place != _steps.At(_time, Patience));
        if (!skinItemShow)
            return;

        var seconds = Stage.Clock.Delta;
        for (var i = 0; i < objs.Count; i++)
            objs[i].Step(i == 0 ? place : PlaceOf(i), seconds);
        // An attack ends at ease, also in the middle of a march.
        if (_isMoving && Figure(0) is { IsIdle: true })
            Play(Gait);
    }

    public void Stop() => SetMoving(false);

    /// <summary>Sets the figures side by side in the formation for their number, turned by so many radians.</summary>
    public void SetFormation(float angle)
    {
        var places = FormationTools.Get(objs.Count, radius);
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, angle);
        for (var i = 0; i < objs.Count; i++)
            objs[i].offset = Vector3.Transform(MathTools.ToVector3(places.ElementAtOrDefault(i)), turn);
    }

    private Vector3 PlaceOf(int figure) => _steps.At(_time, figure * _followInterval * 1000);

    private void SetMoving(bool isMoving)
    {
        if (isMoving == _isMoving)
            return;
        _isMoving = isMoving;
        Play(Gait);
    }
}

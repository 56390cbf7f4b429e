namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Gold, experience or score that was gained: it rises from its cell, or else from the HUD, and fades.</summary>
public sealed class GainHelper : ChangeItemHelper
{
    private const float Seconds = 1.2f;
    private const float Rise = 44;

    private Vector3? _place;
    private float _shownAt;

    /// <summary>Canvas units from the cell, so that gains of different kinds stand apart.</summary>
    public Vector2 offset;

    public override BindDataType bindDataType => BindDataType.String;

    /// <param name="value">the cell "x,y"; empty for a gain without one</param>
    public override void BindData(string value)
    {
        _place = value == "" ? null : Cells.OnGround(MathTools.ToVector2(value));
        _shownAt = Stage.Clock.Time;
        SceneObject.Active = true;
        SceneObject.GetOrAdd<Fade>().Alpha = 0;
    }

    protected override void EachLateFrame()
    {
        var phase = (Stage.Clock.Time - _shownAt) / Seconds;
        if (phase >= 1 || Camera.Main is not { } view)
        {
            SceneObject.Active = false;
            OnRecovery();
            return;
        }
        var start = _place is { } place
            ? view.ToScreen(place) with { Z = 0 } + new Vector3(offset * SystemInput.scale, 0)
            : SceneObject.Parent!.Position;
        SceneObject.Position = start + new Vector3(0, Rise * phase * SystemInput.scale, 0);
        SceneObject.GetOrAdd<Fade>().Alpha = Math.Min(1, 3 * (1 - phase));
    }
}

/// <summary>A line of news that fades away some seconds after it was bound.</summary>
public sealed class ExpiringHelper : NodeHelper
{
    private const float FadeSeconds = 0.5f;

    private float _endsAt;

    public float seconds = 5;

    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj)
    {
        _endsAt = Stage.Clock.Time + seconds;
        SceneObject.Active = true;
    }

    protected override void EachFrame()
    {
        var left = _endsAt - Stage.Clock.Time;
        SceneObject.GetOrAdd<Fade>().Alpha = Math.Clamp(left / FadeSeconds, 0, 1);
        SceneObject.Active = left > 0;
    }
}

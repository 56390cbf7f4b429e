namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// Quick clicks at one place belong to the control that got the first one. When that one has changed the page, the second
/// click of a double click must not press whatever stands there now. Nor must a click press what has just come up by itself.
/// </summary>
internal sealed class ClickSeries
{
    /// <summary>A longer pause in seconds ends the series.</summary>
    private const float Pause = 0.3f;

    /// <summary>So many pixels away begins another one.</summary>
    private const float Reach = 10;

    /// <summary>The next click may wait for a frame that builds a page, which is no pause of the player.</summary>
    private const float LongestFrame = 0.1f;

    /// <summary>So many seconds pass until the player has seen what has come up.</summary>
    private const float TimeToNotice = 0.7f;

    private object? _control;
    private Vector2 _place;
    private float _rest;
    private float _unnoticed;

    /// <summary>A click at the same place would be the second half of a double click.</summary>
    public bool GoesOn => _control is not null && _rest < Pause;

    /// <summary>The player was still aiming at what stood there before.</summary>
    public bool IsSurprised => _unnoticed > 0;

    public void Surprise() => _unnoticed = TimeToNotice;

    /// <summary>Called in every frame.</summary>
    public void Step(float seconds)
    {
        var passed = MathF.Min(seconds, LongestFrame);
        _rest += passed;
        _unnoticed -= passed;
    }

    /// <summary>False for a press that continues the series of another control.</summary>
    public bool Takes(object? control, Vector2 place)
    {
        var isNext = GoesOn && Vector2.Distance(place, _place) <= Reach;
        _rest = 0;
        if (isNext && _control != control)
            return false;
        _control = control;
        _place = place;
        return true;
    }

    public void Release() => _rest = 0;
}

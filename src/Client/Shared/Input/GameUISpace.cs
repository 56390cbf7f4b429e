namespace Kiv;

using System.Numerics;

/// <summary>The root of a scene whose map is steered by the pointer: battles, replays and the editor.</summary>
public class GameUISpace : ScreenUISpace
{
    public bool screenRound;

    /// <summary>Degrees.</summary>
    public virtual void ScreenRound(float angle) { }

    /// <summary>A click that another control passes on, such as a minimap.</summary>
    public virtual void Click(Vector2 position) => ScreenClick(position.X, position.Y);

    private protected override void DispatchRound()
    {
        if (screenRound && SystemInput.sr != 0 && MayMoveCamera)
            ScreenRound(SystemInput.sr);
    }
}

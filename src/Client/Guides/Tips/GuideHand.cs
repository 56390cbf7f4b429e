namespace Game.Scripts.Helper;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Makes a tip's gesture again and again: a click on one point, or a drag through several.</summary>
public sealed class GuideHand : Component
{
    /// <summary>The style class of the hand while it holds the button.</summary>
    public const string PressedClass = "pressed";

    // Seconds: before the press, on each point, between two points, and after the release.
    private const float Hover = 0.5f;
    private const float Dwell = 0.2f;
    private const float Travel = 0.8f;
    private const float Rest = 0.4f;

    public void Show(List<Vector2> points, float seconds)
    {
        var pressedFor = Dwell + (points.Count - 1) * (Travel + Dwell);
        var sincePress = seconds % (Hover + pressedFor + Rest) - Hover;
        SceneObject.Get<StyledBox>()!.SetClass(PressedClass, sincePress >= 0 && sincePress < pressedFor);

        var leg = Math.Clamp((int)(sincePress / (Travel + Dwell)), 0, points.Count - 1);
        var part = Math.Clamp((sincePress - leg * (Travel + Dwell) - Dwell) / Travel, 0, 1);
        var eased = part * part * (3 - 2 * part);
        var next = points[Math.Min(leg + 1, points.Count - 1)];
        SceneObject.Position = new(Vector2.Lerp(points[leg], next, eased), 0);
    }
}

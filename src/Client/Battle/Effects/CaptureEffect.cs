namespace Game.Effects;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>A building changes hands: rings in the new owner's colour run out over the ground, and confetti flies.</summary>
public class CaptureEffect : Component
{
    public float time = 1.1f;

    /// <summary>The width that the rings reach, and the seconds between one and the next.</summary>
    public float reach = 5,
        stagger = 0.15f;
    public List<SpriteRenderer> rings = [];
    public Particles? confetti;

    private Colour _colour;
    private float _age;

    public static void Show(Vector3 place, Colour colour) =>
        ObjectService
            .single.MakeEffect("Other/Capture", place, Quaternion.Identity)
            ?.Get<CaptureEffect>()
            ?.Play(colour);

    protected void Play(Colour colour)
    {
        _colour = colour;
        _age = 0;
        confetti?.StartColour = colour;
        confetti?.Play();
        ShapeRings();
    }

    protected override void EachFrame()
    {
        _age += Stage.Clock.Delta;
        ShapeRings();
        if (_age > time + stagger * rings.Count)
            Hide();
    }

    public void Hide() => ObjectService.single.DestroyObj(SceneObject);

    private void ShapeRings()
    {
        for (var i = 0; i < rings.Count; i++)
        {
            var part = Math.Clamp((_age - i * stagger) / time, 0, 1);
            rings[i].SceneObject.LocalScale = new(MathTools.easeOutCubic(0, reach, part));
            rings[i].Colour = _colour.WithAlpha(1 - part * part);
        }
    }
}

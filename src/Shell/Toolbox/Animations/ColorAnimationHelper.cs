/*
 * Blends between two colours as the animation advances and writes the result to one kind of
 * target. Init looks on Animated for whichever components were not assigned beforehand, so an
 * assigned one is kept. OnUpdate then computes the colour and hands it to the target that type
 * selects; with None, or when that component is missing, nothing changes.
 */
namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

public enum ColorAnimationType
{
    None,
    Image,
    Text,
    TextPro,
    Material,
}

/// <summary>Blends the colour of an image, a text or a material.</summary>
public class ColorAnimationHelper : AnimationHelper
{
    public Image? image;
    public Text? text;
    public Text? textPro;
    public MeshRendererBase? renderer;
    public string materialColorText = "_Color";
    public ColorAnimationType type;
    public Curve curve = Curve.Straight;
    public Colour start;
    public Colour end;

    protected override void Init()
    {
        image ??= Animated.Get<Image>();
        text ??= Animated.Get<Text>();
        textPro ??= Animated.Get<Text>();
        renderer ??= Animated.Get<MeshRendererBase>();
    }

    protected override void OnUpdate(float value)
    {
        // The clamp follows the curve, so a shaped value of 1.2 gives exactly the end colour.
        var colour = Colour.Lerp(start, end, Math.Clamp(Shaped(curve, value), 0, 1));
        switch (type)
        {
            case ColorAnimationType.Image:
                image?.Colour = colour;
                break;
            case ColorAnimationType.Text:
                text?.Colour = colour;
                break;
            case ColorAnimationType.TextPro:
                textPro?.Colour = colour;
                break;
            case ColorAnimationType.Material:
                renderer?.Material.SetColour(materialColorText, colour);
                break;
        }
    }
}

namespace Game.Scripts.Overlay;

using Kiv;

/// <summary>For a text of several parts that float up together. Whoever plays it moves the parts and closes it.</summary>
public class MultipleAnimText : OverlayText
{
    public TextHelper? text;
    public AnimationHelper? animation;

    /// <summary>The animation's end hook: it leaves the text where it is.</summary>
    public virtual void OnEnd() { }
}

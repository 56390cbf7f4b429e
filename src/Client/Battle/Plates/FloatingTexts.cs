namespace Game.Scripts.Overlay;

using Game.Scripts.Panel;
using Hexmarch;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>Floats up from a plate, and goes back to its pool when its animation has ended.</summary>
public abstract class AnimatedOverlay : OverlayText, AnimationHelper.Notice
{
    public AnimationHelper? animation;

    public override void OnPlay(string text)
    {
        animation?.SetNotice(this);
        animation?.Forward();
    }

    public void OnStart(string key) { }

    public void OnEnd(string key)
    {
        Close();
        animation?.Restore();
    }
}

/// <summary>A floating number.</summary>
public class AnimText : AnimatedOverlay
{
    public Text? text;

    /// <summary>For a number with a plus, and for all others.</summary>
    public Colour gain = Colour.White,
        loss = Colour.White;

    public override void OnPlay(string content)
    {
        text?.Content = content;
        text?.Colour = content.StartsWith('+') ? gain : loss;
        base.OnPlay(content);
    }
}

/// <summary>A floating picture, chosen by the played text.</summary>
public class AnimImage : AnimatedOverlay
{
    public NodeHelper? image;

    public override void OnPlay(string key)
    {
        image?.SetData(key);
        base.OnPlay(key);
    }
}

/// <summary>A text that stands over a plate for a while.</summary>
public class ContentText : OverlayText
{
    public PlateLabel? text;

    /// <summary>In seconds.</summary>
    public int time = 2;

    public override void OnPlay(string content)
    {
        text?.Set(content);
        CallLater(nameof(Close), Close, time);
    }
}

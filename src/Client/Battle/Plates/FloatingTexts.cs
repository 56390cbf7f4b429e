namespace Game.Scripts.Overlay;

using System.Globalization;
using System.Numerics;
using Game.Scripts.Panel;
using Hexmarch;
using Hexmarch.Engine;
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

    public void OnEnd(string key) => Hide();

    public void Hide()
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

    private float _playedAt;

    public static string Signed(int amount) => amount.ToString("+0;-0", CultureInfo.InvariantCulture);

    /// <summary>Hits that come together would lie upon each other: a young number takes in another of its sign.</summary>
    public bool TryAdd(int amount)
    {
        const float Young = 0.45f;
        if (Stage.Clock.Time - _playedAt > Young || text is null)
            return false;
        if (
            !int.TryParse(text.Content, CultureInfo.InvariantCulture, out var shown)
            || Math.Sign(shown) != Math.Sign(amount)
        )
        {
            return false;
        }

        text.Content = Signed(shown + amount);
        return true;
    }

    public override void OnPlay(string content)
    {
        _playedAt = Stage.Clock.Time;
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

/// <summary>Springs up over a building that enemies march to, with their number in their side's colour.</summary>
public class AlarmSign : AnimImage
{
    public Image plate = null!;
    public Text number = null!;

    /// <summary>A hero or a machine that comes alone: its health is no number of troops.</summary>
    public Image loner = null!;

    public void Play(UnitState attacker, int troops)
    {
        var side = SideLook.Colour(attacker.Identity, attacker.Relation);
        // Higher up it would seem to belong to a neighbour, or to be an army's number.
        if (item is BuildPanel building)
            SceneObject.LocalPosition = new(0, building.Top, 0);
        plate.Colour = side;
        number.Colour = loner.Colour = SideLook.InkOn(side);
        number.Content = troops > 0 ? troops.ToString(CultureInfo.InvariantCulture) : "";
        loner.SceneObject.Active = troops == 0;
        if (troops == 0)
            loner.Sprite = Plates.Icon("Unit", attacker.Key);
        OnPlay("");
    }
}

/// <summary>A sign at the left end of a building's number. Whoever plays it closes it.</summary>
public class PlateSign : OverlayText
{
    public override void OnPlay(string text)
    {
        if (item is BuildPanel plate)
            SceneObject.Position = new(plate.LeftEnd, 0);
    }
}

/// <summary>A line from an army to its number, with a dot in the side's colour on the army. It lies below all plates.</summary>
public class PlateLeader : OverlayText
{
    public Image foot = null!;

    public override void OnPlay(string text)
    {
        SceneObject.SetParent(item!.SceneObject.Parent);
        SceneObject.Index = 0;
    }

    /// <param name="army">where the army stands, in the units of the plates</param>
    public void Set(Vector2 army, Vector2 toNumber, Colour colour)
    {
        SceneObject.LocalPosition = new(army, 0);
        SceneObject.LocalAngles = new(0, 0, Drag2DSelect.CalculateAngle2D(default, toNumber, Vector2.UnitY));
        SceneObject.Get<RectNode>()!.Height = toNumber.Length();
        foot.Colour = colour;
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
        if (item is SidePanel owner)
            text?.Flash(content, time, owner, isVital: true);
        else
            text?.Set(content);
        CallLater(nameof(Close), Close, time);
    }
}

namespace Game.Scripts.Panel;

using System.Numerics;
using Game.Scripts.Overlay;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A plate that has its owner's colour, shows buffs, and can say something for a while.</summary>
public abstract class SidePanel : OverlayItem
{
    /// <summary>Canvas units that a name above the number takes.</summary>
    protected const float CaptionHeight = 30;

    /// <summary>The room that the number takes, in canvas units.</summary>
    public Vector2 size;

    /// <summary>Filled with the side's colour; written upon it.</summary>
    public List<Image> colorImages = [];
    public List<Graphic> inks = [];

    /// <summary>Its border tells the player's own, his partners' and everybody else's apart, whatever colours the sides have.</summary>
    public Image? rim;
    public Colour ownRim = Colour.White,
        partnerRim = Colour.White,
        otherRim = Colour.Black;

    /// <summary>The ink on dark and on light colours.</summary>
    public Colour lightInk = Colour.White,
        darkInk = Colour.Black;
    public BuffSigns? buffList;
    public PlateLabel? bubble,
        valueList;

    /// <summary>Seconds that the bubble and the list of values stay.</summary>
    public float textTime = 3;

    private bool _saysValue;

    /// <summary>Where it stands or is sliding to. The plates of units keep out of it.</summary>
    public PlateBounds Bounds { get; protected set; }

    /// <summary>Whether the number, or what is being said, takes a part of this place.</summary>
    public bool LiesOn(PlateBounds place)
    {
        if (Bounds.Overlaps(place) || IsUnder(bubble, place))
            return true;
        // Each label that looks for room asks all plates, and in a crowd a lambda for each would be most of the garbage.
        foreach (var text in list)
        {
            if (text is ContentText note && IsUnder(note.text, place))
                return true;
        }
        return false;
    }

    public virtual void Set(Identity identity, Group group, Relation relation)
    {
        var colour = SideLook.Colour(identity, relation);
        var isLight = SideLook.IsLight(colour);
        foreach (var image in colorImages)
            image.Colour = colour;
        foreach (var graphic in inks)
            graphic.Colour = isLight ? darkInk : lightInk;
        rim?.BorderColour = relation switch
        {
            Relation.Self => ownRim,
            Relation.Partner => partnerRim,
            _ => otherRim,
        };
    }

    public void RefreshBuff(string[] types) => buffList?.Set(types);

    /// <summary>It tells what the building or the unit can do now.</summary>
    public bool ShowsValue => _saysValue && valueList is { IsShown: true };

    public virtual void SetText(string text) => Say(bubble, Texts.Translate(text), isVital: true);

    /// <param name="name">of what the figures belong to, since a neighbour may stand just as near</param>
    public virtual void ShowValue(string name, Json values)
    {
        var figures = values.Count > 0 ? $"  ·  {Plates.Describe(values)}" : "";
        Say(valueList, Texts.Translate(name) + figures, isVital: false);
        _saysValue = true;
    }

    /// <summary>How far a plate has to slide down so that the HUD's bars do not hide it.</summary>
    protected static float DepthUnderBars(in PlateBounds place)
    {
        const float Farthest = 130;
        var overlays = OverlayService.single;
        var (barStart, barEnd) = (overlays.ToCanvas(overlays.Bars.Min), overlays.ToCanvas(overlays.Bars.Max));
        var isAside = place.Max.X < barStart.X || place.Min.X > barEnd.X;
        return isAside ? 0 : Math.Clamp(place.Max.Y - barStart.Y, 0, Farthest);
    }

    /// <summary>Stands above the model as the camera sees it: from above, its far side reaches higher than its top.</summary>
    protected void PlaceAbove(Vector3 foot, float height, float radius, Camera camera) =>
        PlaceOver(foot + Vector3.UnitY * height + camera.SceneObject.Up * radius, camera);

    /// <summary>What was said is not said again when the plate is next opened, perhaps over somebody else.</summary>
    protected override void WhenHidden() => FallSilent();

    /// <summary>Both labels stand in one place, so the newer one replaces the other.</summary>
    private void Say(PlateLabel? label, string text, bool isVital)
    {
        FallSilent();
        label?.Flash(text, textTime, owner: this, isVital);
    }

    private void FallSilent()
    {
        bubble?.Hide();
        valueList?.Hide();
        _saysValue = false;
    }

    private static bool IsUnder(PlateLabel? label, in PlateBounds place) =>
        label is { IsShown: true } && PlateBounds.Of(label.Rect).Overlaps(place);
}

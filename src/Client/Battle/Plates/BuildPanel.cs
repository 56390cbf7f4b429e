namespace Game.Scripts.Panel;

using System.Numerics;
using Game.Defines;
using Game.Elements;
using Game.Scripts.Overlay;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>How much of a building's plate the table view has room for.</summary>
public enum PlateDetail
{
    All,
    Number,
    Dot,
}

/// <summary>The plate of a building: above its roof in the near view, in its place in the table view.</summary>
public partial class BuildPanel : SidePanel
{
    /// <summary>What only the near view shows.</summary>
    public SceneObject common = null!;

    /// <summary>Holds all parts, and stands at one of the two points.</summary>
    public RectNode body = null!;

    /// <summary>The number with its details. It springs up alone: a long text beside it would not fit into the window.</summary>
    public SceneObject plate = null!;

    public Vector2 fullPoint,
        simplePoint;

    /// <summary>What goes first where the table view has little room, and how large the rest of the plate is then.</summary>
    public List<SceneObject> details = [];
    public Vector2 smallSize,
        dotSize;
    public float smallFontSize = 20;

    /// <summary>World units between the top of the building and the plate.</summary>
    public float roofDepth = 0.2f;

    /// <summary>Lets the plate spring up.</summary>
    public AnimationHelper? pop;

    public Image icon = null!;
    public PlateLabel nameText = null!,
        targetText = null!;
    public Text numText = null!,
        otherNumText = null!,
        additionalHealthText = null!;

    /// <summary>How full the building is, and how whole its shield; the ground of the guests' number.</summary>
    public Image numImage = null!,
        otherNumPlate = null!,
        additionalHealthImage = null!;

    /// <summary>The groups around the capacity bar, the guests' number and the shield.</summary>
    public SceneObject health = null!,
        otherNum = null!,
        shield = null!;

    /// <summary>Beside the shield: the walls are down, or they stand.</summary>
    public SceneObject gateOpen = null!,
        gateClose = null!;
    public SceneObject level = null!;
    public List<SceneObject> levelStars = [];
    public SceneObject levelUp = null!,
        powerUp = null!,
        RepairImage = null!,
        auto = null!;
    public SceneObject notControl = null!,
        fixedLevel = null!,
        hero = null!,
        Strengthen = null!;
    public Image Tool = null!;

    /// <summary>The sign of the building's team, in the team's colour.</summary>
    public Image team = null!,
        flag = null!;

    /// <summary>Follows the key of a text whose short form is meant.</summary>
    private const string ShortForm = " (SHORT)";

    private int _toolId;
    private PlateDetail _detail;
    private (Vector2 Pill, Vector2 Number, float FontSize, Vector2 Target) _fullLook;

    public bool isFull { get; private set; } = true;

    /// <summary>A capital stands out among the numbers.</summary>
    private float SmallScale => element is BuildElement { State.Family: BuildFamily.Base } ? 1.2f : 1;

    /// <summary>Of the box around the number, in pixels.</summary>
    public Vector2 LeftEnd => Pill?.WorldPoint(new(0, 0.5f)) ?? default;

    /// <summary>Where the plate ends, with its name, in canvas units above its place.</summary>
    public float Top =>
        isFull
            ? fullPoint.Y + size.Y / 2 + (HasCaption ? CaptionHeight : 0)
            : simplePoint.Y + BoundsWith(_detail).Size.Y / 2;

    private bool HasCaption => nameText.IsShown || targetText.IsShown;

    private RectNode? Pill => rim?.SceneObject.Get<RectNode>();

    public override string GetName() => "Elements-Build";

    /// <summary>
    /// The pixel is on the number or on the arrow that offers an upgrade, or in the near view on the building between the
    /// number and its foot.
    /// </summary>
    public bool Covers(Vector2 pixel, Camera camera)
    {
        if (element is null || !IsShown || Pill is not { } pill)
            return false;
        if (IsOnSign(levelUp, pixel) || IsOnSign(powerUp, pixel))
            return true;
        var lowerLeft = pill.WorldPoint(Vector2.Zero);
        var upperRight = pill.WorldPoint(Vector2.One);
        // Under the HUD's bars, the number has slid below the foot.
        var bottom = isFull ? Math.Min(lowerLeft.Y, camera.ToScreen(element.GetPosition()).Y) : lowerLeft.Y;
        return Vector2.Clamp(pixel, lowerLeft with { Y = bottom }, upperRight) == pixel;
    }

    public bool CoversWithNumber(Vector2 pixel) => rim is not null && IsOnSign(rim.SceneObject, pixel);

    private static bool IsOnSign(SceneObject sign, Vector2 pixel)
    {
        if (!sign.IsShown || sign.Get<RectNode>() is not { } room)
            return false;
        var lowerLeft = room.WorldPoint(Vector2.Zero);
        var upperRight = room.WorldPoint(Vector2.One);
        return Vector2.Clamp(pixel, lowerLeft, upperRight) == pixel;
    }

    /// <summary>The room that the plate would take in the table view.</summary>
    public PlateBounds BoundsWith(PlateDetail detail)
    {
        var room = detail switch
        {
            PlateDetail.All => size,
            PlateDetail.Number => smallSize * SmallScale,
            _ => dotSize,
        };
        return PlateBounds.Around(MathTools.ToUIVector2(SceneObject.LocalPosition) + simplePoint, room, headroom: 0);
    }

    public void SetDetail(PlateDetail detail)
    {
        if (detail == _detail || Pill is not { } pill || numText.SceneObject.Get<RectNode>() is not { } number)
            return;
        if (_detail == PlateDetail.All)
            _fullLook = (pill.SizeDelta, number.AnchoredPosition, numText.FontSize, targetText.Rect.AnchoredPosition);
        _detail = detail;
        var isWhole = detail == PlateDetail.All;
        foreach (var part in details)
            part.Active = isWhole;
        numText.SceneObject.Active = detail != PlateDetail.Dot;
        pill.SizeDelta = isWhole ? _fullLook.Pill : BoundsWith(detail).Size;
        number.AnchoredPosition = isWhole ? _fullLook.Number : new(0, _fullLook.Number.Y);
        numText.FontSize = isWhole ? _fullLook.FontSize : smallFontSize * SmallScale;
        // Above, it would lie on a neighbour's number where plates stand close.
        targetText.Rect.AnchoredPosition = isWhole
            ? _fullLook.Target
            : new((pill.SizeDelta.X + targetText.Rect.Width) / 2, 0);
    }

    public override void Refresh(Camera camera)
    {
        if (element is null)
            return;
        if (isFull)
            PlaceAbove(element.GetPosition(), element.GetHeight(), roofDepth, camera);
        else
            PlaceOver(element.GetPosition(), camera);

        if (!isFull)
        {
            Bounds = BoundsWith(_detail);
            return;
        }
        var middle = MathTools.ToUIVector2(SceneObject.LocalPosition) + fullPoint;
        Bounds = PlateBounds.Around(middle, size, HasCaption ? CaptionHeight : 0);
    }

    /// <summary>Slides down from under the HUD's bars, in front of its building.</summary>
    protected override Vector3 Adjust(Vector3 place)
    {
        if (!isFull)
            return place;
        var middle = MathTools.ToUIVector2(place);
        var room = new PlateBounds(middle - new Vector2(size.X / 2, 0), middle + new Vector2(size.X / 2, Top));
        return place with { Y = place.Y - DepthUnderBars(room) };
    }

    public override void Set(Identity identity, Group group, Relation relation)
    {
        base.Set(identity, group, relation);
        team.SceneObject.Active = group != Group.None;
        team.Colour = ColorTools.Get("Team", $"{group}");
        flag.Colour = SideLook.InkOn(team.Colour);
    }

    /// <summary>Shows the building's icon, or that of its family when it has none.</summary>
    public void SetKey(string key, string family) =>
        icon.Sprite = Plates.Icon("Build", key) ?? Plates.Icon("Build", family);

    /// <param name="custom">a name that a map maker has typed is not translated</param>
    public void SetName(string name, string mark, bool custom)
    {
        targetText.Hide();
        nameText.Set((custom || name.Length == 0 ? name : Texts.Translate(name)) + mark);
    }

    public void SetTargetName(string name)
    {
        nameText.Hide();
        targetText.Set(Texts.Translate(name));
    }

    /// <summary>The player sees his own troops apart from those of his partners; of others he sees the sum.</summary>
    /// <param name="guests">all troops of other sides inside</param>
    /// <param name="localGuests">those of them that are the player's</param>
    /// <param name="guest">the partner whose they are</param>
    public void SetNum(int num, int all, int guests, int localGuests, Relation relation, Identity guest)
    {
        var apart = relation switch
        {
            Relation.Self => guests,
            Relation.Partner => localGuests,
            _ => 0,
        };
        var shown = num + guests - apart;
        numText.SetNumber(shown);
        // Four digits would cover the icon.
        numText.SceneObject.LocalScale = new(shown > 999 ? 0.78f : 1);
        numImage.FillAmount = all > 0 ? (float)num / all : 1;
        health.Active = relation == Relation.Self;
        otherNum.Active = apart > 0;
        if (apart == 0)
            return;
        var side =
            relation == Relation.Self
                ? SideLook.Colour(guest, Relation.Partner)
                : SideLook.Colour((Identity)Global.playerId, Relation.Self);
        otherNumPlate.Colour = side;
        otherNumText.Colour = SideLook.InkOn(side);
        otherNumText.SetNumber(apart);
    }

    public void ShowHealth(bool isKnown)
    {
        if (isKnown)
            return;
        numText.Content = "?";
        health.Active = otherNum.Active = false;
    }

    public void ShieldHealth(int left, int all)
    {
        shield.Active = all >= 1;
        if (all < 1)
            return;
        additionalHealthImage.FillAmount = (float)left / all;
        additionalHealthText.Content = $"{left}/{all}";
    }

    public void SetGateOpen(bool open)
    {
        gateOpen.Active = open;
        gateClose.Active = !open;
    }

    /// <summary>Draws the eye to a capture or an upgrade. In the table view it would cover its neighbours.</summary>
    public void Pop()
    {
        if (isFull)
            pop?.Forward();
    }

    public void ShowLevel(bool shown) => level.Active = shown;

    public void SetLevel(int stars)
    {
        for (var i = 0; i < levelStars.Count; i++)
            levelStars[i].Active = i < stars;
    }

    public void ShowLevelUp(bool shown) => levelUp.Active = shown;

    public void ShowPowerUp(bool shown) => powerUp.Active = shown;

    public void ShowRepair(bool shown) => RepairImage.Active = shown;

    public void SetAuto(bool shown) => auto.Active = shown;

    public void ShowNotControl(bool shown) => notControl.Active = shown;

    public void ShowFixedLevel(bool shown) => fixedLevel.Active = shown;

    public void ShowStrengthen(bool shown) => Strengthen.Active = shown;

    public void ShowTool(bool shown, int toolId)
    {
        Tool.SceneObject.Parent!.Active = shown;
        if (toolId != _toolId)
            Tool.Sprite = Plates.Icon("Item", GameCoreManager.single.GetTool(toolId)?.Icon ?? "");
        _toolId = toolId;
    }

    /// <summary>A hero is inside.</summary>
    public void ShowHero(bool shown) => hero.Active = shown;

    /// <summary>The table view has room for a word or two, and only some texts have a short form.</summary>
    public override void SetText(string text)
    {
        if (isFull)
            base.SetText(text);
        else if (Texts.Find(text + ShortForm) is { Length: > 0 } brief && !list.Exists(note => note is ContentText))
            OverlayService.single.ApplyOverlayText("note", this, note => note.Play(brief));
    }

    public override void ShowValue(string name, Json values)
    {
        if (isFull)
            base.ShowValue(name, values);
    }

    public void FullShow() => SetFull(true);

    public void SimpleShow() => SetFull(false);

    private void SetFull(bool full)
    {
        isFull = common.Active = full;
        body.AnchoredPosition = full ? fullPoint : simplePoint;
        if (full)
            SetDetail(PlateDetail.All);
    }
}

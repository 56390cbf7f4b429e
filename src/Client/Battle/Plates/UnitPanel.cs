namespace Game.Scripts.Panel;

using System.Numerics;
using Game.Basics;
using Game.Elements;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>The plate of a unit. Plain troops have little more than their number, so most parts may be missing.</summary>
public class UnitPanel : SidePanel
{
    private const float HeadDepth = 0.12f;

    /// <summary>Canvas units a second.</summary>
    private const float DodgeSpeed = 400;

    /// <summary>The search for room costs the square of the plates, and among more than these there is none to be found.</summary>
    private const int MostSortedPlates = 150;

    public Text text = null!;

    /// <summary>The group around the number and the health bar.</summary>
    public SceneObject healthBody = null!;

    public Image? health,
        icon;
    public PlateLabel? nameText,
        statusText;

    /// <summary>What only the near view shows, and what the table view leaves out where it is crowded.</summary>
    public SceneObject? common,
        bar;

    private bool _isFull = true;
    private float? _tagHeight;
    private float? _dodge;

    public override string GetName() => "Elements-Unit";

    public override void Refresh(Camera camera)
    {
        if (element is null)
            return;
        if (_isFull)
            PlaceAbove(element.GetRealPosition(), element.GetHeight(), HeadDepth, camera);
        else
            PlaceOver(element.GetRealPosition(), camera);
    }

    /// <summary>Over the figure's head in the near view, in its place in the table view.</summary>
    public void SetFull(bool isFull)
    {
        _isFull = isFull;
        common?.Active = isFull;
        if (isFull)
            ShowBar(true);
    }

    /// <summary>Without its bar a machine or a hero is one disc, which then stands in the middle.</summary>
    public void ShowBar(bool shown)
    {
        if (bar is null || bar.Active == shown)
            return;
        bar.Active = shown;
        var tag = healthBody.Get<RectNode>()!;
        var discOffset = rim?.SceneObject.Get<RectNode>()?.AnchoredPosition.X ?? 0;
        tag.AnchoredPosition = tag.AnchoredPosition with { X = shown ? 0 : -discOffset };
    }

    /// <summary>The building that the unit is leaving or nearing. Its plate would cover this one just when both numbers matter.</summary>
    public BuildElement? Neighbour { get; set; }

    /// <summary>Troops that pass a building do not cover its number.</summary>
    public void SendToBack() => SceneObject.Index = 0;

    public void SetName(string name) => nameText?.Set(Texts.Translate(name));

    public void SetIcon(string unitKey) => icon?.Sprite = Plates.Icon("Unit", unitKey);

    public void SetNum(int num) => text.SetNumber(num);

    public void ShowHealth(bool shown) => healthBody.Active = shown;

    public void SetHealth(int left, int all) => health?.FillAmount = all > 0 ? (float)left / all : 0;

    public void SetStatus(GameUnitStatus status)
    {
        var word = status switch
        {
            GameUnitStatus.Moving => "进攻",
            GameUnitStatus.Retreating => "返程",
            GameUnitStatus.Die => "死亡",
            _ => null,
        };
        if (word is not null)
            statusText?.Set(Texts.Translate(word));
    }

    protected override void WhenHidden()
    {
        base.WhenHidden();
        _dodge = null;
    }

    /// <summary>Slides up or down to where it covers no other plate. A plate that has just opened is there at once.</summary>
    protected override Vector3 Adjust(Vector3 place)
    {
        var tagHeight = _tagHeight ??= healthBody.Get<RectNode>()!.AnchoredPosition.Y;
        if (!_isFull)
            place.Y -= tagHeight;
        var hasCaption = (nameText ?? statusText)?.IsShown == true;
        var middle = new Vector2(place.X, place.Y + tagHeight);
        var room = bar is { Active: false } ? new(size.Y) : size;
        var home = PlateBounds.Around(middle, healthBody.Active ? room : default, hasCaption ? CaptionHeight : 0);
        Bounds = FindRoom(home);

        var wanted = Bounds.Min.Y - home.Min.Y;
        var before = _dodge ?? wanted;
        var step = DodgeSpeed * Stage.Clock.RealDelta;
        _dodge = before + Math.Clamp(wanted - before, -step, step);
        return place with { Y = place.Y + _dodge.Value };
    }

    /// <summary>The first obstacle decides the direction. Up is preferred, since the figure stands below.</summary>
    private PlateBounds FindRoom(PlateBounds bounds)
    {
        const float UpwardBias = 6;
        const int MostSteps = 3;
        bool? goesUp = null;
        for (var step = 0; step < MostSteps && FindObstacle(bounds) is { } obstacle; step++)
        {
            goesUp ??= bounds.Middle.Y + UpwardBias > obstacle.Bounds.Middle.Y;
            bounds = goesUp.Value ? bounds.Above(obstacle.Bounds) : bounds.Below(obstacle.Bounds);
        }
        return bounds;
    }

    /// <summary>It gives way to its neighbour, and to the plates that were opened before it.</summary>
    private SidePanel? FindObstacle(in PlateBounds bounds)
    {
        if (Neighbour?.Panel is { } neighbour && neighbour.Bounds.Overlaps(bounds))
            return neighbour;
        var open = OverlayService.single.overlayItemList;
        if (open.Count > MostSortedPlates)
            return null;
        foreach (var item in open)
        {
            if (item == this)
                break;
            if (item is SidePanel plate && plate.Bounds.Overlaps(bounds))
                return plate;
        }
        return null;
    }
}

namespace Game.Scripts.Panel;

using System.Numerics;
using Game.Basics;
using Game.Elements;
using Game.Scripts.Overlay;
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

    /// <summary>In the near view the figure stands below its number, and its companions beside it.</summary>
    private static readonly Vector2[] NearWays = [Vector2.UnitY, -Vector2.UnitY],
        TableWays = [Vector2.UnitY, -Vector2.UnitY, Vector2.UnitX, -Vector2.UnitX];

    /// <summary>The places that a search for room has still to look at, the nearest first.</summary>
    private static readonly PriorityQueue<PlateBounds, float> _places = new();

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
    private Vector2? _dodge;

    /// <summary>What the last search for room has found, and when the next one may be.</summary>
    private Vector2 _aside;
    private double _nextSearch;
    private PlateLeader? _leader;

    private static bool IsCrowd => OverlayService.single.overlayItemList.Count > MostSortedPlates;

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

    /// <summary>The pixel is on the number.</summary>
    public bool Covers(Vector2 pixel) => healthBody.IsShown && Bounds.Contains(OverlayService.single.ToCanvas(pixel));

    /// <summary>Without its bar a machine or a hero is one disc, which then stands in the middle.</summary>
    public void ShowBar(bool shown)
    {
        if (bar is null || bar.Active == shown)
            return;
        bar.Active = shown;
        var tag = healthBody.Get<RectNode>()!;
        var discOffset = rim?.SceneObject.Get<RectNode>()?.AnchoredPosition.X ?? 0;
        var shift = shown ? discOffset : -discOffset;
        tag.AnchoredPosition += new Vector2(shift, 0);
        if (buffList?.SceneObject.Get<RectNode>() is { } buffs)
            buffs.AnchoredPosition += new Vector2(shift, 0);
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
        CloseLeader();
    }

    /// <summary>Slides aside to where it covers no other plate. A plate that has just opened is there at once.</summary>
    protected override Vector3 Adjust(Vector3 place)
    {
        var tagHeight = _tagHeight ??= healthBody.Get<RectNode>()!.AnchoredPosition.Y;
        if (!_isFull)
            place.Y -= tagHeight;
        var hasCaption = (nameText ?? statusText)?.IsShown == true;
        var middle = new Vector2(place.X, place.Y + tagHeight);
        var room = bar is { Active: false } ? new(size.Y) : size;
        var home = PlateBounds.Around(middle, healthBody.Active ? room : default, hasCaption ? CaptionHeight : 0);
        Bounds = FindRoom(_isFull ? home.Moved(new(0, -DepthUnderBars(home))) : home);

        var wanted = Bounds.Min - home.Min;
        var before = _dodge ?? wanted;
        var left = wanted - before;
        var step = DodgeSpeed * Stage.Clock.RealDelta;
        var dodge = left.Length() <= step ? wanted : before + Vector2.Normalize(left) * step;
        _dodge = dodge;
        // Near, the number still stands close above its figure when it no longer lies on its own place.
        ShowLeader(middle, dodge, reach: room * (_isFull ? 1.5f : 0.5f));
        return place + new Vector3(dodge, 0);
    }

    /// <summary>A line leads to the army as soon as the number no longer lies on it.</summary>
    private void ShowLeader(Vector2 army, Vector2 dodge, Vector2 reach)
    {
        var isAway = !IsCrowd && (Math.Abs(dodge.X) > reach.X || Math.Abs(dodge.Y) > reach.Y);
        if (!isAway)
        {
            CloseLeader();
            return;
        }
        if (_leader is null)
        {
            OverlayService.single.ApplyOverlayText(
                "leader",
                this,
                line =>
                {
                    _leader = (PlateLeader)line;
                    line.Play("");
                }
            );
        }
        _leader?.Set(army, dodge, colorImages[0].Colour);
    }

    private void CloseLeader()
    {
        _leader?.Close();
        _leader = null;
    }

    /// <summary>
    /// Home if it is free, or else beside its army where it was, or else the nearest free place. It is looked for a few times a second: that
    /// is calmer, and cheaper.
    /// </summary>
    private PlateBounds FindRoom(PlateBounds home)
    {
        const float Interval = 0.25f;
        if (FindObstacle(home) is null)
            return home;
        var present = home.Moved(_aside);
        if (Stage.Clock.RealTime < _nextSearch && FindObstacle(present) is null)
            return present;
        _nextSearch = Stage.Clock.RealTime + Interval;
        var room = Search(home);
        _aside = room.Min - home.Min;
        return room;
    }

    /// <summary>Slides past one obstacle after the other. Where it is crowded all around, the plate stays at home.</summary>
    private PlateBounds Search(PlateBounds home)
    {
        const int MostPlaces = 30;
        _places.Clear();
        _places.Enqueue(home, 0);
        for (var looked = 0; looked < MostPlaces && _places.TryDequeue(out var place, out var away); looked++)
        {
            if (FindObstacle(place) is not { } obstacle)
                return place;
            foreach (var way in _isFull ? NearWays : TableWays)
            {
                var next = place.Beyond(obstacle.Bounds, way);
                var distance = Vector2.Distance(home.Min, next.Min);
                var isHidden = _isFull && DepthUnderBars(next) > 0;
                if (distance > away && !isHidden)
                    _places.Enqueue(next, distance);
            }
        }
        return home;
    }

    /// <summary>It gives way to its neighbour, and to the plates that were opened before it.</summary>
    private SidePanel? FindObstacle(in PlateBounds bounds)
    {
        if (Neighbour?.Panel is { } neighbour && neighbour.Bounds.Overlaps(bounds))
            return neighbour;
        if (IsCrowd)
            return null;
        foreach (var item in OverlayService.single.overlayItemList)
        {
            if (item == this)
                break;
            if (item is SidePanel plate && plate.Bounds.Overlaps(bounds))
                return plate;
        }
        return null;
    }
}

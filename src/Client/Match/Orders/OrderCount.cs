namespace Game.Spaces;

using System.Numerics;
using global::Core;
using Game.Elements;
using Game.Scripts.Panel;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;
using project.game.component;

/// <summary>
/// The label of a dragged order. It tells how many troops or which hero would go, or why nobody would, how many stand in their way, and
/// how many of them the building has room for.
/// </summary>
public sealed class OrderCount : Component
{
    /// <summary>Canvas units between the label and what it stands beside.</summary>
    private const float Gap = 30;

    /// <summary>Beside the target, or at the pointer; hidden between drags.</summary>
    public SceneObject body = null!;
    public Text text = null!;

    /// <summary>Of troops, unless a skill or an item is aimed.</summary>
    public Image icon = null!;

    /// <summary>Further lines. Empty ones are hidden.</summary>
    public Text hurdles = null!,
        room = null!,
        surplus = null!;

    private readonly Hurdles _hurdles = new();
    private (BuildElement? Target, int Senders) _aim;

    /// <summary>How much of the match the texts take into account.</summary>
    private int _reports;
    private List<BuildElement> _connected = [];

    /// <summary>On the longest way.</summary>
    private int _cells;

    /// <summary>Where the label's lower left corner stands, from the target or the pointer, in pixels.</summary>
    private Vector2 _step;

    /// <summary>Of the label, in pixels.</summary>
    private Vector2 _size;

    public bool IsOpen => body.Active;

    /// <param name="senders">the buildings that the drag has collected</param>
    /// <param name="target">null over empty ground</param>
    /// <param name="roads">the cells of the roads to the target</param>
    /// <param name="hud">the HUD's state, which says how troops are sent</param>
    public void Show(List<BuildElement> senders, BuildElement? target, IReadOnlyList<Vector2Int[]> roads, Json hud)
    {
        var isNew = Aim(target, senders.Count, roads);
        if (isNew)
            _connected = senders.FindAll(sender => target is null || roads.Any(road => road.Contains(sender.Offset)));
        if (isNew || HasNews())
            Write(target, hud);
        Place(isNew);
    }

    /// <summary>The same for a hero.</summary>
    public void ShowHero(string name, BuildElement target, IReadOnlyList<Vector2Int[]> roads)
    {
        var isNew = Aim(target, senders: 1, roads);
        if (isNew || HasNews())
        {
            text.Content = name;
            Set(hurdles, _hurdles.Describe());
        }
        Place(isNew);
    }

    /// <summary>The same for a skill or an item: where it would act, or why it would not.</summary>
    /// <param name="refusal">empty when it works there</param>
    public void ShowAim(string name, Texture? sprite, BuildElement? target, string refusal)
    {
        var isNew = _aim != (target, Senders: 1) || hurdles.Content != Texts.Translate(refusal);
        _aim = (target, Senders: 1);
        icon.Sprite = sprite;
        text.Content = Texts.Translate(target?.KindName ?? name);
        Set(hurdles, Texts.Translate(refusal));
        ShowRefused(refusal != "");
        Place(isNew);
    }

    /// <summary>Keeps the label beside its target, or beside the pointer.</summary>
    public void Follow() => Place(isNew: false);

    private bool Aim(BuildElement? target, int senders, IReadOnlyList<Vector2Int[]> roads)
    {
        if (_aim == (target, senders))
            return false;
        _aim = (target, senders);
        _cells = roads.Select(road => road.Length).DefaultIfEmpty().Max();
        _hurdles.Find(target, roads);
        return true;
    }

    private void ShowRefused(bool isRefused) => body.Get<StyledBox>()!.SetClass("refused", isRefused);

    private bool HasNews()
    {
        var hasNews = _reports != LogicTransferService.single.Applied;
        _reports = LogicTransferService.single.Applied;
        return hasNews;
    }

    private void Write(BuildElement? target, Json hud)
    {
        var share = hud[OrderBar.RATIO_VALUE].Float;
        var troops = _connected.Sum(sender => FixedMath.Multiply(sender.State.OwnTroops, share));
        var isStanding = hud[OrderBar.DEPLOY_SHOW].Flag;
        if (_connected.Count == 0)
            text.Content = Texts.Translate("BATTLE_NO_ROAD");
        else
            text.Content = isStanding ? Describe(StandingOrder.ChosenIn(hud)) : $"{troops}";
        ShowRefused(_connected.Count == 0);
        Set(hurdles, _hurdles.Describe());
        ShowRoom(isStanding || _connected.Count == 0 ? null : target, troops - _hurdles.KnownCost);
    }

    /// <summary>Tells why the order is not possible.</summary>
    public void Refuse(string reason)
    {
        var isNew = !body.Active || text.Content != reason;
        if (isNew)
        {
            Hide();
            text.Content = reason;
            ShowRefused(true);
        }
        Place(isNew);
    }

    public void Hide()
    {
        _aim = default;
        icon.Sprite = Plates.Icon("Effect", "soldier");
        _hurdles.Find(null, []);
        ShowRefused(false);
        Set(hurdles, "");
        ShowRoom(null, troops: 0);
        body.Active = false;
    }

    /// <param name="troops">those that arrive</param>
    private void ShowRoom(BuildElement? target, int troops)
    {
        Set(room, "");
        Set(surplus, "");
        if (target is null)
            return;
        if (target.State.IsOnLocalSide)
            ShowOwnRoom(target, troops);
        else if (target.ShowHealth() && IsTooFew(target, troops))
            Set(surplus, Texts.Translate("BATTLE_TOO_FEW"));
    }

    /// <summary>Troops that a building has no room for go on along its standing order, or turn back.</summary>
    private void ShowOwnRoom(BuildElement build, int troops)
    {
        var target = build.State;
        if (!target.HasTroopLimit)
            return;
        var marchesOn = target.OwnOrder is not null;
        var free = Math.Max(0, target.OwnRoom - target.OwnTroops);
        Set(room, free == 0 ? Texts.Translate("BATTLE_NO_ROOM") : Texts.Translate("BATTLE_ROOM_FOR", free));
        if (troops > free)
            Set(surplus, Texts.Translate(marchesOn ? "BATTLE_MARCH_ON" : "BATTLE_SURPLUS", troops - free));
    }

    private bool IsTooFew(BuildElement target, int troops) =>
        // The forecast waits for the match's present frame, and a drag asks in every frame.
        troops <= Hurdles.CostOf(target)
        || PlayerService.single.ForecastCapture(target.Offset, troops, _cells) <= 0;

    private static void Set(Text line, string content)
    {
        line.Content = content;
        line.SceneObject.Active = content.Length > 0;
    }

    /// <summary>Beside a target the label stands still, where it covers no other number.</summary>
    private void Place(bool isNew)
    {
        body.Active = true;
        // A lifted card is let go when its battle closes, and then there is no camera any more.
        var anchor =
            _aim.Target is { } target && Camera.Main is { } camera
                ? MathTools.ToUIVector2(camera.ToScreen(target.GetPosition()))
                : SystemInput.cp;
        if (isNew && SceneObject.FindAbove<Canvas>() is { } canvas)
        {
            // Its lines have changed in this frame.
            canvas.Update();
            _size = body.Get<RectNode>()!.Size * canvas.Scale;
            _step = FindStep(anchor, _size, Gap * canvas.Scale);
        }
        // It follows the pointer to the window's edge, but not beyond.
        var farthest = new Vector2(GameWindow.Size.X, GameWindow.Size.Y) - _size;
        body.Position = new(Vector2.Clamp(anchor + _step, Vector2.Zero, farthest), 0);
    }

    /// <summary>Below to the right if possible, or else all around.</summary>
    private static Vector2 FindStep(Vector2 anchor, Vector2 size, float gap)
    {
        var (left, below, middle) = (-size.X - gap, -size.Y - gap, -size / 2);
        return ScreenRoom.FindStep(
            anchor,
            size,
            [
                new(gap, below),
                new(left, below),
                new(gap, gap),
                new(left, gap),
                new(2 * gap, middle.Y),
                new(left - gap, middle.Y),
                new(middle.X, below - gap),
                new(middle.X, 3 * gap),
            ]
        );
    }

    private string Describe(StandingOrder order)
    {
        var capacity = _connected.Max(sender => sender.State.OwnRoom);
        return order.SendsFrom(capacity) ? order.Describe() : StandingOrder.DescribeTooSmall(capacity);
    }
}

namespace project.game.view;

using System.Numerics;
using Game.Defines;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>
/// What a match adds to the HUD: the bar of the sides' shares, and by the map's rules the buff bar and the hand of
/// cards. Its widgets read the match on a timer; the battle page shows and hides it.
/// </summary>
public sealed class BattleView : Element
{
    private const int RefreshInterval = 1000;
    private const int CardRefreshInterval = 200;

    private readonly BuffBar? _buffBar;
    private readonly ProgressBar _progressBar;
    private readonly CardHand? _cardHand;
    private readonly LevelBar? _levelBar;

    public BattleView(MapConfig? config)
    {
        AddClass("battle-view");
        TakesPointer = false;
        if (config is { ProductionAccelEnabled: true })
            _buffBar = this.Append(new BuffBar());
        _progressBar = this.Append(new ProgressBar());
        if (config is not { ItemCardMode: true })
            return;
        _levelBar = new LevelBar();
        _cardHand = this.Append(new CardHand(), "cr-hand-root");
        _cardHand.InsertLevelIcon(_levelBar.CurrentWrap);
    }

    /// <summary>Null while it is hidden, or when its scene has ended.</summary>
    public static BattleView? Instance
    {
        get => field is { Panel: not null } ? field : null;
        private set;
    }

    static BattleView() =>
        Scenes.Closed += static () =>
        {
            Instance = null;
            KillBanner.CacheRoot(null);
            TagBanner.CacheRoot(null);
        };

    public static void Show() => Show(GameCoreManager.single.MapConfig);

    /// <summary>For a player who is out and stays to watch: nothing to play with.</summary>
    public static void ShowSides() => Show(config: null);

    private static void Show(MapConfig? config)
    {
        if (Instance is not null || DialogView.GetActiveRoot() is not { } root)
            return;
        var view = Instance = root.Append(new BattleView(config));
        view.StartRefresh();
        KillBanner.CacheRoot(root);
        TagBanner.CacheRoot(root);
    }

    /// <summary>All timers stop with it: they run only while their element is in a panel.</summary>
    public static void Hide()
    {
        HudBanner.DismissAll(Instance?.Parent ?? DialogView.GetActiveRoot());
        Instance?.Remove();
        Instance = null;
        OverlayService.single.Bars = default;
    }

    public static void SetVisible(bool visible) => Instance?.IsDisplayed = visible;

    public static void OnProductionAccel(int stage)
    {
        if (Instance?._buffBar is not null)
            BuffBar.OnProductionAccel(stage);
    }

    public static void OnDoubleGold() => Instance?._cardHand?.TriggerDoubleGold();

    public BuffBar? GetBuffBar() => _buffBar;

    public ProgressBar GetProgressBar() => _progressBar;

    public LevelBar? GetLevelBar() => _levelBar;

    public CardHand? GetCardHand() => _cardHand;

    private void StartRefresh()
    {
        RefreshShares();
        Every(RefreshInterval, RefreshShares);
        if (_cardHand is null)
            return;
        RefreshCards();
        Every(CardRefreshInterval, RefreshCards);
    }

    /// <summary>Also tells the plates of the map what the bars cover.</summary>
    private void RefreshShares()
    {
        _progressBar.Refresh();
        var bars = _progressBar.WorldRect;
        if (_buffBar is not null)
            bars.Union(_buffBar.Row.WorldRect);
        var unit = Panel!.Scale;
        var window = GameWindow.Size;
        OverlayService.single.Bars = (
            new Vector2(bars.Left * unit, window.Y - bars.Bottom * unit),
            new Vector2(bars.Right * unit, window.Y)
        );
    }

    private void RefreshCards()
    {
        _cardHand!.Refresh();
        _levelBar!.Refresh();
    }
}

namespace project.game.page;

using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.component;
using project.game.component;

/// <summary>
/// The page of the battle scene, for every kind of live match. The scene's spaces own the match and the HUD commands
/// it; the parts of this page are what stands around it: the ready sequence, pause and speed, a lesson's tasks, the result and
/// the way out.
/// </summary>
public sealed partial class SinglePage : NodePage
{
    /// <summary>How long the loading cover stays over a board that is ready: its first, slow frames pass unseen.</summary>
    internal const float CoverSeconds = 0.25f;

    internal readonly BasePage Page;
    internal readonly CommonComponent Common;
    internal readonly NetworkComponent Network;
    internal readonly PlayerRoomComponent PlayerRoom;
    internal readonly GuideComponent Guide;
    internal readonly HandleComponent Handle;

    private readonly BattlePart[] _parts;

    public SinglePage(BasePage page)
    {
        Page = page;
        page.RegisterRootPage(this, Json.Object());
        Common = CommonComponent.Of(page);
        Network = NetworkComponent.Of(page);
        PlayerRoom = PlayerRoomComponent.Of(page, Network, Common);
        Guide = new(page);
        Handle = new(page, Common) { Guide = Guide };
        Common.InitBattleSettings();
        _parts =
        [
            // The others read what it says of the map.
            new MapBriefing(this),
            new BattleStart(this),
            new BattleControls(this),
            new BattleExits(this),
            new BattleNews(this),
            new FrameWatch(this),
            new BattleWarnings(this),
            new LessonTasks(this),
            new BattleResult(this),
            new BattleReport(this),
            new BattleRoom(this),
        ];
        page.Receive(CoreSystemMessage.GameConnect, OnGameConnect);
    }

    /// <summary>It runs before the components exist, so their controls are bound later.</summary>
    public void OnInit() { }

    public void OnDestroy()
    {
        foreach (var part in _parts)
            part.OnDestroy();
    }

    /// <summary>For the parts, once all of them are made.</summary>
    internal T Get<T>()
        where T : BattlePart => _parts.OfType<T>().Single();

    private void OnGameConnect()
    {
        Handle.InitData();
        foreach (var part in _parts)
            part.OnMatchReady();
        Page.RefreshUI();
    }
}

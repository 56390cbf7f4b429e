namespace project.game.component;

using Hexmarch;
using Kiv;
using project.core.component;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>
/// The only way from the HUD to a match. It owns the page's state under "handle" and the parts of the HUD, which turn
/// the player's actions and the map's gestures into commands and into requests to the map. The battle page and the
/// replay page each build one.
/// </summary>
public sealed partial class HandleComponent : NodeComponent
{
    public const string COMPONENT_KEY = "handle";

    /// <summary>The player as the match has him: level, gold, score and machines.</summary>
    [StateKey]
    public const string SELF_INFO = "selfInfo";

    /// <summary>Is bound again by itself, since experience and score change several times a second.</summary>
    public const string REFRESH_VALUE = "refreshValue";

    public readonly BasePage Page;
    public readonly CommonComponent Common;
    public readonly Json state = Json.Object();
    private bool _isDestroyed;

    public HandleComponent(BasePage page, CommonComponent common)
    {
        Page = page;
        Common = common;
        page.RegisterComponent(this, state);
    }

    internal HudPart[] Parts { get; private set; } = [];

    /// <summary>Keeps the badges of the HUD. A replay has none.</summary>
    public GuideComponent? Guide { get; init; }

    /// <summary>Tells the player which other side, and by what name, has given up, or else has left.</summary>
    public Action<int, string, bool> OnSurrender { get; set; } =
        (_, name, hasLeft) => Toast.Info(Texts.Translate(hasLeft ? "ONLINE_PLAYER_LEFT" : "ONLINE_GAVE_UP", name));

    /// <summary>The match is being played again after a reconnect, so its reports are not announced.</summary>
    public bool IsCatchingUp { get; private set; }

    public string GetKey() => COMPONENT_KEY;

    public void OnInit()
    {
        Parts =
        [
            new MapGestures(this),
            new OrderBar(this),
            new Overview(this),
            new MapView(this),
            new Dock(this),
            new BuildList(this),
            new HeroList(this),
            new TalentChoice(this),
            new Catalogues(this),
            new ItemSlots(this),
            new Aiming(this),
            new ItemShop(this),
            new BuildMenu(this),
            new BadgePanel(this),
            new MachinePanel(this),
            new HudNews(this),
        ];
        PlayerRequest.OnChangeInfo(WhileAlive<Json>(OnPlayerInfo));
    }

    public void OnDestroy() => _isDestroyed = true;

    public T Get<T>()
        where T : HudPart => Parts.OfType<T>().Single();

    /// <summary>Runs when the match is ready.</summary>
    public void InitData()
    {
        ReadPlayer();
        foreach (var part in Parts)
            part.OnMatchReady();
        Page.RefreshUI();
    }

    public void BeginCatchUp()
    {
        IsCatchingUp = true;
        Get<BuildMenu>().Close();
    }

    public void EndCatchUp()
    {
        IsCatchingUp = false;
        ReadPlayer();
        foreach (var part in Parts)
            part.OnCaughtUp();
        Page.RefreshUI();
    }

    /// <summary>The match reports the player only after some changes.</summary>
    public void ReadPlayer() => PlayerRequest.GetPlayerInfo(player => state[SELF_INFO] = player);

    /// <inheritdoc cref="HudPart.WhileAlive"/>
    internal Action<T> WhileAlive<T>(Action<T> handler) =>
        value =>
        {
            if (!_isDestroyed)
                handler(value);
        };

    private void OnPlayerInfo(Json player)
    {
        var before = state[SELF_INFO];
        state[SELF_INFO] = player;
        foreach (var part in Parts)
            part.OnPlayerInfo();

        // Experience and score change with every hit and show in one place. These show all over the HUD.
        Field[] shared = [SelfInfo.Gold, SelfInfo.MachineTypeMap, SelfInfo.HeroNumber, SelfInfo.Build];
        var isShared = shared.Any(field => !player[field].SameAs(before[field]));
        Page.RefreshChildUI(isShared ? COMPONENT_KEY : REFRESH_VALUE);
    }

    /// <summary>What the component raises on the page after an action of the player. Lessons wait for these.</summary>
    public static class Event
    {
        /// <summary>With a flag when the deploy panel opens or closes, without one after a standing order.</summary>
        public static readonly SystemValue Deploy = SystemValue.Gain;
        public static readonly SystemValue LevelUp = SystemValue.Gain;
        public static readonly SystemValue SelectCard = SystemValue.Gain;
        public static readonly SystemValue GoTo = SystemValue.Gain;
        public static readonly SystemValue BuildUp = SystemValue.Gain;
        public static readonly SystemValue UseSkill = SystemValue.Gain;

        /// <summary>An item was bought.</summary>
        public static readonly SystemValue UseTool = SystemValue.Gain;
        public static readonly SystemValue Install = SystemValue.Gain;
        public static readonly SystemValue DeployRetain = SystemValue.Gain;
        public static readonly SystemValue DeployNumber = SystemValue.Gain;
        public static readonly SystemValue DeployTimer = SystemValue.Gain;

        /// <summary>Once more with the buildings on the way, if the player had a choice of ways.</summary>
        public static readonly SystemValue PathSelect = SystemValue.Gain;

        /// <summary>An item was dropped on the map.</summary>
        public static readonly SystemValue ItemUsed = SystemValue.Gain;
    }
}

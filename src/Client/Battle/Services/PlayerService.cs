namespace Kiv;

using Game;
using Game.Basics;
using Hexmarch;

/// <summary>
/// The local player's access to the match of this scene: the one way in for his commands, and the answers to the questions
/// of the screens. A replay can be read but not commanded. Main thread only.
/// </summary>
public sealed partial class PlayerService : GameService
{
    public static readonly PlayerService single = new();

    private GameCore? _core;
    private PlayGameCore? _playGameCore;
    private Action<object?[]>? _onChangeInfo;
    private Action<object?[]>? _onChangeItem;
    private Action<object?[]>? _onChangeMessage;
    private Action<object?[]>? _onEventMessage;

    public bool isPlay => _playGameCore is not null;

    /// <summary>Others take part in this match. It is known before the match begins.</summary>
    public bool IsOnline => _playGameCore is { Online: true };

    /// <summary>Who the player is in this match, or in its replay.</summary>
    public string UserId => _core?.UserId ?? "";

    public GameModule? GameModule => _core?.GameModule;

    /// <summary>The match answers differently only in a new frame.</summary>
    public int Frame => GameModule?.FrameModule.CurrentFrame ?? 0;
    public GameLogicModule? GameLogicModule => GameModule?.GameLogicModule;
    public GamePlayerModule? GamePlayerModule => _playGameCore?.GamePlayerModule;

    public void OnInit() { }

    public void OnUpdate() { }

    public void OnDestroy()
    {
        ClearCore();
        _onChangeInfo = _onChangeItem = _onChangeMessage = _onEventMessage = null;
    }

    public void SetCore(GameCore? core)
    {
        _core = core;
        _playGameCore = core as PlayGameCore;
        GamePlayerModule?.RegisterChangeInfo(info => _onChangeInfo?.Invoke(info));
        GamePlayerModule?.RegisterChangeItem(slots => _onChangeItem?.Invoke(slots));
        GamePlayerModule?.RegisterChangeMessage(gain => _onChangeMessage?.Invoke(gain));
        core?.RegisterEventMessage(message => _onEventMessage?.Invoke(message));
    }

    public void ClearCore() => SetCore(null);

    /// <param name="callback">gets the refusal, or the empty text once the command has been played</param>
    public void HandleGameAction(GameAction action, object?[]? arguments, Action<string>? callback)
    {
        LogTools.Action("PlayerService HandleGameAction, action: {0}, isPlay: {1}", [action, isPlay]);
        if (_playGameCore is null)
            callback?.Invoke("Not in play mode");
        else if (GameModule is null)
            callback?.Invoke("Core not initialized");
        else if (GetCurrentPlayer() is not { } player)
            callback?.Invoke("Player not found");
        else
            _playGameCore.HandleAction([player.id, (byte)action, arguments], callback);
    }

    public GamePlayer? GetCurrentPlayer() => GamePlayerModule?.GetPlayer();

    /// <summary>The item card in this slot of the player's hand; 0 if there is none.</summary>
    public int CardAt(int slot) => GetCurrentPlayer()?.account.itemList.ElementAtOrDefault(slot) ?? 0;

    /// <summary>Why the player's skill, item or card would do nothing there; empty if it would act.</summary>
    public string RefuseAim(int directId, byte dataType, object? place) =>
        GetCurrentPlayer() is { } player
            ? BetweenFrames(() => GameLogicModule!.Commands.RefuseAim(player, directId, dataType, place)) ?? ""
            : "";

    /// <summary>Why the walls of the player's gate cannot be repaired now; empty if they can.</summary>
    public string RefuseRepair(Vector2Int gate) =>
        BetweenFrames(() =>
            GetCurrentPlayer() is { } player && GameLogicModule!.FindBuild(gate) is { } build
                ? GameLogicModule.Commands.RefuseRepair(player, build)
                : ""
        ) ?? "";

    /// <summary>Why the player's hero cannot march to the building, or else the way that he would take.</summary>
    public (string Refusal, Vector2Int[] Way) PlanHeroMarch(string hero, Vector2Int target) =>
        BetweenFrames(() =>
            GetCurrentPlayer()?.GetHero(hero) is { } unit && GameLogicModule!.FindBuild(target) is { } goal
                ? GameLogicModule.Commands.PlanHeroMarch(unit, goal)
                : ("", [])
        );

    /// <summary>How many of the player's troops will be left once they have taken a foreign building.</summary>
    /// <param name="cells">on their way</param>
    public int ForecastCapture(Vector2Int target, int troops, int cells) =>
        BetweenFrames(() =>
            GameLogicModule!.FindBuild(target) is { } build
                ? GameLogicModule.SurvivorsOfCapture(build, troops, cells)
                : 0
        );

    public bool CanAutoUpgradeBuilds() =>
        GetCurrentPlayer() is { } player && BetweenFrames(() => GameLogicModule!.CanAutoUpgradeBuilds(player.id));

    public object?[][] GetBuildListByType(int type, object? id) => Ask(player => player.GetBuildListByType(type, id));

    public int[] GetPlayerCardList() => Ask(player => player.GetPlayerCardList());

    public int[] GetCardList() => Ask(player => player.GetCardList());

    public int[] GetUseList() => Ask(player => player.GetUseList());

    public int[] GetInstallList() => Ask(player => player.GetInstallList());

    public int[][] GetPlayerInstallList() => Ask(player => player.GetPlayerInstallList());

    public int[][] GetItemList() => Ask(player => player.GetItemList());

    public object?[][] GetRecruitList() => Ask(player => player.GetRecruitList());

    public int[] GetDirectList() => Ask(player => player.GetDirectList());

    public int[] GetCommandList() => Ask(player => player.GetCommandList());

    public object?[] GetPlayerInfo() => Ask(player => player.GetPlayerInfo());

    public object?[] RefreshShop() => Ask(player => player.RefreshShop());

    public object?[] GetLevelUpCard() => Ask(player => player.GetLevelUpCard());

    public object?[] RefreshLevelUpCard(int[]? ids) => Ask(player => player.RefreshLevelUpCard(ids));

    // These four callbacks are called on the thread that plays the frames. They may be given before the match exists.
    public void RegisterChangeInfo(Action<object?[]>? cb) => _onChangeInfo = cb;

    public void RegisterChangeItem(Action<object?[]>? cb) => _onChangeItem = cb;

    public void RegisterChangeMessage(Action<object?[]>? cb) => _onChangeMessage = cb;

    public void RegisterEventMessage(Action<object?[]>? cb) => _onEventMessage = cb;

    public Json? BuildMatchReport() => BetweenFrames(() => _playGameCore?.BuildMatchReport());

    public object?[][] GetAllPlayer() => BetweenFrames(() => _core!.GetAllPlayer()) ?? [];

    public object?[][] GetSortList() => BetweenFrames(() => _core!.GetSortList()) ?? [];

    public void MakeSort() => GameModule?.FrameModule.WithoutFrames(_core!.MakeSort);

    public List<GamePlayer>? GetPlayerList() => BetweenFrames(() => GameLogicModule!.PlayerList.ToList());

    public int GetTargetOwner() => GameLogicModule?.TargetBuild?.GetAccountId() ?? -1;

    public object?[]? GetRawEvents() => _core?.GetRawEvents();

    public HashSet<int>? GetCompletedEventIds() => BetweenFrames(() => GameModule!.EventModule.GetCompletedDefineIds());

    /// <summary>Reads the match while no frame is being played; the default value without a match.</summary>
    public T? BetweenFrames<T>(Func<T> read)
    {
        T? result = default;
        GameModule?.FrameModule.WithoutFrames(() => result = read());
        return result;
    }

    private T[] Ask<T>(Func<GamePlayerModule, T[]> question) =>
        GamePlayerModule is { } player ? BetweenFrames(() => question(player)) ?? [] : [];
}

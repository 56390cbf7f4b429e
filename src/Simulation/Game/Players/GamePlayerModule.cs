namespace Game;

using Core;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// Gives the UI access to the local side: change notifications and queries. Notifications come on the frame thread.
/// Queries change nothing and must run between two frames, as <c>PlayerService</c> runs them.
/// </summary>
[DependsOn(typeof(GameDefineModule))]
[DependsOn(typeof(RoadModule))]
public sealed partial class GamePlayerModule : ModuleBase
{
    [Inject]
    private GameLogicModule _gameLogicModule = null!;

    [Inject]
    private GameDefineModule _gameDefineModule = null!;
    private Action<object?[]>? _registeredChangeInfoCb;
    private Action<object?[]>? _registeredChangeItemCb;
    private Action<object?[]>? _registeredChangeMessageCb;

    public override string Key => "GamePlayer";
    public override int Priority => 20;

    public GamePlayer? gamePlayer { get; private set; }
    public BaseMap? map { get; private set; }

    public void SetMap(BaseMap m) => map = m;

    /// <summary>A spectator may change sides: the former side stops reporting.</summary>
    public void SetPlayer(GamePlayer p)
    {
        if (gamePlayer is { } former)
        {
            former.update = null;
            former.refreshItem = null;
            former.changeMessage = null;
        }
        gamePlayer = p;
        p.update = ChangeInfo;
        p.refreshItem = ChangeItem;
        p.changeMessage = ChangeMessage;
    }

    public override void OnDestroy()
    {
        gamePlayer = null;
        map = null;
        _registeredChangeInfoCb = null;
        _registeredChangeItemCb = null;
        _registeredChangeMessageCb = null;
    }

    public void RegisterChangeInfo(Action<object?[]>? cb) => _registeredChangeInfoCb = cb;

    public void RegisterChangeItem(Action<object?[]>? cb) => _registeredChangeItemCb = cb;

    public void RegisterChangeMessage(Action<object?[]>? cb) => _registeredChangeMessageCb = cb;

    public void ChangeInfo()
    {
        if (gamePlayer is { } player)
            _registeredChangeInfoCb?.Invoke(player.GetInfo());
    }

    public void ChangeItem() => _registeredChangeItemCb?.Invoke(GetItemList());

    /// <summary>Reports a gain of experience, score or gold as [type, "+12", cell].</summary>
    public void ChangeMessage(string type, int value, Vector2Int point) =>
        _registeredChangeMessageCb?.Invoke([
            type,
            value >= 1 ? $"+{value}" : $"{value}",
            point == default ? Array.Empty<byte>() : SerializeByte.Vector2Byte(point),
        ]);

    public GamePlayer? GetPlayer() => gamePlayer;

    public object?[] GetPlayerInfo() => gamePlayer is { } player ? player.GetInfo() : [];

    public int[] GetPlayerCardList() => [.. gamePlayer?.account.cardList ?? []];

    /// <summary>
    /// All slots as [id, 0], including empty ones: the hand in item card mode, else the side's items.
    /// </summary>
    public int[][] GetItemList() => Slots(gamePlayer?.account.itemList);

    public int[][] GetPlayerInstallList() => Slots(gamePlayer?.account.installList);

    /// <summary>The side's heroes as [id, recruited, level].</summary>
    public object?[][] GetRecruitList() =>
        gamePlayer
            ?.account.heroMap.Select(hero => new object?[] { hero.Key, hero.Value.Recruit, hero.Value.Level })
            .ToArray()
        ?? [];

    public int[] GetCardList() => map?.CardList ?? [];

    public int[] GetUseList() => map?.UseList ?? [];

    public int[] GetInstallList() => map?.InstallList ?? [];

    /// <summary>The commander's skill.</summary>
    public int[] GetDirectList() =>
        _gameDefineModule.GetCharacter(gamePlayer?.account.characterId ?? 0) is { } character
            ? [character.DirectId]
            : [];

    public int[] GetCommandList() =>
        map is null
            ? []
            :
            [
                .. _gameDefineModule
                    .GetDirectList()
                    .Where(direct => map.CommandMap.Contains(direct.Key))
                    .Select(direct => direct.Id),
            ];

    /// <summary>
    /// The side's machines of one type, each with its distance to the target building and the reason if it cannot reach
    /// it.
    /// </summary>
    public object?[][] GetBuildListByType(int type, object? id)
    {
        if (gamePlayer is not { } player || _gameLogicModule.FindBuild(id) is not { } target)
            return [];
        var machines = new List<object?[]>();
        foreach (var build in player.buildList.ToArray())
        {
            if (build.AbilityProp.Attr.MachineType != type || build.GetPosition() == target.GetPosition())
                continue;
            var info = build.GetMachineInfo();
            ((object?[])info[^1]!)[2] = HexCube.Distance(build.GetPosition(), target.GetPosition());
            info[9] = type switch
            {
                GameBuild.OnRoads when !_gameLogicModule.HasPath(build, target, GameLogicModule.LandRoad) =>
                    "不支持水路",
                GameBuild.OnWater when !_gameLogicModule.HasPath(build, target, GameLogicModule.SeaRoad) => "无法航行",
                _ => "",
            };
            machines.Add(info);
        }
        return [.. machines];
    }

    private static int[][] Slots(List<int>? slots) => [.. (slots?.ToArray() ?? []).Select(id => new[] { id, 0 })];
}

namespace Game;

using Core;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// The local player's side for the screens: its news, and the answers to their questions. The news comes on the thread
/// that plays the frames; the questions come from the main thread, while the side may be changing.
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
        _registeredChangeInfoCb = _registeredChangeItemCb = _registeredChangeMessageCb = null;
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

    /// <summary>Experience, score or gold was gained: [what, "+12", the cell where].</summary>
    public void ChangeMessage(string type, int value, Vector2Int point) =>
        _registeredChangeMessageCb?.Invoke([
            type,
            value >= 1 ? $"+{value}" : $"{value}",
            point == default ? Array.Empty<byte>() : SerializeByte.Vector2Byte(point),
        ]);

    public GamePlayer? GetPlayer() => gamePlayer;

    public object?[] GetPlayerInfo() => gamePlayer is { } player ? Read(player.GetInfo) : [];

    public int[] GetPlayerCardList() => [.. gamePlayer?.account.cardList ?? []];

    /// <summary>
    /// Slots as [id, 0], empty ones too: the hand where items are cards, else the items that the side holds.
    /// </summary>
    public int[][] GetItemList() => Slots(_hand.Count > 0 ? _hand : gamePlayer?.account.itemList);

    public int[][] GetPlayerInstallList() => Slots(gamePlayer?.account.installList);

    /// <summary>The side's heroes as [id, recruited].</summary>
    public object?[][] GetRecruitList() =>
        Read(() =>
            gamePlayer?.account.heroMap.Select(hero => new object?[] { hero.Key, hero.Value.Recruit }).ToArray() ?? []
        );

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
    /// The side's machines of one kind that may be sent against a building: how far each is, and what keeps it from
    /// going.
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

    /// <summary>A frame may change what is being read: then it is read once more.</summary>
    private static T Read<T>(Func<T> read)
    {
        while (true)
        {
            try
            {
                return read();
            }
            catch (InvalidOperationException)
            {
                Thread.Yield();
            }
        }
    }
}

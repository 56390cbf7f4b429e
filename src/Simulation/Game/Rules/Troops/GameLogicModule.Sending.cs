namespace Game;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>Troops are sent from building to building, at once or by a standing order.</summary>
public partial class GameLogicModule
{
    /// <summary>The road types that troop groups can use. They cross water by boat.</summary>
    private static readonly string[] TroopRoadNames = ["road", "river", "sea"];

    /// <summary>
    /// Groups of a side on the map, with its machines and heroes, for each building there. Who owned the whole of our largest map and
    /// sent men in batches of ten to its far end would have as many. Single men on endless ways would slow the match down for all
    /// players, and a room host plays hundreds of matches.
    /// </summary>
    private const int MostUnitsForABuilding = 30,
        MostUnitsOfASide = 1000;

    private const string RoadsAreFull = "行军队伍太多，等他们抵达再派兵";

    private static int[] TroopRoads => TerrainRoadTypeTools.Get(TroopRoadNames);

    /// <summary>Sends a share of a player's troops from one building to another, by their ids.</summary>
    public void GoTo(int id, object? aId, object? bId, float per, Vector2Int[]? plans)
    {
        if (GetPlayer(id) is { } player && FindBuild(aId) is { } a && FindBuild(bId) is { } b)
            GoTo(player.account, a, b, per, plans);
    }

    public void GoTo(GameAccount account, GameBuild a, GameBuild b, float per, Vector2Int[]? plans)
    {
        if (HasFullRoads(account))
            MessageBuild(a, NewMessage(MessageEvent.Text, RoadsAreFull));
        else
            GoToMove(account, a, b, FixedMath.Multiply(TroopsOf(account, a), per), plans);
    }

    private bool HasFullRoads(GameAccount account) =>
        GetPlayer(account)?.unitList.Count >= Math.Min(MostUnitsOfASide, MostUnitsForABuilding * bList.Count);

    /// <summary>A side's troops in a building: the garrison for the owner, else its partner share.</summary>
    internal static int TroopsOf(GameAccount account, GameBuild build) =>
        build.IsSelf(account) ? build.BattleProp.Health : ShareOf(build, account.GetAccountId());

    private static int ShareOf(GameBuild build, int player) => (int)build.BattleProp.GroupHealth.GetValue(player)!;

    /// <summary>
    /// Sends troops along the drawn path, or along the shortest one. All checks come before the first change.
    /// </summary>
    public void GoToMove(GameAccount account, GameBuild a, GameBuild b, int number, Vector2Int[]? plans)
    {
        if (plans is null && a == b)
            return;
        if (a.Account is { } owner && account.IsEnemy(owner))
            return;
        var held = TroopsOf(account, a);
        number = Math.Min(number, held);
        if (number < 1)
            return;
        plans ??= _roadModule.FindPath(a.GetPosition(), b.GetPosition(), TroopRoads);
        if (!CanMarch(plans, TroopRoads) || !Joins(plans, a, b))
            return;
        if (MakeUnit(account, a.GetPosition(), account.characterId, account.baseLevel, 1, number) is not { } unit)
            return;

        if (a.IsSelf(account))
        {
            SetHealth(a, held - number);
        }
        else
        {
            a.BattleProp.GroupHealth.Get(account.GetAccountId())!.Value = held - number;
            UpdateBuild(a, Changed(DefineType.Health, a.BattleProp.Health));
        }
        StartMarch(unit, a, plans);
    }

    /// <summary>An order can come from a changed client, which names one building and draws the way to another.</summary>
    private static bool Joins(Vector2Int[] way, GameBuild a, GameBuild? b) =>
        way is [var start, .., var end] && start == a.GetPosition() && end == b?.GetPosition();

    private void StartMarch(GameUnit unit, OwnedObject from, Vector2Int[] plan)
    {
        unit.status = GameUnitStatus.Moving;
        ExecuteDirect(HandleTime.Create, from, unit);
        CreateUnit(unit);
        MoveUnit(unit, plan);
    }

    /// <summary>Sets a side's standing order on a building.</summary>
    public void AutoGoTo(int pid, object? aId, object? bId, string type, int value, Vector2Int[]? plans)
    {
        if (plans is null && FormatBuildId(aId) == FormatBuildId(bId))
            return;
        if (GetPlayer(pid) is not { } player || FindBuild(aId) is not { } a)
            return;
        if (a.Account is null || player.account.IsEnemy(a.Account))
            return;

        var target = FindBuild(bId);
        if (plans is not null && !Joins(plans, a, target))
            return;
        var order = GetOrAddOrder(a, pid);
        order.autoTarget = target;
        order.autoPath = plans;
        SetOrderType(order, type);
        order.autoValue = value;
        UpdateBuild(a, Changed(DefineType.AutoTarget, order.autoTarget));
    }

    internal static GameBuild.AutoSetting GetOrAddOrder(GameBuild build, int player)
    {
        if (!build.autoMaps.ContainsKey(player))
            build.autoMaps.Add(player, new());
        return build.autoMaps[player];
    }

    /// <summary>An unknown type leaves the order unchanged.</summary>
    internal static void SetOrderType(GameBuild.AutoSetting order, string type) =>
        order.autoType = type switch
        {
            "timer" => AutoMoveType.Timer,
            "number" => AutoMoveType.Number,
            "retain" => AutoMoveType.Retain,
            _ => order.autoType,
        };

    /// <summary>Makes a troop group of a character. Returns null if the character or its unit row is missing.</summary>
    public GameUnit? MakeUnit(GameAccount? a, Vector2Int position, int characterId, int level, int score, int num)
    {
        if (_gameDefineModule.GetCharacter(characterId) is not { } character)
        {
            PlatformLog.Error(
                $"[GameLogicModule.MakeUnit] GetCharacter({characterId}) returned null! account={a?.GetAccountId() ?? -1}, accountCharId={a?.characterId ?? -1}"
            );
            return null;
        }
        if (_gameDefineModule.GetUnit(character.UnitId) is not { } row)
        {
            PlatformLog.Error(
                $"[GameLogicModule.MakeUnit] GetUnit({character.UnitId}) returned null! character={characterId}"
            );
            return null;
        }
        var unit = MakeUnit(a, position, row, a?.characterId == characterId ? a.characterSkin : 0);
        unit.score = score;
        InitTroopGroup(unit, row.Key, level, num);
        return unit;
    }

    /// <summary>Sets a troop group's level, size and road forms.</summary>
    private static void InitTroopGroup(GameUnit unit, string key, int level, int number)
    {
        unit.AbilityProp.Level = level;
        unit.RoadProp = new();
        unit.RoadProp.Set("road", key, level, unit.strengthenId);
        foreach (var water in TroopRoadNames[1..])
            unit.RoadProp.Set(water, "boat", 0, 0);
        unit.BattleProp.Health = number;
        unit.BattleProp.AllHealth = number;
        unit.BattleProp.MaxHealth = number;
    }

    /// <summary>Who holds a building next gives his own orders.</summary>
    private void CancelOrders(GameBuild b, UpdateResult r)
    {
        CancelAuto(b, r);
        CancelTarget(b, r);
        CancelDispatch(b, r);
    }

    public void CancelTarget(GameBuild b, UpdateResult r)
    {
        b.machineTarget = null;
        r.AddField(DefineType.MachineTarget, null);
    }

    public void CancelAuto(GameBuild b, UpdateResult r)
    {
        b.autoMaps.Clear();
        r.AddField(DefineType.AutoTarget, null);
    }

    public void CancelDispatch(GameBuild b, UpdateResult r)
    {
        b.dispathTarget = null;
        r.AddField(DefineType.DispatchTarget, null);
    }

    private void SetHealth(GameBuild build, int troops)
    {
        if (build.BattleProp.Health == troops)
            return;
        var report = Changed(DefineType.Health, build.BattleProp.Health);
        build.BattleProp.Health = troops;
        UpdateBuild(build, report);
    }

    private void SetHealth(GameUnit unit, int troops)
    {
        var report = Changed(DefineType.Health, unit.BattleProp.Health);
        unit.BattleProp.Health = troops;
        UpdateUnit(unit, report);
    }
}

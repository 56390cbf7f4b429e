namespace Game.Basics;

using Core.Defines;
using Hexmarch;

/// <summary>
/// One side of a match: a human, a computer player, a team's shared side, the rebels or a neutral side. Its account
/// decides friend and foe; this class holds its progress, objects and statistics.
/// </summary>
public partial class GamePlayer : IdentityData
{
    public enum Status
    {
        None,
        Playing,
        Success,
        Fail,
        Finish,
    }

    /// <summary>Equal to its account's id.</summary>
    public int id;
    public string userId = "";
    public string name = "";
    public string avatar = "";
    public int title;
    public int trophy;
    public GameAccount account = new();

    public Status status = Status.Playing;

    /// <summary>False once the side is eliminated.</summary>
    public bool live;

    /// <summary>Its elimination has been reported.</summary>
    public bool die;
    public int endTime;

    /// <summary>The side that took its capital or great base; none while it fights, and after it gave up.</summary>
    public GamePlayer? beatenBy;
    public bool hasLostGreatBase;
    public bool ai;
    public AiMode aiMode;

    /// <summary>Its enemies must eliminate it to win.</summary>
    public bool isTarget;

    /// <summary>A human or computer seat, not a neutral or shared side.</summary>
    public bool isPlayer;

    /// <summary>The numbers of live enemy and allied sides.</summary>
    public int targetNumber,
        partnerNumber;

    public GameBuild? baseBuild;
    public readonly List<GameBuild> buildList = [];
    public readonly List<GameUnit> unitList = [];
    public readonly List<GameUnit> heroUnit = [];

    /// <summary>The maximum number of its heroes.</summary>
    public int heroNumber = 1;

    /// <summary>Building counts by machine type; ordinary buildings count under "".</summary>
    public readonly Dictionary<string, int> machineTypeCount = [];

    /// <summary>The game time of its last all-out attack.</summary>
    public int lastAllMoveTime = -1;

    public int totalBuildCaptured;
    public int totalBuildLost;
    public int totalKills;
    public int maxBuildCount;
    public int totalAttacks;
    public int totalDefends;
    public int totalBattleWins;
    public bool firstCapture;
    public readonly HomeGuard guard;

    /// <summary>Change callbacks, set for the local side only. They run on the frame thread.</summary>
    public Action? update,
        refreshItem;
    public Action<string, int, Vector2Int>? changeMessage;

    public GamePlayer(int[]? expList = null)
    {
        this.expList = expList ?? [];
        guard = new(this);
    }

    public int GetIdentity() => account.GetIdentity();

    public int GetGroup() => account.GetGroup();

    /// <summary>The side's team, or the side alone.</summary>
    public (int Team, int Side) Party => GetGroup() >= 1 ? (GetGroup(), 0) : (0, id);

    public int GetAccountId() => account.GetAccountId();

    public bool IsSelf(IdentityData? data) => account.IsSelf(data);

    public bool IsEnemy(IdentityData? data) => account.IsEnemy(data);

    public bool IsPartner(IdentityData? data) => account.IsPartner(data);

    public bool IsEnemy(int identity, int group) => Global.IsEnemy(GetIdentity(), GetGroup(), identity, group);

    public bool IsUser() => !ai;

    public bool IsPlayer() => id < 10;

    /// <summary>The sum of its troops, marching and in buildings. Heroes and machines are none.</summary>
    public int GetNumber()
    {
        var troops = 0;
        foreach (var unit in unitList.Where(unit => unit.UnitCategory == 0))
            troops = unchecked(troops + unit.BattleProp.Health);
        foreach (var build in buildList)
            troops = unchecked(troops + build.BattleProp.Health);
        return troops;
    }

    public int GetBuild() => buildList.Count;

    public GameUnit? GetHero(string hId) => heroUnit.Find(hero => hero.IdProp.Id == hId);

    public void AddBuild(GameBuild build)
    {
        if (buildList.Contains(build))
            return;
        buildList.Add(build);
        var kind = build.GetMachineTypeKey();
        machineTypeCount[kind] = machineTypeCount.GetValueOrDefault(kind) + 1;
        update?.Invoke();
    }

    public void RemoveBuild(GameBuild build)
    {
        if (!buildList.Remove(build))
            return;
        var kind = build.GetMachineTypeKey();
        if (machineTypeCount.TryGetValue(kind, out var count))
            machineTypeCount[kind] = count - 1;
        update?.Invoke();
    }

    public void AddUnit(GameUnit unit)
    {
        unitList.Add(unit);
        update?.Invoke();
    }

    public void RemoveUnit(GameUnit unit)
    {
        unitList.Remove(unit);
        update?.Invoke();
    }
}

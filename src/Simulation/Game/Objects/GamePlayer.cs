namespace Game.Basics;

using Core.Defines;
using Hexmarch;

/// <summary>
/// One side of a match: a player, a computer player, a team's shared side, the rebels or nobody's troops. The account
/// decides friend and foe; here stands what the side has reached and owns.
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

    /// <summary>The same number as its account's.</summary>
    public int id;
    public string userId = "";
    public string name = "";
    public string avatar = "";
    public int title;
    public int trophy;
    public GameAccount account = new();

    public Status status = Status.Playing;

    /// <summary>Still in the game; its end has been told.</summary>
    public bool live,
        die;
    public int endTime;
    public bool ai;
    public AiMode aiMode;

    /// <summary>Others must beat it to win; it is one of the players and not of the others on the map.</summary>
    public bool isTarget,
        isPlayer;

    /// <summary>How many sides in the game are against it and with it.</summary>
    public int targetNumber,
        partnerNumber;

    public GameBuild? baseBuild;
    public readonly List<GameBuild> buildList = [];
    public readonly List<GameUnit> unitList = [];
    public readonly List<GameUnit> heroUnit = [];

    /// <summary>How many heroes it may lead at the same time.</summary>
    public int heroNumber = 1;

    /// <summary>Its buildings by the kind of machine that they make; all others stand under "".</summary>
    public readonly Dictionary<string, int> machineTypeCount = [];

    public int totalBuildCaptured;
    public int totalBuildLost;
    public int totalKills;
    public int maxBuildCount;
    public int totalAttacks;
    public int totalDefends;
    public int totalBattleWins;
    public bool firstCapture;

    /// <summary>
    /// The local side's screen listens here, on the thread that plays the frames; nobody listens to the others.
    /// </summary>
    public Action? update,
        refreshItem;
    public Action<string, int, Vector2Int>? changeMessage;

    public GamePlayer(int[]? expList = null) => this.expList = expList ?? [];

    public int GetIdentity() => account.GetIdentity();

    public int GetGroup() => account.GetGroup();

    public int GetAccountId() => account.GetAccountId();

    public bool IsSelf(IdentityData? data) => account.IsSelf(data);

    public bool IsEnemy(IdentityData? data) => account.IsEnemy(data);

    public bool IsPartner(IdentityData? data) => account.IsPartner(data);

    public bool IsEnemy(int identity, int group) => Global.IsEnemy(GetIdentity(), GetGroup(), identity, group);

    public bool IsUser() => !ai;

    public bool IsPlayer() => id < 10;

    /// <summary>All its troops, on the way and in buildings.</summary>
    public int GetNumber()
    {
        var troops = 0;
        foreach (var unit in unitList)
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
        buildList.Remove(build);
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

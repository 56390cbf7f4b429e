namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Creates the sides of a match and looks them up.</summary>
public partial class GameLogicModule
{
    /// <summary>The id of a team's shared side is the team number plus this offset.</summary>
    private const int TeamIdOffset = 10;

    /// <summary>As they were last translated. A map may give a computer a name of its own.</summary>
    private readonly Dictionary<GamePlayer, string> _computerNames = [];

    public GamePlayer? GetPlayer(int id) => pMap.TryGetValue(id, out var at) ? pList[at] : null;

    /// <summary>Searches the seats only, so that an empty user id does not match the rebels.</summary>
    public GamePlayer? GetPlayer(string userId) => pList.Find(player => player.isPlayer && player.userId == userId);

    public GamePlayer? GetPlayer(Account? account) => GetPlayer(GetPlayerId(account));

    public int GetPlayerId(Account? account) => account?.GetAccountId() ?? 0;

    public int MakeIdentity() => ++idIndex;

    public GamePlayer MakePlayer() => new(TableValue.IntList(_gameDefineModule.GetConfig()?.GameXP));

    public GameAccount MakeAccount()
    {
        var account = new GameAccount(_defineModule);
        account.AbilityProp.abilityData = this;
        return account;
    }

    /// <summary>Makes a human seat. It replaces an earlier side of the same id in the look-up.</summary>
    public GamePlayer MakePlayer(int identity, int group)
    {
        pMap.Remove(identity);
        var player = AddSide(identity, group, isTarget: true, isPlayer: true);
        player.userId = $"{identity}";
        return player;
    }

    /// <summary>The key of the name that a computer player has in rooms and battles.</summary>
    public static string ComputerName(int identity) => $"电脑-{identity - 1}";

    /// <summary>Makes a computer seat. With a brain of 0 it gets no agent.</summary>
    public GamePlayer MakeAi(int identity, int group, int brain, AiMode aiMode)
    {
        var player = AddSide(identity, group, isTarget: true, isPlayer: true);
        player.userId = $"{identity}";
        SetName(player, Texts.Translate(ComputerName(identity)));
        _computerNames[player] = player.name;
        player.ai = brain > 0;
        player.aiMode = aiMode;
        if (player.ai)
            _aiModule?.CreateAgent(player.id, brain, player, aiMode);
        return player;
    }

    /// <summary>The player has chosen another language. Names are no part of the match's state: peers may differ.</summary>
    public void TranslateComputerNames()
    {
        foreach (var (player, name) in _computerNames.ToList())
        {
            if (player.name != name)
                continue;
            SetName(player, Texts.Translate(ComputerName(player.GetIdentity())));
            _computerNames[player] = player.name;
        }
    }

    /// <summary>Makes a side that has no seat, such as the rebels. One that has to be beaten gets the computer bonus.</summary>
    public GamePlayer MakeNpc(int identity, int group, bool isTarget)
    {
        var player = AddSide(identity, group, isTarget, isPlayer: false);
        SetName(player, _gameDefineModule.GetIdentityName(identity));
        if (isTarget)
            player.account.Difficulty = map?.Difficulty ?? 0;
        return player;
    }

    public GamePlayer MakeBoss(int identity, int group) => AddSide(identity, group, isTarget: false, isPlayer: false);

    /// <summary>Makes the side that owns a team's shared buildings.</summary>
    public GamePlayer MakeGroup(int group)
    {
        var player = AddSide(group + TeamIdOffset, group, isTarget: false, isPlayer: false);
        SetName(player, _gameDefineModule.GetGroupName(group));
        player.account.AbilityProp = new();
        player.account.Leader = LeaderOf(group);
        gMap.Add(group, pList.Count - 1);
        return player;
    }

    public GamePlayer GetGroupPlayer(int group) => gMap.TryGetValue(group, out var at) ? pList[at] : MakeGroup(group);

    /// <summary>The first player of a team who still fights, or the first if all have fallen; 0 if it has none.</summary>
    private int LeaderOf(int team) =>
        pList.Where(side => side.isPlayer && side.GetGroup() == team).MaxBy(side => side.live)?.id ?? 0;

    private GamePlayer AddSide(int id, int group, bool isTarget, bool isPlayer)
    {
        var side = MakePlayer();
        side.id = id;
        side.live = true;
        side.isTarget = isTarget;
        side.isPlayer = isPlayer;
        side.account = MakeAccount();
        side.account.OpenProp.Id = id;
        side.account.MapProp = new() { Identity = id, Group = group };
        pMap.Add(id, pList.Count);
        pList.Add(side);
        return side;
    }

    private static void SetName(GamePlayer player, string name)
    {
        player.name = name;
        player.account.Name = name;
    }

    /// <summary>Counts every side's enemies and partners.</summary>
    public void RefreshPlayerRelation()
    {
        foreach (var player in pList)
        {
            player.targetNumber = 0;
            player.partnerNumber = 0;
            foreach (var other in pList)
            {
                if (!other.live || !other.isTarget)
                    continue;
                if (player.IsEnemy(other.account))
                    player.targetNumber++;
                else
                    player.partnerNumber++;
            }
        }
    }

    /// <summary>Recomputes the abilities of a side and of all its units and buildings.</summary>
    public void RefreshPlayer(GamePlayer player)
    {
        player.account.UpdateEffect(null);
        for (var i = 0; i < player.unitList.Count; i++)
            UpdateUnit(player.unitList[i], null);
        for (var i = 0; i < player.buildList.Count; i++)
            UpdateBuild(player.buildList[i], null);
    }
}

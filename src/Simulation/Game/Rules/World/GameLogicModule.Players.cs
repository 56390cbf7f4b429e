namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>The sides: how they come into the match and how they are found.</summary>
public partial class GameLogicModule
{
    /// <summary>A team's shared side has the team's number and this.</summary>
    private const int TeamPlayers = 10;

    public GamePlayer? GetPlayer(int id) => pMap.TryGetValue(id, out var at) ? pList[at] : null;

    /// <summary>Only seats have users: a user without an id must not find the rebels.</summary>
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

    /// <summary>A seat for a person. A second one for the same seat takes its place.</summary>
    public GamePlayer MakePlayer(int identity, int group)
    {
        pMap.Remove(identity);
        var player = Enter(identity, identity, group, target: true, player: true);
        player.userId = $"{identity}";
        return player;
    }

    /// <summary>A seat for a computer player; without a brain it does nothing.</summary>
    public GamePlayer MakeAi(int identity, int group, int brain, AiMode aiMode)
    {
        var player = Enter(identity, identity, group, target: true, player: true);
        player.userId = $"{identity}";
        var key = $"电脑-{identity - 1}";
        Name(player, Texts.Translate(key));
        player.ai = brain > 0;
        player.aiMode = aiMode;
        if (player.ai)
            _aiModule?.CreateAgent(player.id, brain, player, aiMode);
        return player;
    }

    /// <summary>Rebels and others who belong to nobody.</summary>
    public GamePlayer MakeNpc(int identity, int group, bool isTarget) =>
        Name(Enter(identity, identity, group, isTarget, player: false), _gameDefineModule.GetIdentityName(identity));

    public GamePlayer MakeBoss(int identity, int group) =>
        Enter(identity, identity, group, target: false, player: false);

    /// <summary>The side that holds what a team owns together.</summary>
    public GamePlayer MakeGroup(int group)
    {
        var player = Name(
            Enter(group + TeamPlayers, group + TeamPlayers, group, target: false, player: false),
            _gameDefineModule.GetGroupName(group)
        );
        player.account.AbilityProp = new();
        gMap.Add(group, pList.Count - 1);
        return player;
    }

    public GamePlayer GetGroupPlayer(int group) => gMap.TryGetValue(group, out var at) ? pList[at] : MakeGroup(group);

    private GamePlayer Enter(int id, int identity, int group, bool target, bool player)
    {
        var side = MakePlayer();
        side.id = id;
        side.live = true;
        side.isTarget = target;
        side.isPlayer = player;
        side.account = MakeAccount();
        side.account.OpenProp.Id = id;
        side.account.MapProp = new() { Identity = identity, Group = group };
        pMap.Add(id, pList.Count);
        pList.Add(side);
        return side;
    }

    private static GamePlayer Name(GamePlayer player, string name)
    {
        player.name = player.account.Name = name;
        return player;
    }

    /// <summary>Counts every side's enemies and partners.</summary>
    public void RefreshPlayerRelation()
    {
        foreach (var player in pList)
        {
            player.targetNumber = player.partnerNumber = 0;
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

    /// <summary>What the side is able to do has changed, and with it everything that it owns.</summary>
    public void RefreshPlayer(GamePlayer player)
    {
        player.account.UpdateEffect(null);
        for (var i = 0; i < player.unitList.Count; i++)
            UpdateUnit(player.unitList[i], null);
        for (var i = 0; i < player.buildList.Count; i++)
            UpdateBuild(player.buildList[i], null);
    }
}

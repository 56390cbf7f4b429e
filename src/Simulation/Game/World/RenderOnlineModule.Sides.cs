namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>The sides that the things on the map belong to.</summary>
public partial class RenderOnlineModule
{
    private string _userId = "";

    public void SetUserId(string userId) => _userId = userId;

    /// <summary>In the order in which they are first named.</summary>
    public void MapInitConfigPlayer(BaseMap map, PlayerRenderConfig renderConfig)
    {
        foreach (var thing in map.InitConfigList)
        {
            if (thing is { DataType: DefineType.AreaByte, Template: not 0, Identity: (int)Identity.Call })
                MakeCallers(thing);
            if (thing.DataType == DefineType.BuildByte)
                MakeSide(thing, map, renderConfig);
        }
    }

    private void MakeCallers(MapInitConfig thing)
    {
        if (_gameLogicModule.GetPlayer(thing.Identity) is not null)
            return;
        var side = Join(_gameLogicModule.MakeNpc(thing.Identity, thing.Group, isTarget: false), thing);
        side.name = side.account.Name = "泯灭";
    }

    private void MakeSide(MapInitConfig thing, BaseMap map, PlayerRenderConfig renderConfig)
    {
        var side = _gameLogicModule.GetPlayer(thing.Identity);
        switch (thing.Identity)
        {
            case 1 when side is null:
                side = SeatUser(thing, renderConfig);
                break;
            case >= 2 and <= 9 when side is null:
                side = SeatAi(thing, map, renderConfig);
                break;
            case >= 11 and <= 19:
                _gameLogicModule.GetGroupPlayer(thing.Group);
                break;
            case (int)Identity.Rebel or (int)Identity.Npc when side is null:
                side = _gameLogicModule.MakeNpc(thing.Identity, thing.Group, isTarget: true);
                side.account.Difficulty = map.Difficulty;
                break;
        }
        if (
            (side ?? _gameLogicModule.GetPlayer(thing.Identity)) is { account: var account }
            && RowsOf(thing) is ({ CharacterId: >= 1 } template, { ParentKey: BuildFamily.Base })
        )
        {
            account.characterId = template.CharacterId;
            account.characterLevel = template.CharacterLevel;
        }
    }

    private GamePlayer SeatUser(MapInitConfig thing, PlayerRenderConfig renderConfig)
    {
        var player = Join(_gameLogicModule.MakePlayer(thing.Identity, thing.Group), thing);
        player.name = player.account.Name = renderConfig.UserName;
        player.userId = _userId;
        var account = player.account;
        account.characterId = renderConfig.CharacterId;
        account.characterLevel = renderConfig.CharacterLevel;
        account.characterSkin = renderConfig.CharacterSkin;
        account.strengthenMap = renderConfig.BuildConfig;
        account.heroMap = new(renderConfig.HeroMap);
        return player;
    }

    private GamePlayer SeatAi(MapInitConfig thing, BaseMap map, PlayerRenderConfig renderConfig)
    {
        var player = Join(_gameLogicModule.MakeAi(thing.Identity, thing.Group, map.Ai, map.AiMode), thing);
        player.account.strengthenMap = renderConfig.DefaultBuildConfig;
        player.account.Difficulty = map.Difficulty;
        return player;
    }

    private static GamePlayer Join(GamePlayer side, MapInitConfig thing)
    {
        side.account.MapProp.Identity = thing.Identity;
        side.account.MapProp.Group = thing.Group;
        return side;
    }
}

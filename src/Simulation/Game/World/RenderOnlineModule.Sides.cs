/*
 * Seats one side for each identity that the map's records need, before anything is placed.
 * MapInitConfigPlayer walks the records: building records go to MakeSide, which picks a user, an
 * AI or an NPC by identity, and area records of Identity.Call go to MakeCallSide. SetUserId has to
 * run first, because SeatUser copies _userId into the player. MapInitConfig has to run afterwards,
 * because it finds owners through GetPlayer and leaves a building without one if the side is
 * missing.
 */
namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>Creates the sides that own the configured objects.</summary>
public partial class RenderOnlineModule
{
    private string _userId = "";

    public void SetUserId(string userId) => _userId = userId;

    /// <summary>Sides are created in the order of their first record.</summary>
    public void MapInitConfigPlayer(BaseMap map, PlayerRenderConfig renderConfig)
    {
        foreach (var config in map.InitConfigList)
        {
            if (config is { DataType: DefineType.AreaByte, Template: not 0, Identity: (int)Identity.Call })
                MakeCallSide(config);
            if (config.DataType == DefineType.BuildByte)
                MakeSide(config, map, renderConfig);
        }
    }

    private void MakeCallSide(MapInitConfig config)
    {
        // Several areas can name this identity; only the first creates the side.
        if (_gameLogicModule.GetPlayer(config.Identity) is not null)
            return;
        var side = _gameLogicModule.MakeNpc(config.Identity, config.Group, isTarget: false);
        side.name = "泯灭";
        side.account.Name = side.name;
    }

    /// <summary>
    /// Each creating case requires that no side exists yet, so later buildings of the same identity
    /// reuse the first one's side.
    /// </summary>
    private void MakeSide(MapInitConfig config, BaseMap map, PlayerRenderConfig renderConfig)
    {
        var side = _gameLogicModule.GetPlayer(config.Identity);
        switch (config.Identity)
        {
            case 1 when side is null:
                side = SeatUser(config, renderConfig);
                break;
            case >= 2 and <= 9 when side is null:
                side = SeatAi(config, map, renderConfig);
                break;
            case >= 11 and <= 19:
                _gameLogicModule.GetGroupPlayer(config.Group);
                break;
            case (int)Identity.Rebel or (int)Identity.Npc when side is null:
                side = _gameLogicModule.MakeNpc(config.Identity, config.Group, isTarget: true);
                break;
        }
        // Covers the identities for which the switch assigned nothing, such as 11 to 19.
        side ??= _gameLogicModule.GetPlayer(config.Identity);
        // A base whose template names a character overrides the one that SeatUser took from the
        // render configuration: with 5 configured and 12 in the template, the account ends with
        // 12. Other families, a CharacterId below 1 or a missing row change nothing.
        if (side is not null && RowsOf(config) is ({ CharacterId: >= 1 } template, { ParentKey: BuildFamily.Base }))
        {
            side.account.characterId = template.CharacterId;
            side.account.characterLevel = template.CharacterLevel;
        }
    }

    private GamePlayer SeatUser(MapInitConfig config, PlayerRenderConfig renderConfig)
    {
        var player = _gameLogicModule.MakePlayer(config.Identity, config.Group);
        player.name = renderConfig.UserName;
        player.account.Name = player.name;
        player.userId = _userId;
        var account = player.account;
        account.characterId = renderConfig.CharacterId;
        account.characterLevel = renderConfig.CharacterLevel;
        account.characterSkin = renderConfig.CharacterSkin;
        account.strengthenMap = renderConfig.BuildConfig;
        // The hero map becomes a new object built from the configured one, while strengthenMap
        // above is assigned directly.
        account.heroMap = new(renderConfig.HeroMap);
        return player;
    }

    private GamePlayer SeatAi(MapInitConfig config, BaseMap map, PlayerRenderConfig renderConfig)
    {
        var player = _gameLogicModule.MakeAi(config.Identity, config.Group, map.Ai, map.AiMode);
        player.account.strengthenMap = renderConfig.DefaultBuildConfig;
        player.account.Difficulty = map.Difficulty;
        return player;
    }
}

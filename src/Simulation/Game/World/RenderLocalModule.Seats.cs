namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Creates the sides of the player list: humans with their loadouts, and computer players.</summary>
public partial class RenderLocalModule
{
    /// <summary>
    /// Duels outside the campaign are against opponents who see at once that buildings stand empty
    /// (content/ai/easy.flow).
    /// </summary>
    private const int DuelBrain = 110;
    private const int UsualBrain = 100;

    private const int HardCharacterLevel = 11;
    private const int DefaultCharacter = 1;

    public void MapInfoPlayer(BaseMap map, Json list, PlayerRenderConfig renderConfig)
    {
        foreach (var seat in list)
        {
            var identity = seat["identity"].Int;
            var group = seat["data"]["group"].Int;
            if (seat["isUser"].Flag)
                SeatUser(_gameLogicModule.MakePlayer(identity, group), seat["user"], renderConfig);
            else if (_gameLogicModule.GetPlayer(identity) is null)
                SeatAi(map, seat, identity, group, list.Count, renderConfig);
        }
    }

    /// <summary>What a computer player notices.</summary>
    /// <param name="mapMode"><see cref="AiMode.Custom"/> where each seat has a difficulty of its own: outside the campaign</param>
    /// <param name="mode">the difficulty of this seat</param>
    public static int BrainOf(Json seat, int seats, AiMode mapMode, AiMode mode) =>
        mapMode switch
        {
            // Only in the campaign: the members of a room are sent the seats without these numbers, and all must agree.
            AiMode.Easy when seat["data"]["brain"] is { Exists: true } brain => brain.Int,
            AiMode.Hard or AiMode.Hell when seat["data"]["hardBrain"] is { Exists: true } brain => brain.Int,
            AiMode.Custom when mode == AiMode.Easy && seats == 2 => DuelBrain,
            _ => UsualBrain,
        };

    /// <summary>How far the commander of a computer player has come.</summary>
    public static int CharacterLevelOf(AiMode mode) => mode is AiMode.Hard or AiMode.Hell ? HardCharacterLevel : 0;

    private void SeatUser(GamePlayer player, Json user, PlayerRenderConfig renderConfig)
    {
        player.name = user["name"].Text;
        player.account.Name = player.name;
        player.userId = user["id"].Text;
        player.avatar = user["avatar"].Text;
        player.title = user["title"].Int;
        player.trophy = user["trophy"].Int;

        var account = player.account;
        account.strengthenMap =
            renderConfig.FormatBuildConfigFunc?.Invoke(user["buildConfig"]) ?? account.strengthenMap;
        account.heroMap = renderConfig.FormatHeroInfoFunc?.Invoke(user["heroList"]) ?? account.heroMap;
        // A changed client may name a commander who is unknown, and could send no troops, or not for players.
        var character = user["characterId"].Int;
        var isForPlayers = _gameDefineModule.GetCharacter(character) is { Show: true };
        account.characterId = isForPlayers ? character : DefaultCharacter;
        account.characterLevel = user["characterLevel"].Int;
        account.characterSkin = _gameDefineModule.CheckStrengthen(
            user["characterSkin"].Int,
            "character",
            _gameDefineModule.GetCharacter(account.characterId)?.Key
        );
    }

    private void SeatAi(BaseMap map, Json seat, int identity, int group, int seats, PlayerRenderConfig renderConfig)
    {
        var data = seat["data"];
        var mode = map.AiMode;
        var difficulty = map.Difficulty;
        if (mode == AiMode.Custom)
        {
            difficulty = data["difficulty"].Int;
            mode = data["aiMode"].Text switch
            {
                "hard" => AiMode.Hard,
                "hell" => AiMode.Hell,
                _ => AiMode.Easy,
            };
        }

        var player = _gameLogicModule.MakeAi(identity, group, BrainOf(seat, seats, map.AiMode, mode), mode);
        if (ForeignText.Clean(seat["name"].Text, ForeignText.LongestName) is { Length: > 0 } name)
        {
            player.name = name;
            player.account.Name = name;
        }
        var account = player.account;
        account.strengthenMap = renderConfig.DefaultBuildConfig;
        account.heroMap = HeroesFrom(renderConfig.DefaultHeroInfo, map.Seed + identity);
        account.Difficulty = difficulty;
        // A player-made map may name an unknown commander, who could send no troops.
        var character = data["characterId"].Int;
        var isKnown = character != 0 && _gameDefineModule.GetCharacter(character) is not null;
        account.characterId = isKnown ? character : DefaultCharacter;
        account.characterLevel = CharacterLevelOf(mode);
    }

    /// <summary>
    /// A copy, because each side of each match recruits its own heroes. Computer players recruit the first one, so each
    /// map and each side begins with another.
    /// </summary>
    private static OrderedDictionary<int, GameHeroInfo> HeroesFrom(
        OrderedDictionary<int, GameHeroInfo> heroes,
        int start
    )
    {
        var inOrder = new OrderedDictionary<int, GameHeroInfo>();
        var first = heroes.Count == 0 ? 0 : (int)((uint)start % (uint)heroes.Count);
        for (var i = 0; i < heroes.Count; i++)
        {
            var (id, hero) = heroes.GetAt((first + i) % heroes.Count);
            inOrder.Add(id, hero);
        }
        return inOrder;
    }
}

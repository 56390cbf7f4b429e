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
    public const int DuelBrain = 110;
    public const int UsualBrain = 100;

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
                SeatAi(map, seat, identity, group, isDuel: list.Count == 2, renderConfig);
        }
    }

    private static void SeatUser(GamePlayer player, Json user, PlayerRenderConfig renderConfig)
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
        account.characterId = user["characterId"].Int;
        account.characterLevel = user["characterLevel"].Int;
        account.characterSkin = user["characterSkin"].Int;
    }

    private void SeatAi(BaseMap map, Json seat, int identity, int group, bool isDuel, PlayerRenderConfig renderConfig)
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

        // All devices of a room must agree: its members are sent the seats without the number of a gentle campaign map.
        var brain = map.AiMode switch
        {
            AiMode.Easy when data["brain"].Exists => data["brain"].Int,
            AiMode.Custom when mode == AiMode.Easy && isDuel => DuelBrain,
            _ => UsualBrain,
        };
        var player = _gameLogicModule.MakeAi(identity, group, brain, mode);
        if (seat["name"].Text is { Length: > 0 } name)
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
        account.characterLevel = mode is AiMode.Hard or AiMode.Hell ? HardCharacterLevel : 0;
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

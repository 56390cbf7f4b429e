namespace Game.Defines;

using Game.Basics;
using Hexmarch;

/// <summary>The local player's loadout for a match, and the default loadout for players without one.</summary>
public sealed class PlayerRenderConfig
{
    public string UserName = "";
    public int CharacterId;
    public int CharacterLevel;
    public int CharacterSkin;

    /// <summary>Strengthening ids by building key.</summary>
    public IReadOnlyDictionary<string, int> BuildConfig = EmptyConfig,
        DefaultBuildConfig = EmptyConfig;
    public OrderedDictionary<int, GameHeroInfo> HeroMap = [];
    public OrderedDictionary<int, GameHeroInfo> DefaultHeroInfo = [];

    /// <summary>The profile's parsers for other players' loadouts.</summary>
    public Func<Json, IReadOnlyDictionary<string, int>>? FormatBuildConfigFunc;
    public Func<Json, OrderedDictionary<int, GameHeroInfo>>? FormatHeroInfoFunc;

    private static readonly Dictionary<string, int> EmptyConfig = [];
}

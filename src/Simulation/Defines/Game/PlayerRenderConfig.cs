namespace Game.Defines;

using Game.Basics;
using Hexmarch;

/// <summary>What the local player brings into a match, and what everybody has who brings nothing.</summary>
public sealed class PlayerRenderConfig
{
    public string UserName = "";
    public int CharacterId;
    public int CharacterLevel;
    public int CharacterSkin;

    /// <summary>The strengthening of each kind of building, by the building's key.</summary>
    public IReadOnlyDictionary<string, int> BuildConfig = Nothing,
        DefaultBuildConfig = Nothing;
    public OrderedDictionary<int, GameHeroInfo> HeroMap = [];
    public OrderedDictionary<int, GameHeroInfo> DefaultHeroInfo = [];

    /// <summary>The profile's readers for what other players bring.</summary>
    public Func<Json, IReadOnlyDictionary<string, int>>? FormatBuildConfigFunc;
    public Func<Json, OrderedDictionary<int, GameHeroInfo>>? FormatHeroInfoFunc;

    private static readonly Dictionary<string, int> Nothing = [];
}

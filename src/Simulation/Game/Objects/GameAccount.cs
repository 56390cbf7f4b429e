namespace Game.Basics;

using Core.Basics;
using Core.Defines;

/// <summary>
/// A side's account: what it has chosen and collected. Its buildings and troops inherit abilities from it.
/// </summary>
public class GameAccount(IAttrProvider? provider = null) : Account(provider)
{
    private const int ItemSlots = 5;
    private const int BadgeSlots = 8;

    /// <summary>The commander.</summary>
    public int characterId,
        characterLevel,
        characterSkin;

    /// <summary>The level of its base building.</summary>
    public int baseLevel;
    public int buildNum;

    /// <summary>How strong a computer side is; 0 for people.</summary>
    public int Difficulty;

    /// <summary>Every card taken, in order, and how often each was, up to 6 times.</summary>
    public readonly List<int> cardList = [];
    public readonly OrderedDictionary<int, int> cardMap = [];

    /// <summary>The item slots and the badge slots; 0 is an empty one.</summary>
    public readonly List<int> itemList = [.. new int[ItemSlots]];
    public readonly List<int> installList = [.. new int[BadgeSlots]];

    /// <summary>The badge in each building, by the building's id.</summary>
    public readonly OrderedDictionary<string, int> itemMap = [];

    /// <summary>How each kind of building is strengthened.</summary>
    public IReadOnlyDictionary<string, int> strengthenMap = new Dictionary<string, int>();
    public OrderedDictionary<int, GameHeroInfo> heroMap = [];
}

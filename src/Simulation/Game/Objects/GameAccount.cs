namespace Game.Basics;

using Core.Basics;
using Core.Defines;

/// <summary>A side's loadout and inventory. Its buildings and units inherit abilities from it.</summary>
public class GameAccount(IAttrProvider? provider = null) : Account(provider)
{
    public const int ItemSlots = 5;
    private const int BadgeSlots = 8;

    /// <summary>The commander.</summary>
    public int characterId,
        characterLevel,
        characterSkin;

    public int baseLevel;
    public int buildNum;

    /// <summary>Extra troops per growth for a computer side; 0 for humans.</summary>
    public int Difficulty;

    /// <summary>The cards taken, in order. <see cref="cardMap"/> counts each card, up to 6.</summary>
    public readonly List<int> cardList = [];
    public readonly OrderedDictionary<int, int> cardMap = [];

    /// <summary>
    /// Tool ids by slot; 0 is an empty slot. In item card mode it is a person's hand. <see cref="installList"/> is the
    /// same for badges.
    /// </summary>
    public readonly List<int> itemList = [.. new int[ItemSlots]];
    public readonly List<int> installList = [.. new int[BadgeSlots]];

    /// <summary>The badge in each building, by the building's id.</summary>
    public readonly OrderedDictionary<string, int> itemMap = [];

    /// <summary>The chosen strengthening id for each building key.</summary>
    public IReadOnlyDictionary<string, int> strengthenMap = new Dictionary<string, int>();
    public OrderedDictionary<int, GameHeroInfo> heroMap = [];
}

namespace Game.Basics;

using Core;
using Hexmarch;

/// <summary>A side's state as positional records for the UI and for reports.</summary>
public partial class GamePlayer
{
    /// <summary>Pairs of [card id, count], in the order first taken.</summary>
    public int[][] GetCardList() =>
        [.. account.cardList.CountBy(card => card).Select(entry => new[] { entry.Key, entry.Value })];

    public Json GetCardListToJSON() =>
        Json.List(GetCardList().Select(entry => Json.Object().With("id", entry[0]).With("number", entry[1])));

    public int[][] GetItemList() => FilledSlots(account.itemList);

    public int[][] GetInstallList() => FilledSlots(account.installList);

    /// <summary>For the list of all players: identity, isUser, user, data, detail.</summary>
    public object?[] ToObject() =>
        [
            GetIdentity(),
            !ai,
            new object?[] { userId, name, account.characterId, account.characterLevel },
            new object?[] { (int)aiMode, account.characterId, GetGroup(), account.Difficulty },
            new object?[]
            {
                level,
                GetNumber(),
                GetBuild(),
                GetCardList(),
                GetItemList(),
                SerializeByte.Vector2String(BasePosition),
            },
        ];

    /// <summary>The record that the side's own HUD shows.</summary>
    public object?[] GetInfo() =>
        [
            id,
            name,
            sort + 1,
            buildList.Count,
            score,
            level,
            exp,
            expRatio,
            gold,
            heroUnit.Count,
            heroNumber,
            // A copy, because the UI reads it on another thread.
            new Dictionary<string, int>(machineTypeCount),
            SerializeByte.Vector2Byte(BasePosition),
        ];

    private Vector2Int BasePosition => baseBuild?.GetPosition() ?? default;

    private static int[][] FilledSlots(List<int> slots) =>
        [.. slots.Where(id => id != 0).Select(id => new[] { id, 1 })];
}

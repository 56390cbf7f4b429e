namespace Game.Managers;

using Game.Defines;
using Hexmarch;

// The commanders that the player owns. A character's id here is its position in the table, not the id of its row.
public sealed partial class GameSingleManager
{
    public int GetCharacterAttrId(string key) => Tables.GetRelationGroupId("character", key);

    public Json? GetCharacter(int id) => characterMap[$"{id}"] is { Exists: true } record ? record : null;

    public bool OwnsCharacter(int id) => characterMap[$"{id}"] is { IsObject: true, Count: > 0 };

    public int GetCharacterAttr(int id, string key) => characterMap[$"{id}"][$"{GetCharacterAttrId(key)}"].Int;

    public Dictionary<string, int> GetCharacterData(Json record) => AttrValues("character", record);

    public Json GetCharacterDefaultData() =>
        Json.Object()
            .With($"{GetCharacterAttrId(ProfileAttr.Level)}", 1)
            .With($"{GetCharacterAttrId(ProfileAttr.Trophy)}", 0);

    /// <summary>Not saved until <see cref="SaveCharacter"/>.</summary>
    public void AddCharacter(int id, Json record) => characterMap[$"{id}"] = record;

    /// <summary>Not saved until <see cref="SaveCharacter"/>. A character that is not owned stays so.</summary>
    public void SetCharacterAttr(int id, string key, int value) =>
        GetCharacter(id)?.With($"{GetCharacterAttrId(key)}", value);

    public void AddDataCharacter(string key, int value) => AddDataCharacter(GetSelectCharacterId(), key, value);

    public void AddDataCharacter(int id, string key, int value)
    {
        SetCharacterAttr(id, key, GetCharacterAttr(id, key) + value);
        SaveCharacter();
    }

    public int GetSelectCharacterId() => ReadInt(StoreKey.Character);

    public void SelectCharacter(int id)
    {
        using var change = Change();
        Write(StoreKey.Character, id);
    }

    /// <summary>The player's own choice of a character: tasks count it and the screens hear of it.</summary>
    public void SwitchCharacter(int id)
    {
        using var change = Change();
        SetUserCustom(ProfileCounter.SwitchCharacter, 1);
        SelectCharacter(id);
    }

    /// <summary>The id of the selected character's table row.</summary>
    public int CurrentCharacterId() => CharacterAt(GetSelectCharacterId())?.Id ?? 0;

    public int CurrentCharacterLevel() => GetCharacterAttr(GetSelectCharacterId(), ProfileAttr.Level);

    public int CurrentCharacterSkin() =>
        CharacterAt(GetSelectCharacterId()) is { } character ? characterSkin[character.Key].Int : 0;

    /// <summary>
    /// The selected character as the schema UserCharacterInfo reads it. Falls back on the first character.
    /// </summary>
    public object?[] CurrentCharacter()
    {
        var selected = GetSelectCharacterId();
        if (GetCharacter(selected) is null || CharacterAt(selected) is null)
            SelectCharacter(FirstCharacter);
        if (!OwnsCharacter(FirstCharacter))
            GiveFirstCharacter();
        return CharacterRecord(GetSelectCharacterId());
    }

    /// <summary>Every character of the table, owned or not, as the schema UserCharacterInfo reads them.</summary>
    public object?[] Characters() => [.. Enumerable.Range(0, Tables.GetCharacterList().Count).Select(CharacterRecord)];

    public string BuyCharacter(int id)
    {
        if (CharacterAt(id) is not { } character)
            return Refusal.UnknownCharacter;
        if (OwnsCharacter(id))
            return Refusal.AlreadyBought;
        return Purchase(
            character.Consume,
            () =>
            {
                AddCharacter(id, GetCharacterDefaultData());
                SaveCharacter();
                AddUserCustom(ProfileCounter.BuyCharacter);
                AddUserCustom(ProfileCounter.CharacterUnlock);
            }
        );
    }

    public string UpgradeCharacter(int id)
    {
        if (!OwnsCharacter(id))
            return Refusal.NotOwned;
        var level = Math.Max(1, GetCharacterAttr(id, ProfileAttr.Level));
        var prices = Tables.GetConfig()?.CharacterConsume ?? [];

        // The table has a line for the last level too, although nothing follows it.
        if (level >= prices.Length)
            return Refusal.MaxLevel;
        return Purchase(
            UpgradePrice(prices, level),
            () =>
            {
                SetCharacterAttr(id, ProfileAttr.Level, level + 1);
                SaveCharacter();
                SetUserCustom(ProfileCounter.LevelUpCharacter, 1);
            }
        );
    }

    private static Character? CharacterAt(int id) => Tables.GetCharacterList().ElementAtOrDefault(id);

    private object?[] CharacterRecord(int id)
    {
        var character = Tables.GetCharacterList()[id];
        var owned = OwnsCharacter(id);
        var data = GetCharacterData(owned ? characterMap[$"{id}"] : GetCharacterDefaultData());
        var skin = owned ? characterSkin[character.Key].Int : 0;
        return [id, character.Id, data, skin, owned, owned && id == GetSelectCharacterId()];
    }

    /// <summary>Each line of a price table is [level, price].</summary>
    private static object?[]? UpgradePrice(object?[] prices, int level) => TableRow.From(prices[level - 1]).List(1);

    /// <summary>Every attribute of a character or hero by its id. A record without a level is given level 1.</summary>
    private static Dictionary<string, int> AttrValues(string type, Json record)
    {
        var levelKey = $"{Tables.GetRelationGroupId(type, ProfileAttr.Level)}";
        if (record[levelKey].Int == 0)
            record[levelKey] = 1;
        return AttrRows(type).ToDictionary(row => $"{row.Id}", row => record[$"{row.Id}"].Int);
    }
}

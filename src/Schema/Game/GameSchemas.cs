namespace project.game.define;

using Kiv;
using Account = core.define;

/// <summary>The two steps of start-up that the game's records need.</summary>
public static class GameSchemas
{
    /// <summary>Makes the account layer parse its records with the game's schemas.</summary>
    public static void Install()
    {
        Account.UserInfo.fields = UserInfo.fields;
        Account.UserExtend.fields = UserExtend.fields;

        // This builds the schemas of the configuration rows, which keep the account layer's own cost entries.
        Account.ConfigInfo.fields = ConfigInfo.fields;
        Account.ConfigInfo.GetFieldsFunc = ConfigInfo.GetFields;

        Account.ShowDataInfo.fields = ShowDataInfo.fields;
        Account.DataRelationReachInfo.fields = DataRelationReachInfo.fields;
    }

    /// <summary>Loads the reference data. The order matters: rows look into the tables that were loaded before.</summary>
    public static void LoadTables()
    {
        Define.ForgetDamage();
        Define.LoadRefererData(AccountLevelData.type, AccountLevelData.key, AccountLevelData.fields);
        Define.LoadRefererData(RelationGroupData.type, RelationGroupData.key, RelationGroupData.fields);
        Define.LoadRefererData(TrickData.type, TrickData.Id, TrickData.fields);
        Define.LoadRefererData(BuildData.type, BuildData.Id, BuildData.fields);
        Define.AddKey(BuildData.type, BuildKeyData.type, BuildKeyData.key);
        Define.LoadRefererData(UnitData.type, UnitData.Id, UnitData.fields);
        Define.AddKey(UnitData.type, UnitKeyData.type, UnitKeyData.key);
        Define.LoadRefererData(DirectData.type, DirectData.Id, DirectData.fields);
        Define.LoadRefererData(CardData.type, CardData.Id, CardData.fields);
        Define.LoadRefererData(ToolData.type, ToolData.Id, ToolData.fields);
        Define.LoadRefererData(StrengthenData.type, StrengthenData.Id, StrengthenData.fields);
        Define.LoadRefererData(CharacterData.type, CharacterData.Id, CharacterData.fields);
        Define.LoadRefererData(HeroData.type, HeroData.Id, HeroData.fields);
        Define.LoadRefererData(SingleMapData.type, SingleMapData.Id, SingleMapData.fields);
        Define.LoadRefererData(EndlessMapData.type, EndlessMapData.Id, EndlessMapData.fields);
        Define.LoadRefererData(ChallengeMapData.type, ChallengeMapData.Id, ChallengeMapData.fields);
        Define.LoadRefererData(ElementData.type, ElementData.Id, ElementData.fields);
        Define.LoadRefererData(Account.TitleData.type, Account.TitleData.Id, Account.TitleData.fields);
    }
}

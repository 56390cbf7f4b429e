namespace project.game.page;

using Kiv;
using project.game.define;
using Shared = project.core.define;

// What the menu's templates may name. The build checks them against it.
public sealed partial class MainPage
{
    public const string PAGE_KEY = "MainPage";

    public static void RegisterRefData()
    {
        PageKeys.DeclareParts<MenuPart>(PAGE_KEY);
        PageKeys.Declare(typeof(Menu), PAGE_KEY);
        Define.AddRef(PAGE_KEY, AuthorPage.USER_DETAIL, AuthorPage.USER_DETAIL, UserDetail.fields);
        DeclareRecords();
    }

    private static void DeclareRecords()
    {
        Define.AddRef(AccountLevel.UI_KEY, AccountLevel.UI_LABEL, AccountLevel.fields);
        Define.AddRef(Shared.LevelConsume.UI_KEY, Shared.LevelConsume.UI_LABEL, Shared.LevelConsume.fields);
        Define.AddRef(UserCharacterInfo.UI_KEY, UserCharacterInfo.UI_LABEL, UserCharacterInfo.fields);
        Define.AddRef(CharacterInfo.UI_KEY, CharacterInfo.UI_LABEL, CharacterInfo.fields);
        Define.AddRef(UserHeroInfo.UI_KEY, UserHeroInfo.UI_LABEL, UserHeroInfo.fields);
        Define.AddRef(HeroInfo.UI_KEY, HeroInfo.UI_LABEL, HeroInfo.fields);
        Define.AddRef(BuildInfo.UI_KEY, BuildInfo.UI_LABEL, BuildInfo.fields);
        Define.AddRef(TrickSetting.UI_KEY, TrickSetting.UI_LABEL, TrickSetting.fields);
        Define.AddRef(TrickInfo.UI_KEY, TrickInfo.UI_LABEL, TrickInfo.fields);
        Define.AddRef(StrengthenInfo.UI_KEY, StrengthenInfo.UI_LABEL, StrengthenInfo.fields);
        Define.AddRef(CardInfo.UI_KEY, CardInfo.UI_LABEL, CardInfo.fields);
        Define.AddRef(ToolInfo.UI_KEY, ToolInfo.UI_LABEL, ToolInfo.fields);
        Define.AddRef(UnitInfo.UI_KEY, UnitInfo.UI_LABEL, UnitInfo.fields);
        Define.AddRef(UnitLevelInfo.UI_KEY, UnitLevelInfo.UI_LABEL, UnitLevelInfo.fields);
        Define.AddRef(DirectInfo.UI_KEY, DirectInfo.UI_LABEL, DirectInfo.fields);
        Define.AddRef(ShowDataInfo.UI_KEY, ShowDataInfo.UI_LABEL, ShowDataInfo.fields);
        Define.AddRef(Shared.ShowTextInfo.UI_KEY, Shared.ShowTextInfo.UI_LABEL, Shared.ShowTextInfo.fields);
        Define.AddRef(Shared.ShowAttrTextInfo.UI_KEY, Shared.ShowAttrTextInfo.UI_LABEL, Shared.ShowAttrTextInfo.fields);
        Define.AddRef(
            Shared.ShowAttrCompareTextInfo.UI_KEY,
            Shared.ShowAttrCompareTextInfo.UI_LABEL,
            Shared.ShowAttrCompareTextInfo.fields
        );
        Define.AddRef(Shared.RelationTextInfo.UI_KEY, Shared.RelationTextInfo.UI_LABEL, Shared.RelationTextInfo.fields);
        Define.AddRef(DataRelationReachInfo.UI_KEY, DataRelationReachInfo.UI_LABEL, DataRelationReachInfo.fields);
        Define.AddRef(
            Shared.CompareDataRelationReachInfo.UI_KEY,
            Shared.CompareDataRelationReachInfo.UI_LABEL,
            Shared.CompareDataRelationReachInfo.fields
        );
        Define.AddRef(
            Shared.CompareDataRelationTextInfo.UI_KEY,
            Shared.CompareDataRelationTextInfo.UI_LABEL,
            Shared.CompareDataRelationTextInfo.fields
        );
        Define.AddRef(TaskInfo.UI_KEY, TaskInfo.UI_LABEL, TaskInfo.fields);
        Define.AddRef(UserMessage.UI_KEY, UserMessage.UI_LABEL, UserMessage.fields);
        Define.AddRef(
            Shared.RelationGroupInfo.UI_KEY,
            Shared.RelationGroupInfo.UI_LABEL,
            Shared.RelationGroupInfo.fields
        );
        Define.AddRef(DescriptionInfo.UI_KEY, DescriptionInfo.UI_LABEL, DescriptionInfo.fields);
        Define.AddRef(MapChallengeInfo.UI_KEY, MapChallengeInfo.UI_LABEL, MapChallengeInfo.fields);
        Define.AddRef(MapEndlessInfo.UI_KEY, MapEndlessInfo.UI_LABEL, MapEndlessInfo.fields);
        Define.AddRef(LocalMapInfo.UI_KEY, LocalMapInfo.UI_LABEL, LocalMapInfo.fields);
        Define.AddRef(CustomMapInfo.UI_KEY, CustomMapInfo.UI_LABEL, CustomMapInfo.fields);
        Define.AddRef(MapData.UI_KEY, MapData.UI_LABEL, MapData.fields);
        Define.AddRef(MapPlayerInfo.UI_KEY, MapPlayerInfo.UI_LABEL, MapPlayerInfo.fields);
        Define.AddRef(MapTagInfo.UI_KEY, MapTagInfo.UI_LABEL, MapTagInfo.fields);
        Define.AddRef(MapSettlementInfo.UI_KEY, MapSettlementInfo.UI_LABEL, MapSettlementInfo.fields);
        Define.AddRef(MapSettlementEventInfo.UI_KEY, MapSettlementEventInfo.UI_LABEL, MapSettlementEventInfo.fields);
    }
}

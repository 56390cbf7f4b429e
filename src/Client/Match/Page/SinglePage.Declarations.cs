namespace project.game.page;

using Kiv;
using project.game.define;

// What the battle's templates may name. The build checks them against it.
public sealed partial class SinglePage
{
    public const string PAGE_KEY = "SinglePage";

    public static void RegisterRefData()
    {
        PageKeys.DeclareParts<BattlePart>(PAGE_KEY);
        Define.AddRef(PAGE_KEY, BattleNews.MAP_CONFIG, "地图配置", MapConfigData.fields);
        Define.AddRef(PAGE_KEY, BattlePart.MAP_INFO, "地图信息", MapBaseInfo.fields);
        Define.AddRef(PAGE_KEY, BattlePart.MAP_INFO, "章节地图信息", MapSingleInfo.fields);
        Define.AddRef(PAGE_KEY, BattleReport.SELF_SETTLEMENT_INFO, "自己结算信息", MapPlayerInfo.fields);
        Define.AddRef(PAGE_KEY, BattlePart.SETTLEMENT_INFO, "结算信息", MapData.fields);
        Define.AddRef(PAGE_KEY, BattleResult.RESULT, "结果", MapEndInfo.fields);
        Define.AddRef(MapStepInfo.UI_KEY, MapStepInfo.UI_LABEL, MapStepInfo.fields);
        Define.AddRef(ShowDataInfo.UI_KEY, ShowDataInfo.UI_LABEL, ShowDataInfo.fields);
    }
}

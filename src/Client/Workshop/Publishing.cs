namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.request;

/// <summary>Publishes the player's maps and their new versions, as far as there are slots for them.</summary>
public sealed class Publishing(Menu menu) : MenuPart(menu)
{
    /// <summary>How many maps the player has published and may publish.</summary>
    [StateKey]
    private const string WORKSHOP_MY_NUMBER = "workShopMyNumber",
        WORKSHOP_MY_TOTAL = "workShopMyTotal";

    private OwnMaps Maps => Menu.Get<OwnMaps>();
    private WorkshopLists Lists => Menu.Get<WorkshopLists>();

    protected internal override void OnProfileChange() => CountSlots();

    public void CountSlots()
    {
        State[WORKSHOP_MY_TOTAL] = Menu.Get<PlayerData>().UserValue("customMapNum");
        State[WORKSHOP_MY_NUMBER] = State[OwnMaps.MY_ONLINE_LIST].Count;
    }

    public void BuySlots() =>
        View?.ShowBuyMap(count =>
            GameRequest.BuyMapSlot(
                count,
                succeeded =>
                {
                    if (succeeded)
                    {
                        Common.RefreshData(Menu.ShowProfile);
                        Toast.Info("购买成功");
                    }
                }
            )
        );

    public void Publish(Json map)
    {
        if (!CanPublish())
            return;
        if (!Common.IsEditor() && State[WORKSHOP_MY_NUMBER].Int >= State[WORKSHOP_MY_TOTAL].Int)
        {
            Toast.Info("发布超过数量限制");
            return;
        }
        if (!RequireWonByAuthor(map, "发布地图提示"))
            return;
        var isVersus = map["classes"].Text == WorkshopPage.BattleTab;
        if (!isVersus && CanBeVersus(map))
        {
            ConfirmDialog.Choose(
                "上传",
                "WORKSHOP_PUBLISH_EITHER",
                "EDITOR_CLASS_STAGE",
                "EDITOR_CLASS_BATTLE",
                asVersus =>
                    Upload(map.Copy().With("classes", asVersus ? WorkshopPage.BattleTab : WorkshopPage.StageTab))
            );
            return;
        }
        var text = isVersus ? "WORKSHOP_PUBLISH_BATTLE" : "WORKSHOP_PUBLISH_STAGE";
        ConfirmDialog.Ask("上传", text, () => Upload(map));
    }

    public void Update(Json map)
    {
        var isPublished = map["no"] is { Exists: true, Text.Length: > 0 };
        if (!CanPublish() || !isPublished || !RequireWonByAuthor(map, "更新地图提示"))
            return;
        var published = State[OwnMaps.MY_ONLINE_LIST]
            .FirstOrDefault(known => known["map_no"].Text == map["no"].Text, Json.Missing);
        ChooseVersion(
            published,
            keepsDraft =>
            {
                if (published.Exists)
                    GameSingleManager.single.CopyCustomMap(published, keepsDraft);
                if (keepsDraft)
                    AskAboutRanks(map);
                else
                    Maps.RefreshMy(force: false, type: null);
            }
        );
    }

    /// <summary>Asks which one to keep when the workshop has a newer version than the one that was changed here.</summary>
    /// <param name="published">the map as the workshop lists it</param>
    public static void ChooseVersion(Json published, Action<bool> keepsDraft)
    {
        if (!GameSingleManager.single.HasOldDraftOf(published))
        {
            keepsDraft(true);
            return;
        }
        ConfirmDialog.Choose(
            "WORKSHOP_TWO_VERSIONS",
            "WORKSHOP_ASK_VERSION",
            "WORKSHOP_TAKE_PUBLISHED",
            "WORKSHOP_KEEP_DRAFT",
            keepsDraft
        );
    }

    /// <summary>The author plays it against the computer either way, so a map that was won as a stage is won for versus too.</summary>
    private static bool CanBeVersus(Json map) => map["type"].Text != "defend" && map["data"]["playerList"].Count > 1;

    private void Upload(Json map) =>
        Lists.WhileCovered<bool>(
            answer => MapRequest.UploadMyMap(map, answer),
            succeeded =>
            {
                if (succeeded)
                {
                    // The author may have chosen its kind just now.
                    if (GameSingleManager.single.GetLocalMap(map["id"].Int) is { } draft)
                        GameSingleManager.single.SaveLocalMap(draft.With("classes", map["classes"]));
                    GameSingleManager.single.AddUserCustom(ProfileCounter.MapCreate);
                    Maps.ReportPublishedChange("发布成功");
                }
            },
            "发布中"
        );

    private void AskAboutRanks(Json map)
    {
        if (map["classes"].Text == WorkshopPage.BattleTab)
        {
            UploadVersion(map, resetsRanks: false);
            return;
        }
        ConfirmDialog.Choose(
            "重置排行标题",
            "重置排行描述",
            "WORKSHOP_CLEAR_RANKS",
            "WORKSHOP_KEEP_RANKS",
            keepsRanks => UploadVersion(map, resetsRanks: !keepsRanks)
        );
    }

    private void UploadVersion(Json map, bool resetsRanks) =>
        Lists.WhileCovered<bool>(
            answer => MapRequest.UpdateMyMap(map, resetsRanks, answer),
            succeeded =>
            {
                if (succeeded)
                    Maps.ReportPublishedChange("更新成功");
                else
                    // The map may have been deleted on another device.
                    Maps.RefreshMy(force: true, type: null);
            },
            "更新中"
        );

    /// <summary>Shows the reason when publishing is not available.</summary>
    private bool CanPublish()
    {
        if (!IsOffline && !Common.IsTest())
            return true;
        Toast.Info(IsOffline ? "MENU_NEEDS_SERVER" : "测试版不支持");
        return false;
    }

    /// <summary>A map must be won by its author before it is published. Shows the hint when it is not.</summary>
    private bool RequireWonByAuthor(Json map, string hintKey)
    {
        if (Common.IsEditor() || map["success"].Flag)
            return true;
        // Nobody wins a defence.
        ConfirmDialog.Alert("提示", map["type"].Text == "defend" ? "WORKSHOP_DEFEND_FIRST" : hintKey);
        return false;
    }
}

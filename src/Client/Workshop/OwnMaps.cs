namespace project.game.page;

using Game.Managers;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.request;

/// <summary>The player's own maps: those on this device, and those that they have published.</summary>
public sealed class OwnMaps : MenuPart
{
    [StateKey]
    public const string MY_ONLINE_LIST = "myOnlineList";

    /// <summary>The chosen list, the maps on this device, and how many maps the player has published and may publish.</summary>
    [StateKey]
    private const string WORKSHOP_MY_TYPE = "workShopMyType",
        MY_LOCAL_LIST = "myLocalList",
        WORKSHOP_MY_NUMBER = "workShopMyNumber",
        WORKSHOP_MY_TOTAL = "workShopMyTotal";

    /// <summary>In a local map's row: it has a picture, and it has work that a crash has kept from being saved.</summary>
    [StateKey]
    private const string HAS_FILE = "hasFile",
        HAS_UNSAVED_WORK = "hasUnsavedWork";

    [EventKey]
    private const string WORKSHOP_MY_HANDLE = "workShopMyHandle",
        WORKSHOP_ONLINE_HANDLE = "workShopOnlineHandle";

    private const string LocalKind = "local",
        PublishedKind = "online";

    private bool myUpdate;

    /// <summary>The numbers of the player's maps in the workshop; null before they are known.</summary>
    private HashSet<string>? _published;

    public OwnMaps(Menu menu)
        : base(menu)
    {
        Page.OnEvent(WORKSHOP_MY_HANDLE, UIEvent.Create, () => GameRequest.CreateLocalMap(EditLocalMap));
        OnLocalMap(UIEvent.Edit, EditLocalMap);
        OnLocalMap(UIEvent.Del, map => AskToDelete(map, DeleteLocalMap));
        OnSavedMap(UIEvent.Start, PlayLocalMap);
        OnSavedMap(UIEvent.Change, map => AskForName(map, (name, desc) => RenameLocalMap(map, name, desc)));
        OnSavedMap(UIEvent.Copy, CopyLocalMap);
        OnSavedMap(UIEvent.Upload, PublishMap);
        OnSavedMap(UIEvent.Upgrade, AskToUpdate);
        Page.OnEvent(WORKSHOP_MY_HANDLE, UIEvent.Buy, () => View?.ShowBuyMap(BuyMapSlots));

        OnPublishedMap(UIEvent.Edit, EditPublishedMap);
        OnPublishedMap(UIEvent.Change, map => AskForName(map, (name, desc) => RenamePublishedMap(map, name, desc)));
        OnPublishedMap(UIEvent.Del, map => AskToDelete(map, DeletePublishedMap));

        // The record is taken at the click: the list may have been fetched anew when a dialog answers.
        void OnLocalMap(UIEvent action, Action<Json> handle) =>
            Page.OnEvent(WORKSHOP_MY_HANDLE, action, (int index) => handle(State[MY_LOCAL_LIST][index]));

        // The editor brings unsaved work back, and the player decides there what becomes of it.
        void OnSavedMap(UIEvent action, Action<Json> handle) =>
            OnLocalMap(action, map => (map[HAS_UNSAVED_WORK].Flag ? EditLocalMap : handle)(map));

        void OnPublishedMap(UIEvent action, Action<Json> handle) =>
            Page.OnEvent(WORKSHOP_ONLINE_HANDLE, action, (int index) => handle(State[MY_ONLINE_LIST][index]));
    }

    private static GameSingleManager Profile => GameSingleManager.single;
    private WorkshopLists Lists => Menu.Get<WorkshopLists>();

    protected internal override void OnProfileChange()
    {
        State[WORKSHOP_MY_TOTAL] = Menu.Get<PlayerData>().UserValue("customMapNum");
        State[WORKSHOP_MY_NUMBER] = State[MY_ONLINE_LIST].Count;
    }

    /// <param name="force">fetches the published maps even if they are known</param>
    /// <param name="type">"local" or "online"; null keeps the one that is shown</param>
    public void RefreshMy(bool force, string? type)
    {
        Set(WORKSHOP_MY_TYPE, type ?? (State[WORKSHOP_MY_TYPE].Exists ? State[WORKSHOP_MY_TYPE] : LocalKind));
        RefreshLocalMaps();
        if (IsOffline || (myUpdate && !force))
            return;
        MapRequest.GetMyList(
            WorkshopLists.AnyMapType,
            "",
            maps =>
            {
                myUpdate = maps.Count > 0;
                Profile.LearnVersions(maps);
                ShowPublished(WorkshopMaps.WithTagNames(maps));
            }
        );
    }

    /// <summary>Shows the lists that the player left for a battle or the editor.</summary>
    public void LoadMy()
    {
        State[WORKSHOP_MY_TYPE] = LocalKind;
        RefreshLocalMaps();
        // What is stored belongs to the account that last used this device.
        if (!IsOffline)
            Lists.Restore(WorkshopStore.PublishedList, ShowPublished);
    }

    private void ShowPublished(Json maps)
    {
        State[WORKSHOP_MY_NUMBER] = maps.Count;
        Lists.ShowAndStore(MY_ONLINE_LIST, WorkshopStore.PublishedList, maps);
        _published = maps.Exists ? [.. maps.Select(map => map["map_no"].Text)] : null;
        RefreshLocalMaps();
    }

    private void RefreshLocalMaps() =>
        GameRequest.GetLocalList(all =>
        {
            // Castles lie elsewhere, and the castle's card opens them.
            var maps = all.Where(map => !map["castle"].Flag).ToList();
            maps.ForEach(DescribeFiles);
            maps.RemoveAll(IsHiddenCopy);
            // What the workshop does not have can be published as a new map.
            maps.FindAll(map => !IsInWorkshop(map)).ForEach(map => map["no"] = "");
            Set(MY_LOCAL_LIST, Json.List(maps));
        });

    private static void DescribeFiles(Json map)
    {
        var file = Game.Global.LocalMapWithId(map["id"].Text);
        var unsaved = file + UnsavedWork.Ending;
        map[HAS_UNSAVED_WORK] = File.Exists(unsaved);
        // A crash may have come before the first save.
        map[SinglePlayerPage.MAP_FILE] = File.Exists(file) ? file : unsaved;
        map[HAS_FILE] = File.Exists(map[SinglePlayerPage.MAP_FILE].Text);
    }

    /// <summary>The unchanged copy of a published map, and one that could not be downloaded.</summary>
    private bool IsHiddenCopy(Json map) =>
        map["no"].Text.Length > 0
        && !map[HAS_UNSAVED_WORK].Flag
        && (!map[HAS_FILE].Flag || (map[GameSingleManager.Published].Flag && IsInWorkshop(map)));

    private bool IsInWorkshop(Json map) => _published?.Contains(map["no"].Text) ?? !IsOffline;

    private void EditLocalMap(Json map) =>
        GameRequest.SelectLocalMap(map["id"].Int, _ => Menu.JumpTo(Menu.EditorScene));

    private void EditPublishedMap(Json map) =>
        ChooseVersion(map, keepsDraft => GameRequest.CopyCustomMap(map, EditLocalMap, keepsDraft));

    /// <summary>Asks which one to keep when the workshop has a newer version than the one that was changed here.</summary>
    /// <param name="published">the map as the workshop lists it</param>
    private static void ChooseVersion(Json published, Action<bool> keepsDraft)
    {
        if (!Profile.HasOldDraftOf(published))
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

    private void PlayLocalMap(Json map)
    {
        if (!map["check"].Flag)
        {
            ConfirmDialog.Alert("提示", "体验地图提示");
            return;
        }
        GameRequest.SelectLocalMap(map["id"].Int, _ => Menu.JumpTo(Menu.BattleScene));
    }

    /// <summary>Saves the stored record and not the row, which also holds what only the screen needs.</summary>
    private void RenameLocalMap(Json row, string name, string desc) =>
        GameRequest.GetLocal(
            row["id"].Int,
            map =>
            {
                if (map.Exists)
                    GameRequest.SaveLocalMap(map.With("name", name).With("desc", desc), _ => RefreshLocalMaps());
            }
        );

    private void CopyLocalMap(Json map) =>
        GameRequest.CopyLocalMap(map["id"].Int, succeeded => ReportLocalChange(succeeded, "已复制"));

    private void DeleteLocalMap(Json map) =>
        GameRequest.DeleteLocalMap(map["id"].Int, succeeded => ReportLocalChange(succeeded, "已删除"));

    private void PublishMap(Json map)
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
        var isBattle = map["classes"].Text == "battle";
        ConfirmDialog.Ask("上传", isBattle ? "WORKSHOP_PUBLISH_BATTLE" : "WORKSHOP_PUBLISH_STAGE", () => Publish(map));
    }

    private void Publish(Json map) =>
        Lists.WhileCovered<bool>(
            answer => MapRequest.UploadMyMap(map, answer),
            succeeded =>
            {
                if (succeeded)
                {
                    Profile.AddUserCustom(ProfileCounter.MapCreate);
                    ReportPublishedChange("发布成功");
                }
            },
            "发布中"
        );

    private void AskToUpdate(Json map)
    {
        var isPublished = map["no"] is { Exists: true, Text.Length: > 0 };
        if (!CanPublish() || !isPublished || !RequireWonByAuthor(map, "更新地图提示"))
            return;
        var published = State[MY_ONLINE_LIST]
            .FirstOrDefault(known => known["map_no"].Text == map["no"].Text, Json.Missing);
        ChooseVersion(
            published,
            keepsDraft =>
            {
                if (published.Exists)
                    Profile.CopyCustomMap(published, keepsDraft);
                if (keepsDraft)
                    AskAboutRanks(map);
                else
                    RefreshLocalMaps();
            }
        );
    }

    private void AskAboutRanks(Json map)
    {
        if (map["classes"].Text == WorkshopPage.BattleTab)
        {
            UpdatePublishedMap(map, resetsRanks: false);
            return;
        }
        ConfirmDialog.Choose(
            "重置排行标题",
            "重置排行描述",
            "WORKSHOP_CLEAR_RANKS",
            "WORKSHOP_KEEP_RANKS",
            keepsRanks => UpdatePublishedMap(map, resetsRanks: !keepsRanks)
        );
    }

    private void UpdatePublishedMap(Json map, bool resetsRanks) =>
        Lists.WhileCovered<bool>(
            answer => MapRequest.UpdateMyMap(map, resetsRanks, answer),
            succeeded =>
            {
                if (succeeded)
                    ReportPublishedChange("更新成功");
                else
                    // The map may have been deleted on another device.
                    RefreshMy(force: true, type: null);
            },
            "更新中"
        );

    private void RenamePublishedMap(Json map, string name, string desc)
    {
        var no = map["map_no"].Text;
        MapRequest.SaveOnlineMap(
            no,
            name,
            desc,
            succeeded =>
            {
                if (!succeeded)
                    return;
                // A copy for the editor takes its name from the title, and an update sends that name back.
                Lists.ChangeKnownMaps(no, known => known.With("name", name).With("title", name).With("desc", desc));
                if (Profile.GetLocalMapOf(no) is { } local)
                    Profile.SaveLocalMap(local.With("name", name).With("desc", desc));
            }
        );
    }

    private void DeletePublishedMap(Json map) =>
        MapRequest.DelOnlineMap(
            map["map_no"].Text,
            succeeded =>
            {
                if (!succeeded)
                    return;
                Profile.ForgetPublished(map["map_no"].Text);
                ReportPublishedChange("已删除");
            }
        );

    private void BuyMapSlots(int count) =>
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
        ConfirmDialog.Alert("提示", hintKey);
        return false;
    }

    private void AskForName(Json map, Action<string, string> changed)
    {
        var oldName = map["name"].Text;
        var oldDesc = map["desc"].Exists ? map["desc"].Text : "";
        Common.InputNameAndDesc(
            "修改地图信息",
            oldName,
            oldDesc,
            (name, desc) =>
            {
                if (string.IsNullOrWhiteSpace(name))
                {
                    Toast.Info("WORKSHOP_NEEDS_NAME");
                }
                else if (name != oldName || desc != oldDesc)
                {
                    changed(name, desc);
                }
            }
        );
    }

    private static void AskToDelete(Json map, Action<Json> delete) =>
        ConfirmDialog.Ask("删除标题", string.Format(Texts.Translate("删除描述"), map["name"].Text), () => delete(map));

    private void ReportLocalChange(bool succeeded, string toast)
    {
        RefreshMy(force: false, type: null);
        if (succeeded)
            Toast.Info(toast);
    }

    /// <summary>Publishing takes a map off the local list, so the player is shown where it is now.</summary>
    private void ReportPublishedChange(string toast)
    {
        Lists.ForgetAll();
        RefreshMy(force: true, PublishedKind);
        Toast.Info(toast);
    }
}

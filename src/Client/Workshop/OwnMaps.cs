namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.request;

/// <summary>The player's own maps: those on this device, and those that they have published.</summary>
public sealed class OwnMaps : MenuPart
{
    [StateKey]
    public const string MY_ONLINE_LIST = "myOnlineList";

    /// <summary>The chosen list, and the maps on this device.</summary>
    [StateKey]
    private const string WORKSHOP_MY_TYPE = "workShopMyType",
        MY_LOCAL_LIST = "myLocalList";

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
        OnSavedMap(UIEvent.Upload, map => Publishing.Publish(map));
        OnSavedMap(UIEvent.Upgrade, map => Publishing.Update(map));
        Page.OnEvent(WORKSHOP_MY_HANDLE, UIEvent.Buy, () => Publishing.BuySlots());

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
    private Publishing Publishing => Menu.Get<Publishing>();
    private WorkshopLists Lists => Menu.Get<WorkshopLists>();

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
                ShowPublished(WorkshopLists.OrMissing(WorkshopMaps.WithTagNames(maps)));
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
        Lists.ShowAndStore(MY_ONLINE_LIST, WorkshopStore.PublishedList, maps);
        Publishing.CountSlots();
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
        var unsaved = file + GameSingleManager.UnsavedEnding;
        map[HAS_UNSAVED_WORK] = File.Exists(unsaved);
        // A crash may have come before the first save.
        map[MAP_FILE] = File.Exists(file) ? file : unsaved;
        map[HAS_FILE] = File.Exists(map[MAP_FILE].Text);
    }

    /// <summary>The unchanged copy of a published map, and one that could not be downloaded.</summary>
    private bool IsHiddenCopy(Json map) =>
        map["no"].Text.Length > 0
        && !map[HAS_UNSAVED_WORK].Flag
        && (!map[HAS_FILE].Flag || (map[GameSingleManager.Published].Flag && IsInWorkshop(map)));

    private bool IsInWorkshop(Json map) => _published?.Contains(map["no"].Text) ?? !IsOffline;

    private void EditLocalMap(Json map) => Open(map, Menu.EditorScene);

    private void Open(Json map, string scene)
    {
        // The profile tells the player when the file is damaged. The scene would begin with an empty map.
        if (Profile.SelectLocalMap(map["id"].Int))
            Menu.JumpTo(scene);
        else
            RefreshLocalMaps();
    }

    private void EditPublishedMap(Json map) =>
        Publishing.ChooseVersion(map, keepsDraft => GameRequest.CopyCustomMap(map, EditLocalMap, keepsDraft));

    private void PlayLocalMap(Json map)
    {
        if (!map["check"].Flag)
        {
            ConfirmDialog.Alert("提示", "体验地图提示");
            return;
        }
        Open(map, Menu.BattleScene);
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
                    Toast.Info("WORKSHOP_NEEDS_NAME");
                else if (name != oldName || desc != oldDesc)
                    changed(name, desc);
            }
        );
    }

    private static void AskToDelete(Json map, Action<Json> delete) =>
        ConfirmDialog.Ask("删除标题", Texts.Translate("删除描述", map["name"].Text), () => delete(map));

    private void ReportLocalChange(bool succeeded, string toast)
    {
        RefreshMy(force: false, type: null);
        if (succeeded)
            Toast.Info(toast);
    }

    /// <summary>Publishing takes a map off the list of drafts, so the player is shown where it is now.</summary>
    public void ReportPublishedChange(string toast)
    {
        Lists.ForgetAll();
        RefreshMy(force: true, PublishedKind);
        Toast.Info(toast);
    }
}

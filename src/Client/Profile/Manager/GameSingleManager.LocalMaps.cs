namespace Game.Managers;

using Hexmarch;
using Hexmarch.Backend;
using Kiv;

// The player's own maps and castles. An entry's id names its file, which the editor writes.
public sealed partial class GameSingleManager
{
    /// <summary>Work that was not saved lies beside the map's file, under its name with this ending.</summary>
    public const string UnsavedEnding = ".unsaved";

    /// <summary>The id of the castle that comes with the game.</summary>
    public const string GameCastle = "1782974802";

    /// <summary>
    /// A fresh copy of the list: a change to an entry lasts once it is passed to <see cref="SaveLocalMap"/>.
    /// </summary>
    public Json GetLocalMaps()
    {
        var maps = ReadEntries(StoreKey.LocalMaps);
        if (IsFirstOfDevice)
        {
            var hasOwn = maps.Count > 0;
            maps = WithMapsOfDevice(maps);
            if (hasOwn)
                SaveLocalMaps(maps);
        }
        foreach (var map in maps)
            map.ListAt("tags");
        return maps;
    }

    public Json? GetLocalMap(int id) => FindById(GetLocalMaps(), id);

    /// <summary>Where the player's changes of a castle are kept.</summary>
    public string CastleFile(string id) =>
        Global.CastleEditWithId(IsFirstOfDevice ? id : $"{id}-{KnownPlayers.Current?.Suffix}");

    public Json GetCastleMaps() => Json.List(GetLocalMaps().Where(map => map["castle"].Flag));

    public void SaveLocalMaps(Json arr)
    {
        if (!IsFirstOfDevice)
        {
            Remember(StoreKey.LocalMaps, arr);
            return;
        }
        CacheTools.SetVal(CacheKey.MAPS, arr.ToString(), player: false);
        if (ReadList(StoreKey.LocalMaps).Count > 0)
            Remember(StoreKey.LocalMaps, Json.List());
    }

    /// <summary>Replaces the entry with the same id, or appends.</summary>
    public void SaveLocalMap(Json map)
    {
        var maps = GetLocalMaps();
        var index = IndexOfId(maps, map["id"].Int);
        maps[index < 0 ? maps.Count : index] = map;
        SaveLocalMaps(maps);
    }

    /// <summary>The map's file and thumbnail stay on the disk.</summary>
    public void DelLocalMap(int id)
    {
        var maps = GetLocalMaps();
        maps.RemoveAt(IndexOfId(maps, id));
        SaveLocalMaps(maps);
    }

    public Json CreateLocalMap() => CreateLocalMap(NextLocalMapId(), TitleOfMapBy(GetUserName()));

    private Json CreateLocalMap(int id, string name)
    {
        var settings = Json.Object()
            .With("statusShow", true)
            .With("viewShow", true)
            .With("hero", true)
            .With("infinite", false);
        var map = Json.Object()
            .With("id", id)
            .With("name", name)
            .With("type", "battle")
            .With("classes", "stage")
            .With("check", false)
            .With("success", false)
            .With("data", settings);
        SaveLocalMap(map);
        return map;
    }

    private static string TitleOfMapBy(string name) => name + Texts.Translate("的地图");

    public Json CreateCastleMap() => CreateCastleMap(NextLocalMapId(), TitleOfMapBy(GetUserName()));

    /// <param name="id">names the castle's file, which may exist already</param>
    public Json CreateCastleMap(int id, string name)
    {
        using var batch = CacheTools.BatchPlayer();
        var map = CreateLocalMap(id, name).With("castle", true);
        SaveLocalMap(map);
        return map;
    }

    public void CopyLocalMap(int id, Action<string> callback)
    {
        if (GetLocalMap(id) is not { } copy)
        {
            callback(Refusal.UnknownMap);
            return;
        }
        var copyId = NextLocalMapId();
        copy["id"] = copyId;
        copy["name"] = $"{copy["name"].Text} {Texts.Translate("副本")}";
        copy["check"] = false;
        copy["success"] = false;
        copy["no"] = "";
        copy.Remove(Version);
        copy.Remove(Published);

        // A map that was never saved in the editor has no file yet.
        if (File.Exists(LocalMapFile(id)))
            Manager.Copy(LocalMapFile(id), LocalMapFile(copyId));
        SaveLocalMap(copy);
        callback(Refusal.None);
    }

    /// <summary>False when the map's file is damaged: the player is told, and the map is like one that was never saved.</summary>
    public bool SelectLocalMap(int id)
    {
        ChooseMap(MapTypes.Local, StoreKey.LocalMap, id);
        return CheckLocalMapFile(id);
    }

    public void SelectCastleMap(int id)
    {
        CheckLocalMapFile(id);
        ChooseMap(MapTypes.Castle, StoreKey.LocalMap, id);
    }

    public Json? GetSelectLocalMap() => FixLocalMap(GetLocalMap(ReadInt(StoreKey.LocalMap, 1)));

    public Json? FixLocalMap(Json? obj)
    {
        if (obj is not null && !obj["classes"].Exists)
            obj["classes"] = "stage";
        return obj;
    }

    public void SelectCustomMap(Json obj) => ChooseMap(MapTypes.Custom, StoreKey.CustomMap, obj);

    public Json GetSelectCustomMap() => ReadObject(StoreKey.CustomMap);

    /// <param name="own">those of the profile itself, from before it shared them</param>
    private static Json WithMapsOfDevice(Json own)
    {
        var text = CacheTools.GetVal(CacheKey.MAPS, "", player: false);
        if (!Json.TryParse(text, out var shared) || !shared.IsList)
        {
            if (text != "")
            {
                SetAsideValue(CacheKey.MAPS, text);
                CacheTools.SetVal(CacheKey.MAPS, "", player: false);
            }
            return own;
        }
        return Json.List(shared.Concat(own.Where(map => FindById(shared, map["id"].Int) is null)));
    }

    private static string LocalMapFile(int id) => Global.LocalMapWithId($"{id}");

    /// <summary>The time in seconds, or the next number that names neither an entry nor a file.</summary>
    private int NextLocalMapId()
    {
        var maps = GetLocalMaps();
        var id = DateTools.GetNowTime();
        while (FindById(maps, id) is not null || File.Exists(LocalMapFile(id)))
            id++;
        return id;
    }

    /// <summary>False when the file was damaged: the editor would have opened it as an empty map and saved over it.</summary>
    private bool CheckLocalMapFile(int id)
    {
        if (!SetAsideDamagedArchive(LocalMapFile(id), Refusal.DamagedMap))
            return true;
        if (GetLocalMap(id) is { } entry)
            SaveLocalMap(entry.With("check", false).With("success", false));
        return false;
    }
}

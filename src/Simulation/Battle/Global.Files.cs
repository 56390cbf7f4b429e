namespace Game;

using Hexmarch;
using Kiv;

/// <summary>
/// Where maps, records and their pictures lie. Ids come from servers and other players: none leads out of its folder.
/// </summary>
public static partial class Global
{
    public static string LocalMapThumbWithId(string id) => $"{Machine.DataFolder}/localThumbImg/${Name(id)}.png";

    public static string LocalMapWithId(string id) => $"{Machine.DataFolder}/local/${Name(id)}";

    public static string CastleMapWithId(string id) => $"{Machine.ContentFolder}/castle/{Name(id)}";

    public static string CastleEditWithId(string id) => $"{Machine.DataFolder}/castle/{Name(id)}";

    public static string CustomMapWithId(string id, DateTime date) => CustomMapWithId(id, $"{DateTools.GetTime(date)}");

    public static string CustomMapWithId(string id, string version) =>
        $"{Machine.DataFolder}/custom/${Name(id)}-${Name(version)}";

    public static string RecordWithId(int id) => $"{Machine.DataFolder}/record/{id}";

    public static string VersionDataWithId(string version) => $"{Machine.DataFolder}/versionData/{Name(version)}";

    public static string SingleMapWithId(string id) => $"{Machine.ContentFolder}/single/{Name(id)}";

    public static string MatchMapWithId(string id) => $"{Machine.ContentFolder}/match/{Name(id)}";

    public static string OfficialMapWithId(string id) => $"{Machine.ContentFolder}/official/${Name(id)}";

    public static void DelRecordFile(int id)
    {
        if (File.Exists(RecordWithId(id)))
            File.Delete(RecordWithId(id));
    }

    private static string Name(string id) =>
        id.Replace('/', '_').Replace('\\', '_').Replace(':', '_').Replace('\0', '_').Replace("..", "__");
}

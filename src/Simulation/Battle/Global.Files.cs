/*
 * Builds file paths from ids under two roots: Machine.ContentFolder for castle, single, match and
 * official maps, and Machine.DataFolder for the rest, including edited castles. The methods only
 * compose strings, except DelRecordFile, which deletes the file at the record path.
 */
namespace Game;

using Hexmarch;
using Kiv;

/// <summary>
/// The paths of maps, records and thumbnails. Ids come from servers and other players, so they are sanitised to keep
/// each path inside its folder.
/// </summary>
public static partial class Global
{
    public static string LocalMapThumbWithId(string id) => $"{Machine.DataFolder}/localThumbImg/${Sanitize(id)}.png";

    /// <summary>
    /// The dollar sign before the brace is literal text in the path: id 7 gives local/$7.
    /// </summary>
    public static string LocalMapWithId(string id) => $"{Machine.DataFolder}/local/${Sanitize(id)}";

    public static string CastleMapWithId(string id) => $"{Machine.ContentFolder}/castle/{Sanitize(id)}";

    public static string CastleEditWithId(string id) => $"{Machine.DataFolder}/castle/{Sanitize(id)}";

    public static string CustomMapWithId(string id, DateTime date) => CustomMapWithId(id, $"{DateTools.GetTime(date)}");

    public static string CustomMapWithId(string id, string version) =>
        $"{Machine.DataFolder}/custom/${Sanitize(id)}-${Sanitize(version)}";

    /// <summary>
    /// An int cannot contain separators or dots, so it needs no sanitising.
    /// </summary>
    public static string RecordWithId(int id) => $"{Machine.DataFolder}/record/{id}";

    public static string VersionDataWithId(string version) => $"{Machine.DataFolder}/versionData/{Sanitize(version)}";

    public static string SingleMapWithId(string id) => $"{Machine.ContentFolder}/single/{Sanitize(id)}";

    public static string MatchMapWithId(string id) => $"{Machine.ContentFolder}/match/{Sanitize(id)}";

    public static string OfficialMapWithId(string id) => $"{Machine.ContentFolder}/official/${Sanitize(id)}";

    public static void DelRecordFile(int id) => SafeFile.Delete(RecordWithId(id));

    /// <summary>
    /// Separators go first, then double dots: "../a" becomes ".._a" and finally "___a". Single dots
    /// survive.
    /// </summary>
    private static string Sanitize(string id) =>
        id.Replace('/', '_').Replace('\\', '_').Replace(':', '_').Replace('\0', '_').Replace("..", "__");
}

/*
 * Turns side and identity numbers into display text, and wraps the building look-ups so that a
 * miss is logged. Both GetBuild overloads fall through to LogMissingBuild, which returns null, so
 * callers must still handle a missing row.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>The display names of sides, and building look-ups that log a missing row.</summary>
public sealed partial class GameDefineModule
{
    private const int MaxLoggedRows = 10;

    public BuildDefine? GetBuild(int id) => Get<BuildDefine>(id) ?? LogMissingBuild($"id={id}", listRows: false);

    public BuildDefine? GetBuild(string key) =>
        Get<BuildDefine>(key) ?? LogMissingBuild($"key=\"{key}\"", listRows: true);

    /// <summary>
    /// A number without a named side casts without an error and reaches the last arm, whose text is
    /// not translated.
    /// </summary>
    public string GetGroupName(int group) =>
        (Group)group switch
        {
            Group.Team1 => Local("红队"),
            Group.Team2 => Local("蓝队"),
            Group.Team3 => Local("黄队"),
            Group.Team4 => Local("绿队"),
            _ => "无",
        };

    public string GetIdentityName(int identity) =>
        (Identity)identity switch
        {
            Identity.Call => Local("湮灭"),
            Identity.Rebel => Local("叛军"),
            Identity.Npc => Local("友军"),
            _ => "",
        };

    private static string Local(string name) => Texts.Translate(name);

    private BuildDefine? LogMissingBuild(string wanted, bool listRows)
    {
        var rows = GetAll<BuildDefine>();
        // A total of -1 means that no table module is attached; 0 means that it is attached but
        // holds no buildings.
        PlatformLog.Error(
            $"[GetBuild] {wanted} NOT FOUND, defineModule={_defineModule is not null}, total={(_defineModule is null ? -1 : rows.Count)}"
        );
        // With listRows false the loop ends before its first pass.
        for (var i = 0; listRows && i < Math.Min(rows.Count, MaxLoggedRows); i++)
            PlatformLog.Info($"[GetBuild] [{i}] id={rows[i].Id} key=\"{rows[i].Key}\"");
        return null;
    }
}

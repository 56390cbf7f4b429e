namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>Names of sides, and a word in the log when a building is asked for that no table has.</summary>
public sealed partial class GameDefineModule
{
    private const int RowsInTheLog = 10;

    public BuildDefine? GetBuild(int id) => Get<BuildDefine>(id) ?? ReportBuild($"id={id}", listRows: false);

    public BuildDefine? GetBuild(string key) => Get<BuildDefine>(key) ?? ReportBuild($"key=\"{key}\"", listRows: true);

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

    private BuildDefine? ReportBuild(string wanted, bool listRows)
    {
        var rows = GetAll<BuildDefine>();
        PlatformLog.Error(
            $"[GetBuild] {wanted} NOT FOUND, defineModule={_defineModule is not null}, total={(_defineModule is null ? -1 : rows.Count)}"
        );
        for (var i = 0; listRows && i < Math.Min(rows.Count, RowsInTheLog); i++)
            PlatformLog.Info($"[GetBuild] [{i}] id={rows[i].Id} key=\"{rows[i].Key}\"");
        return null;
    }
}

/*
 * Names the groups under which relation data is stored and looked up. UserExtend publishes its
 * maps under five of them, and CoreRequest.Self stores the player under INFO.
 */
namespace project.game.define;

/// <summary>The types of relation data. The fields that fill them are marked with <c>Publish</c>.</summary>
public static class RelationData
{
    /// <summary>
    /// The first six repeat the core constants, so that both namespaces address the same data.
    /// </summary>
    public const string INFO = core.define.RelationData.INFO;
    public const string PROP = core.define.RelationData.PROP;
    public const string USER = core.define.RelationData.USER;
    public const string SCIENCES = core.define.RelationData.SCIENCES;
    public const string TOTAL = core.define.RelationData.TOTAL;
    public const string CUSTOM = core.define.RelationData.CUSTOM;
    public const string POWER = "power";
    public const string UNIT = "unit";
    public const string LEGION_INFO = "legion_info";
    /// <summary>
    /// The value is "legion", the same text that ShowDataInfo tests for as a type.
    /// </summary>
    public const string LEGION_DATA = "legion";
    public const string LEGION_SCIENCES = "legion_science";
    public const string LEGION_MANAGER = "legion_manager";
    public const string LEGION_TOTAL = "legion_total";
    public const string GROUP = "group";
}

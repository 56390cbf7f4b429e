/*
 * Describes the command table and the operations that issue commands. An OperationInfo row names
 * its command in DirectId and gets that row through DirectInfo, so icon, name, conditions and cost
 * can differ between operations that share a command. Both tables contain Timestamp fields, which
 * depend on the server's clock, and so both are bound to the same loading order. Satisfy sums up
 * an operation's conditions in one value.
 */
namespace project.game.define;

using Kiv;
using project.core.define;

/// <summary>
/// A row of the command table: a skill or the use of an item. Its durations are read as points in time and shifted
/// by the server's clock, so the table must be loaded before a connection is made.
/// </summary>
public static class DirectInfo
{
    public const string UI_KEY = "DirectInfo";
    public const string UI_LABEL = "指令结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field IconType = fields.String("iconType", "图标类型");
    public static readonly Field Range = fields.Int("range", "范围");
    public static readonly Field MaxDistance = fields.Byte("maxDistance", "最大释放距离");
    public static readonly Field AutoMove = fields.Boolean("autoMove", "自动移动");
    /// <summary>
    /// This and the next four are Timestamp fields. Declaring one of them as Int would leave out
    /// the shift by the clock, and it could no longer be compared with the others on equal terms.
    /// </summary>
    public static readonly Field CoolTime = fields.Timestamp("coolTime", "冷却时长");
    public static readonly Field ReadyTime = fields.Timestamp("readyTime", "准备时长");
    public static readonly Field CastTime = fields.Timestamp("castTime", "施法时长");
    public static readonly Field SustainedTime = fields.Timestamp("sustainedTime", "持续时长");
    public static readonly Field IntervalTime = fields.Timestamp("intervalTime", "间隔时长");
    public static readonly Field Multi = fields.Byte("multi", "目标数");
    /// <summary>
    /// Stored under the key "identity", unlike the field's name; a search of the data has to use
    /// the key.
    /// </summary>
    public static readonly Field TargetIdentity = fields.Int("identity", "目标身份");
    public static readonly Field Mode = fields.Byte("mode", "指令模式");
    public static readonly Field AutoMode = fields.Byte("autoMode", "自动模式");
    public static readonly Field AutoType = fields.Int("autoType", "自动类型");
    public static readonly Field TargetMode = fields.Byte("targetMode", "目标模式");
    public static readonly Field OperationId = fields.Int("operationId", "指令关联操作");
    public static readonly Field ReleaseType = fields.Byte("releaseType", "计划接口");
    /// <summary>
    /// Entries are declared as plain objects, while those of Params in OperationInfo are strings,
    /// so the two lists cannot be exchanged without conversion.
    /// </summary>
    public static readonly Field Params = fields.List("params", "参数列表", Field.Object);
    public static readonly Field Default = fields.List("default", "指令关联操作", Field.Object);
    public static readonly Field TriggerEvent = fields.Int("triggerEvent", "触发事件");
    public static readonly Field Effect = fields.List("effect", "指令效果", ShowTextInfo.fields);
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field TargetSelect = fields.String("targetSelect", "TargetSelect").Ignore();
    /// <summary>
    /// Within this class the name Define means this field, so a call such as Define.GetRefererData
    /// would not compile here without a qualified name.
    /// </summary>
    public static readonly Field Define = fields.Int("define", "Define");
    public static readonly Field DefineLevel = fields.Int("defineLevel", "DefineLevel");
    public static readonly Field TransmitSetting = fields.String("transmitSetting", "TransmitSetting").Ignore();
    public static readonly Field TransmitEffect = fields.String("transmitEffect", "TransmitEffect").Ignore();
    public static readonly Field Key = fields.String("key", "Key");
    /// <summary>
    /// This and CoolTimeEnd are Int fields, unlike CoolTime, so they are not shifted by the clock
    /// when read: whoever writes them must use the same time base for both.
    /// </summary>
    public static readonly Field CoolTimeStart = fields.Int("coolTimeStart", "冷却开始时间").Ignore();
    public static readonly Field CoolTimeEnd = fields.Int("coolTimeEnd", "冷却结束时间").Ignore();
    public static readonly Field Disabled = fields.Boolean("disabled", "禁用").Ignore();
    public static readonly Field Value = fields.Int("value", "值").Ignore();
}

/// <summary>An operation that issues a command, with its conditions and cost.</summary>
public static class OperationInfo
{
    public const string UI_KEY = "OperationInfo";
    public const string UI_LABEL = "操作结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field IconType = fields.String("iconType", "图标类型");
    public static readonly Field DirectId = fields.Int("directId", "指令id");
    public static readonly Field Key = fields.String("key", "客户端key");
    public static readonly Field Require = fields.List("require", "使用条件", CompareDataRelationTextInfo.fields);
    public static readonly Field Consume = fields.List("consume", "使用消耗", DataRelationReachInfo.fields);
    /// <summary>
    /// A Timestamp like the times in DirectInfo, so this table too must be loaded before a
    /// connection is made.
    /// </summary>
    public static readonly Field CoolTime = fields.Timestamp("coolTime", "冷却时间");
    public static readonly Field Params = fields.List("params", "参数列表", Field.String);
    public static readonly Field Name = fields.String("name", "名称key");
    public static readonly Field Desc = fields.String("desc", "描述key");
    public static readonly Field Show = fields.List("show", "显示对象", Field.Int);
    public static readonly Field Targets = fields.List("targets", "目标类型", Field.Byte);
    /// <summary>
    /// Covers Require alone. A true value says nothing about whether Consume can be paid, which
    /// needs its own test.
    /// </summary>
    public static readonly Field Satisfy = fields
        .Boolean("satisfy", "满足条件")
        .Computed(record => DataRelationInfo.AllMet(record[Require]));
    /// <summary>
    /// Follows DirectId, so a changed id leads to another command's row. Within this class the name
    /// means this field and hides the class DirectInfo.
    /// </summary>
    public static readonly Field DirectInfo = fields
        .Struct("directInfo", "信息", DirectData.fields)
        .Row(DirectData.type, DirectId);
}

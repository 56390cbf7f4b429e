/*
 * Declares the positional schemas that turn equipment data into records: table rows, levels, feats
 * and the pieces that a unit wears. A worn piece names its feats and its equipment by id, and
 * parsing replaces or completes those ids with rows from the reference data, so these tables have
 * to be loaded before such a piece is parsed. In each class `fields` must stay above the Field
 * members, because they append to it while they are initialised.
 */
namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A row of the equipment table.</summary>
public static class EquipInfo
{
    public const string UI_KEY = "EquipInfo";
    public const string UI_LABEL = "装备信息";
    /// <summary>
    /// No field below has this key or the next one, so parsing a row does not fill either entry.
    /// </summary>
    public const string Require = "require";
    public const string Effect = "effect";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Name = fields.String("name", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Icon = fields.String("icon", "图标");
    public static readonly Field Quality = fields.Int("quality", "品级");
    public static readonly Field Location = fields.String("location", "位置");
    public static readonly Field SellReceive = fields.List("sell_receive", "出售得到", RelationTextInfo.fields);
    public static readonly Field Show = fields.Boolean("show", "显示");
    /// <summary>
    /// Takes place 8 but reads no element: each parsed row gets true. A new column 8 must be
    /// declared above this line, or below it with At(8); otherwise it would read element 9.
    /// </summary>
    public static readonly Field IsSell = fields.Boolean("isSell", "出售").Default(true);
}

/// <summary>One level of a piece of equipment.</summary>
public static class EquipLevelInfo
{
    public const string UI_KEY = "EquipLevelInfo";
    public const string UI_LABEL = "装备等级信息";

    public static readonly FieldList fields = new();
    public static readonly Field Level = fields.Int("level", "等级");
    public static readonly Field Name = fields.String("name", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Require = fields.List("require", "升级条件", CompareDataRelationReachInfo.fields);
    public static readonly Field Effect = fields.List("effect", "佩戴效果", ShowTextInfo.fields);
    public static readonly Field Decompose = fields.List("decompose", "分解所得", RelationTextInfo.fields);
    public static readonly Field Intensify = fields.List("intensify", "强化所需", DataRelationReachInfo.fields);
}

/// <summary>A special feat of equipment.</summary>
public static class EquipFeatInfo
{
    public const string UI_KEY = "EquipFeatInfo";
    public const string UI_LABEL = "装备特技信息";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Name = fields.String("name", "标题");
    public static readonly Field Desc = fields.String("desc", "描述");
    public static readonly Field Quality = fields.Int("quality", "品级");
    public static readonly Field Require = fields.List("require", "装载条件", CompareDataRelationReachInfo.fields);
    public static readonly Field Effect = fields.List("effect", "效果", ShowAttrTextInfo.fields);

    /// <summary>
    /// Turns a raw feat id into its shared reference row, so a change to the result shows wherever
    /// that feat is used. The id must convert to an int, or Field.Int throws a ConversionException;
    /// 7 is looked up under the text "7", and null converts to 0 and is looked up under "0". An id
    /// without a row does not throw.
    /// </summary>
    internal static Json Find(object? id) => Define.GetRefererData(EquipFeatData.type, Field.Int(id).Text);
}

/// <summary>A piece of equipment that a unit wears.</summary>
public static class EquipInUserInfo
{
    public const string UI_KEY = "EquipInUserInfo";
    public const string UI_LABEL = "使用中装备信息";
    /// <summary>
    /// The schema below has no fields for these three keys, so parsing leaves them out of the
    /// record.
    /// </summary>
    public const string LevelInfo = "levelInfo";
    public const string Max = "max";
    public const string IsMax = "isMax";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "Id");
    public static readonly Field EquipId = fields.Int("equipId", "装备id");
    /// <summary>
    /// The raw list holds feat ids, not records. Find is run on each of them, so the entry ends up
    /// with whole feat rows and the bare ids are not kept.
    /// </summary>
    public static readonly Field Feats = fields.List("feats", "特技列表", EquipFeatInfo.Find);
    public static readonly Field Effect = fields.List("effect", "效果", ShowAttrCompareTextInfo.fields);
    /// <summary>
    /// Looked up by the equipId already stored in the record, so it must stay below EquipId. The
    /// element at place 4 is not read, and the nested schema does not parse the row, which was
    /// parsed when its table was loaded.
    /// </summary>
    public static readonly Field Info = fields.Struct("info", "信息", EquipData.fields).Row(EquipData.type, EquipId);
}

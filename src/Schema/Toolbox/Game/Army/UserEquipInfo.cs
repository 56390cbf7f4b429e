namespace project.game.define;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A piece of equipment that the player owns.</summary>
public static class UserEquipInfo
{
    public const string UI_KEY = "UserEquipInfo";
    public const string UI_LABEL = "用户装备信息";
    public const string LevelInfo = "levelInfo";
    public const string Max = "max";
    public const string IsMax = "isMax";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "Id");
    public static readonly Field EquipId = fields.Int("equipId", "装备id");
    public static readonly Field Feats = fields.List("feats", "特技列表", EquipFeatInfo.Find);
    public static readonly Field Effect = fields.List("effect", "效果", ShowAttrCompareTextInfo.fields);
    public static readonly Field UnitId = fields.String("unitId", "部队");
    public static readonly Field Show = fields.Boolean("show", "显示");
    public static readonly Field Info = fields.Struct("info", "信息", EquipData.fields).Row(EquipData.type, EquipId);

    /// <summary>Compares the two pieces of a <see cref="CompareInfo"/>.</summary>
    public static void CompareEffect(Json obj) => CompareEffect(obj[CompareInfo.Old], obj[CompareInfo.New]);

    /// <summary>Marks each effect of both pieces with its difference to the other piece.</summary>
    public static void CompareEffect(Json a, Json b)
    {
        var first = GetAttr(a[Effect]);
        var second = GetAttr(b[Effect]);
        SaveCompare(a[Effect], Compare(first, second));
        SaveCompare(b[Effect], Compare(second, first));
    }

    /// <summary>The amounts of a list of effects, by attribute.</summary>
    public static Json GetAttr(Json arr)
    {
        var amounts = Json.Object();
        foreach (var effect in arr)
            amounts[effect[ShowAttrCompareTextInfo.Attr].Text] = effect[ShowAttrCompareTextInfo.Content];

        return amounts;
    }

    /// <summary>For each attribute of the first, how much more it has than the second.</summary>
    public static Json Compare(Json a, Json b)
    {
        var differences = Json.Object();
        foreach (var (attribute, amount) in a.Members)
            differences[attribute] = amount.Int - b[attribute].Int;

        return differences;
    }

    public static void SaveCompare(Json arr, Json diff)
    {
        foreach (var effect in arr)
        {
            var difference = diff[effect[ShowAttrCompareTextInfo.Attr].Text];
            effect[ShowAttrCompareTextInfo.Compare] = difference;
            effect[ShowAttrCompareTextInfo.CompareAbs] = Math.Abs(difference.Int);
        }
    }
}

/*
 * Holds the table rows for map nodes, areas and map items, plus the plain settings of a created
 * area. In the three row classes column 1 is the key and each property states its column by
 * number, so the numbers must follow the table's layout. The layouts differ: Show is column 4 for
 * a node and 6 for an item, and an area has none. AreaSetting carries no column numbers; its
 * fields are set directly.
 */
namespace Core.Defines;

/// <summary>A kind of map node.</summary>
[KeyColumn(1)]
public sealed class NodeDefine : DefineBase
{
    [Column(2)]
    public byte Type { get; set; }

    [Column(3)]
    public ushort Range { get; set; }

    /// <summary>
    /// May be null, while the array properties below start empty and can be looped over before a
    /// row is read.
    /// </summary>
    [Column(4)]
    public object?[]? Show { get; set; }

    [Column(5)]
    public int LogicRange { get; set; }

    [Column(6)]
    public string[] DefineKeys { get; set; } = [];

    [Column(7)]
    public int[] DefineDefault { get; set; } = [];

    [Column(8)]
    public string[] NoticeKeys { get; set; } = [];

    [Column(9)]
    public int[] NoticeDefault { get; set; } = [];
}

/// <summary>A kind of area, such as a burning field.</summary>
[KeyColumn(1)]
public sealed class AreaDefine : DefineBase
{
    [Column(2)]
    public byte Type { get; set; }

    [Column(3)]
    public ushort Range { get; set; }

    [Column(4)]
    public int LogicRange { get; set; }

    [Column(5)]
    public bool NeedManager { get; set; }

    [Column(6)]
    public string[] DefineKeys { get; set; } = [];

    [Column(7)]
    public int[] DefineDefault { get; set; } = [];

    [Column(8)]
    public string[] NoticeKeys { get; set; } = [];

    [Column(9)]
    public int[] NoticeDefault { get; set; } = [];
}

/// <summary>A kind of map item.</summary>
[KeyColumn(1)]
public sealed class ItemDefine : DefineBase
{
    [Column(2)]
    public byte Type { get; set; }

    [Column(3)]
    public ushort Range { get; set; }

    [Column(4)]
    public bool CanDefense { get; set; }

    /// <summary>
    /// A byte, so it ends at 255, while Range reaches 65535.
    /// </summary>
    [Column(5)]
    public byte DefendRange { get; set; }

    [Column(6)]
    public object?[]? Show { get; set; }

    [Column(7)]
    public bool SelfDestroy { get; set; }

    /// <summary>The raw column, which its users interpret.</summary>
    [Column(8)]
    public object? Effect { get; set; }

    [Column(9)]
    public string Name { get; set; } = "";

    [Column(10)]
    public string Desc { get; set; } = "";

    [Column(11)]
    public string[] DefineKeys { get; set; } = [];

    [Column(12)]
    public int[] DefineDefault { get; set; } = [];

    [Column(13)]
    public string[] NoticeKeys { get; set; } = [];

    [Column(14)]
    public int[] NoticeDefault { get; set; } = [];
}

/// <summary>How an area behaves that a direct or a template creates.</summary>
public sealed class AreaSetting
{
    /// <summary>
    /// Fields that nobody sets stay 0.
    /// </summary>
    public int AreaId;
    public int LogicMode;
    public int DirectId;
    public int SkillId;
    public int BuffId;
    public int CallMode;
    public int UnitTemplateId;
}

namespace Core.Defines;

using Hexmarch;

// What else may lie on a map beside buildings and troops.

/// <summary>A kind of map node.</summary>
public sealed class NodeDefine : DefineBase
{
    public byte Type { get; set; }
    public ushort Range { get; set; }
    public object?[]? Show { get; set; }
    public int LogicRange { get; set; }
    public string[] DefineKeys { get; set; } = [];
    public int[] DefineDefault { get; set; } = [];
    public string[] NoticeKeys { get; set; } = [];
    public int[] NoticeDefault { get; set; } = [];

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Type = row.Byte(2);
        Range = row.UShort(3);
        Show = row.List(4);
        LogicRange = row.Int(5);
        DefineKeys = row.TextList(6);
        DefineDefault = row.IntList(7);
        NoticeKeys = row.TextList(8);
        NoticeDefault = row.IntList(9);
    }
}

/// <summary>A kind of area, such as a burning field.</summary>
public sealed class AreaDefine : DefineBase
{
    public int Type { get; set; }
    public int Range { get; set; }
    public int LogicRange { get; set; }
    public bool NeedManager { get; set; }
    public string[] DefineKeys { get; set; } = [];
    public int[] DefineDefault { get; set; } = [];
    public string[] NoticeKeys { get; set; } = [];
    public int[] NoticeDefault { get; set; } = [];

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Type = row.Byte(2);
        Range = row.UShort(3);
        LogicRange = row.Int(4);
        NeedManager = row.Bool(5);
        DefineKeys = row.TextList(6);
        DefineDefault = row.IntList(7);
        NoticeKeys = row.TextList(8);
        NoticeDefault = row.IntList(9);
    }
}

/// <summary>A kind of thing that lies on the map.</summary>
public sealed class ItemDefine : DefineBase
{
    public byte Type { get; set; }
    public ushort Range { get; set; }
    public bool CanDefense { get; set; }
    public byte DefendRange { get; set; }
    public object?[]? Show { get; set; }
    public bool SelfDestroy { get; set; }

    /// <summary>As the table states it: its users read it.</summary>
    public object? Effect { get; set; }
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string[] DefineKeys { get; set; } = [];
    public int[] DefineDefault { get; set; } = [];
    public string[] NoticeKeys { get; set; } = [];
    public int[] NoticeDefault { get; set; } = [];

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Type = row.Byte(2);
        Range = row.UShort(3);
        CanDefense = row.Bool(4);
        DefendRange = row.Byte(5);
        Show = row.List(6);
        SelfDestroy = row.Bool(7);
        Effect = row[8];
        Name = row.Text(9);
        Desc = row.Text(10);
        DefineKeys = row.TextList(11);
        DefineDefault = row.IntList(12);
        NoticeKeys = row.TextList(13);
        NoticeDefault = row.IntList(14);
    }
}

/// <summary>From what the match makes an area.</summary>
public sealed class AreaSetting
{
    public int AreaId, LogicMode, DirectId, SkillId, BuffId, CallMode;
}

namespace Core.Defines;

using Hexmarch;

public enum DirectMode : byte
{
    Main,
    Release,
    Transmit,
    Custom,
    Create,
}

public enum ReleaseType : byte
{
    _,
    Release,
    MapArea,
    Anti,
    SpeedTeleport,
}

/// <summary>The sides that a direct may target. 0 means no restriction.</summary>
[Flags]
public enum TargetIdentityDefine
{
    None = 0,
    Neutral = 1,
    Self = 2,
    Partner = 4,
    Enemy = 8,
}

/// <summary>
/// A command or ability of a building, troop, area or hero: its timing, its targets and its effect. Times are in
/// milliseconds.
/// </summary>
public sealed partial class DirectDefine : DefineBase
{
    [Column(1)]
    public string Icon { get; set; } = "";

    [Column(2)]
    public string IconType { get; set; } = "";

    [Column(3)]
    public int Range { get; set; }

    [Column(4)]
    public byte MaxDistance { get; set; }

    [Column(5)]
    public bool AutoMove { get; set; }

    [Column(6)]
    public int CoolTime { get; set; }

    [Column(7)]
    public int ReadyTime { get; set; }

    [Column(8)]
    public int CastTime { get; set; }

    [Column(9)]
    public int SustainedTime { get; set; }

    [Column(10)]
    public int IntervalTime { get; set; }

    /// <summary>The number of targets.</summary>
    [Column(11)]
    public byte Multi { get; set; }

    [Column(12)]
    public TargetIdentityDefine TargetIdentity { get; set; }

    [Column(13)]
    public DirectMode Mode { get; set; }

    [Column(14)]
    public byte AutoMode { get; set; }

    [Column(15)]
    public byte AutoType { get; set; }

    [Column(16)]
    public TargetModeDefine TargetMode { get; set; }

    [Column(17)]
    public int OperationId { get; set; }

    [Column(18)]
    public ReleaseType ReleaseType { get; set; }

    [Column(19)]
    public string[] Params { get; set; } = [];
    public object?[] Default { get; set; } = [];

    [Column(21)]
    public int TriggerEvent { get; set; }

    /// <summary>The raw column, which the rule engine interprets.</summary>
    [Column(22)]
    public object? Effect { get; set; }

    [Column(23)]
    public string Name { get; set; } = "";

    [Column(24)]
    public string Desc { get; set; } = "";

    /// <summary>The targetable row ids by data type. An empty list means every row of that type.</summary>
    public OrderedDictionary<int, List<int>> TargetSelect { get; set; } = [];

    /// <summary>The family: of directs with the same define, only the highest level is used.</summary>
    public int Define { get; set; }
    public int DefineLevel { get; set; }
    public TransmitSetting? TransmitSetting { get; set; }
    public StrategyEffect? TransmitEffect { get; set; }
    public StrategyRequire? Require { get; set; }

    /// <summary>The skill that the direct casts; 0 for modes that cast none.</summary>
    public int SkillId { get; set; }

    public override void FromData(object?[] data)
    {
        base.FromData(data);
        var row = new TableRow(data);
        Default = row.List(20) ?? [];
        if (row.Has(20) && CastsSkill)
            SkillId = new TableRow(Default).Int(0);
        if (row.Has(25))
            ReadTargets(row.RequiredList(25, TableRow.From));
        // Define is read only if the row also has its level.
        if (row.Length > 27 && row.Has(26))
        {
            Define = row.Int(26);
            DefineLevel = row.Int(27);
        }
        if (row.Has(28))
            TransmitSetting = row.Read(28, value => new TransmitSetting(value));
        if (row.Has(29))
            TransmitEffect = row.Read(29, value => new StrategyEffect(value, AttrProvider));
        if (row.Has(30))
            Key = row.Text(30);
        if (row.Has(31))
            Require = row.Read(31, value => new StrategyRequire(value));
    }

    private bool CastsSkill =>
        Mode is DirectMode.Main or DirectMode.Custom
        || (
            Mode == DirectMode.Release && ReleaseType is ReleaseType.Release or ReleaseType.MapArea or ReleaseType.Anti
        );

    private void ReadTargets(TableRow[] pairs)
    {
        foreach (var pair in pairs)
        {
            var type = pair.Int(0);
            if (!TargetSelect.TryGetValue(type, out var ids))
                TargetSelect.Add(type, ids = []);
            ids.AddRange(pair.IntList(1));
        }
    }
}

/// <summary>The settings of a direct of mode <see cref="DirectMode.Transmit"/>.</summary>
public sealed class TransmitSetting
{
    public TransmitSetting(object? data)
    {
        var row = new TableRow(TableValue.List(data) ?? []);
        Type = row.Optional(0, TableValue.Int);
        foreach (var action in row.Optional(1, TableValue.IntList))
            TriggerAction |= 1 << (action - 1);
        CanCover = row.Optional(2, TableValue.Bool);
        DirectId = row.Optional(3, TableValue.Int);
    }

    public int Type { get; }

    /// <summary>Bit n - 1 stands for action n.</summary>
    public int TriggerAction { get; }
    public bool CanCover { get; }
    public int DirectId { get; }
}

/// <summary>An automatic behaviour of an object.</summary>
public readonly record struct Behavior(int Id, bool NeedCool)
{
    public object?[] ToObject() => [Id, NeedCool];

    public static object?[] ToObject(IEnumerable<Behavior> behaviors) =>
        [.. behaviors.Select(behavior => behavior.ToObject())];
}

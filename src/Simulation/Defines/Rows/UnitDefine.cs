/*
 * Describes a kind of troops and its levels, both filled from table rows by column position.
 * FromData has Columns.Fill read the marked columns; the reader for Levels builds a UnitLevel from
 * each nested row, which in turn calls Columns.Fill on itself. AttrProvider has to be set before
 * FromData, because it is passed down to the StrategyEffect of each level.
 */
namespace Core.Defines;

using Hexmarch;

/// <summary>A kind of troops.</summary>
[KeyColumn(1)]
public sealed class UnitDefine : DefineBase
{
    [Column(2)]
    public int Category { get; set; }

    [Column(3)]
    public byte Type { get; set; }

    [Column(4)]
    public ushort Range { get; set; }

    [Column(5)]
    public TargetModeDefine TargetMode { get; set; }

    [Column(6)]
    public bool CanDestroy { get; set; }

    [Column(7)]
    public bool CanAi { get; set; }

    [Column(8)]
    public UnitLevel[] Levels { get; set; } = [];

    [Column(9)]
    public string Name { get; set; } = "";

    [Column(10)]
    public string Desc { get; set; } = "";

    /// <summary>Names of the values that <see cref="UnitLevel.DefineDefault"/> holds.</summary>
    [Column(11)]
    public string[] DefineKeys { get; set; } = [];

    [Column(12)]
    public int[] Healths { get; set; } = [];

    [Column(13)]
    public string DimensionScore { get; set; } = "";

    [Column(14)]
    public string[] NoticeKeys { get; set; } = [];

    public override void FromData(object?[] data)
    {
        // Runs first because it assigns Levels; a default level added earlier would be
        // overwritten. A nil level list throws here, so only an empty list leads to the default
        // level.
        base.FromData(data);
        if (Levels.Length == 0)
            Levels = [new(AttrProvider)];
    }
}

public sealed class UnitLevel
{
    private const int EffectColumn = 13;

    /// <summary>The default level of a troop whose row lists none.</summary>
    public UnitLevel(IAttrProvider? provider) => Effect = new(provider);

    public UnitLevel(object? data, IAttrProvider? provider)
    {
        var row = TableRow.From(data);
        Columns.Fill(this, row, provider);
        // A row that ends before column 13 and a nil in that column both count as no effect:
        // Effect stays null and Attr gets no update.
        if (!row.Has(EffectColumn))
            return;
        Effect = row.Read(EffectColumn, effect => new StrategyEffect(effect, provider));
        Attr.Update(Effect.Attrs);
    }

    /// <summary>Initial display data for the view.</summary>
    [Column(0)]
    public object?[]? Show { get; private set; }

    [Column(1)]
    public int ReviveTime { get; private set; }

    [Column(2)]
    public int PowerPoint { get; private set; }

    [Column(3)]
    public int Level { get; private set; }

    /// <summary>
    /// Needs a row of at least 10 entries; with 9, Columns.Fill skips it and the empty array stays.
    /// </summary>
    [Column(9, Optional = true)]
    public int[] DefineDefault { get; private set; } = [];

    [Column(10, Optional = true)]
    public int[] NoticeDefault { get; private set; } = [];

    [Column(11, Optional = true)]
    public int[] Healths { get; private set; } = [];

    [Column(12, Optional = true)]
    public bool CanDefense { get; private set; }

    /// <summary>Null if the table gives none. A building's level always has one.</summary>
    public StrategyEffect? Effect { get; }
    public ShowAttr Attr { get; } = new();
}

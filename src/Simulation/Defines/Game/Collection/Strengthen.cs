namespace Game.Defines;

using global::Core.Defines;

/// <summary>A permanent upgrade of one kind of building.</summary>
[KeyColumn(3)]
public sealed class Strengthen : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(4)]
    public string Icon { get; set; } = "";

    [Column(5)]
    public string Type { get; set; } = "";

    [Column(6)]
    public string Category { get; set; } = "";

    [Column(7)]
    public int Level { get; set; }

    [Column(8)]
    public StrategyEffect Effect { get; set; } = new(null);

    /// <summary>The conditions that the building must meet for the effect to apply.</summary>
    [Column(9)]
    public StrategyRequire Require { get; set; } = new();

    [Column(10)]
    public StrategyConsume Consume { get; set; } = new(null);

    [Column(11)]
    public object?[]? Buy { get; set; }

    [Column(12, Optional = true)]
    public bool Show { get; set; }
}

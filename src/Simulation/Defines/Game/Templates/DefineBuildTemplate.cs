namespace Game.Defines;

using global::Core.Defines;

// A building as a map places it: its row, level, troops and extra effect.

[KeyColumn(1)]
public sealed class DefineBuildTemplate : DefineBase
{
    [Column(2)]
    public string Name { get; set; } = "";

    [Column(3)]
    public int Level { get; set; }

    [Column(4)]
    public int BuildId { get; set; }

    [Column(5)]
    public StrategyEffect Effect { get; set; } = new(null);

    [Column(6)]
    public int Health { get; set; }

    [Column(7)]
    public int CharacterId { get; set; }

    [Column(8)]
    public int CharacterLevel { get; set; }

    [Column(9)]
    public StrategyCustom Data { get; set; } = new();
}

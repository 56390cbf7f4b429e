namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

// What a player collects outside the match and brings into it. Columns that only the menus read stay as the table states them.

/// <summary>An upgrade that is bought during the match; each level has an effect of its own.</summary>
public sealed class Card : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(3)]
    public string Icon { get; set; } = "";

    [Column(4)]
    public int Quality { get; set; }

    [Column(5)]
    public string Type { get; set; } = "";

    [Column(6)]
    public object? Require { get; set; }

    [Column(7)]
    public object? EffectText { get; set; }

    [Column(8)]
    public TargetEffects<int> TargetEffect { get; set; } = [];

    [Column(9)]
    public CardLevel[] Levels { get; set; } = [];

    [Column(10)]
    public bool Show { get; set; }
}

public sealed class CardLevel
{
    public CardLevel(object? data, IAttrProvider? provider) => Columns.Fill(this, TableRow.From(data), provider);

    [Column(0)]
    public int Id { get; private set; }

    [Column(1)]
    public int Level { get; private set; }

    [Column(2)]
    public string Name { get; private set; } = "";

    [Column(3)]
    public string Desc { get; private set; } = "";

    [Column(4)]
    public object? EffectText { get; private set; }

    [Column(5)]
    public TargetEffects<int> TargetEffect { get; private set; } = [];
}

/// <summary>A trick that a character has mastered from this level on.</summary>
public readonly record struct CharacterTrick(int Id, int Level)
{
    public static CharacterTrick Read(object? data)
    {
        var row = TableRow.From(data);
        return new(row.Int(0), row.Int(1));
    }
}

/// <summary>Who leads a side: one skill of its own, tricks, and effects that grow with the base.</summary>
[KeyColumn(3)]
public sealed class Character : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(4)]
    public string Icon { get; set; } = "";

    [Column(5)]
    public int Level { get; set; }

    [Column(6)]
    public int DirectId { get; set; }

    [Column(7)]
    public StrategyEffect Effect { get; set; } = new(null);

    [Column(8)]
    public CharacterTrick[] Tricks { get; set; } = [];

    [Column(9)]
    public int UnitId { get; set; }

    [Column(10)]
    public object?[]? Consume { get; set; }

    [Column(11)]
    public string DirectDesc { get; set; } = "";

    [Column(12)]
    public TargetEffects<int> SmallEffect { get; set; } = [];

    [Column(13)]
    public TargetEffects<int> MiddleEffect { get; set; } = [];

    [Column(14)]
    public TargetEffects<int> BigEffect { get; set; } = [];

    [Column(15, Optional = true)]
    public bool Show { get; set; }
}

/// <summary>A single strong fighter that marches on his own.</summary>
[KeyColumn(3)]
public sealed class Hero : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(4)]
    public string Icon { get; set; } = "";

    [Column(5)]
    public int Level { get; set; }

    [Column(6)]
    public int UnitId { get; set; }

    [Column(7)]
    public object?[]? Consume { get; set; }
}

/// <summary>A lasting improvement of one kind of building.</summary>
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

    /// <summary>What the building must be like for the effect to apply.</summary>
    [Column(9)]
    public StrategyRequire Require { get; set; } = new();

    [Column(10)]
    public StrategyConsume Consume { get; set; } = new(null);

    [Column(11)]
    public object?[]? Buy { get; set; }

    [Column(12, Optional = true)]
    public bool Show { get; set; }
}

/// <summary>An item of the match: used once ("use") or built into a building ("install").</summary>
public sealed class Tool : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(3)]
    public string Icon { get; set; } = "";

    [Column(4)]
    public string Category { get; set; } = "";

    [Column(5)]
    public string Type { get; set; } = "";

    [Column(6)]
    public int Level { get; set; }

    [Column(7)]
    public int Buy { get; set; }

    [Column(8)]
    public int Sell { get; set; }

    [Column(9)]
    public int DirectId { get; set; }

    /// <summary>What the building must be like for the tool to apply.</summary>
    [Column(10)]
    public StrategyRequire Require { get; set; } = new();

    [Column(11)]
    public object? EffectText { get; set; }

    [Column(12)]
    public TargetEffects<int> TargetEffect { get; set; } = [];

    [Column(13)]
    public int LevelUp { get; set; }

    [Column(14)]
    public bool Show { get; set; }
}

/// <summary>A standing advantage that a character brings.</summary>
[KeyColumn(3)]
public sealed class Trick : DefineBase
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
    public int Quality { get; set; }

    [Column(8)]
    public TargetEffects<int> TargetEffect { get; set; } = [];

    [Column(9)]
    public object?[]? Buy { get; set; }
}

/// <summary>Something that only the menus know.</summary>
public sealed class Prop : DefineBase
{
    [Column(1)]
    public string Name { get; set; } = "";

    [Column(2)]
    public string Desc { get; set; } = "";

    [Column(3)]
    public string Icon { get; set; } = "";

    [Column(4)]
    public int Quality { get; set; }

    /// <summary>Sold for what it cost.</summary>
    [Column(12)]
    public int Buy { get; set; }
    public int Sell => Buy;

    [Column(13)]
    public string Type { get; set; } = "";

    [Column(14, Optional = true)]
    public bool Show { get; set; }
}

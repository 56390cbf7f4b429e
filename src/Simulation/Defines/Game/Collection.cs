namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

// What a player collects outside the match and brings into it. Columns that only the menus read stay as the table states them.

/// <summary>An upgrade that is bought during the match; each level has an effect of its own.</summary>
public sealed class Card : DefineBase
{
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string Icon { get; set; } = "";
    public int Quality { get; set; }
    public string Type { get; set; } = "";
    public object? Require { get; set; }
    public object? EffectText { get; set; }
    public TargetEffects<int> TargetEffect { get; set; } = [];
    public CardLevel[] Levels { get; set; } = [];
    public bool Show { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(1);
        Desc = row.Text(2);
        Icon = row.Text(3);
        Quality = row.Int(4);
        Type = row.Text(5);
        Require = row[6];
        EffectText = row[7];
        TargetEffect = row.Read(8, value => StrategyEffect.TargetEffect(value, AttrProvider));
        Levels = row.RequiredList(9, level => new CardLevel(level, AttrProvider));
        Show = row.Bool(10);
    }
}

public sealed class CardLevel
{
    public CardLevel(object? data, IAttrProvider? provider)
    {
        var row = TableRow.From(data);
        Id = row.Int(0);
        Level = row.Int(1);
        Name = row.Text(2);
        Desc = row.Text(3);
        EffectText = row[4];
        TargetEffect = row.Read(5, value => StrategyEffect.TargetEffect(value, provider));
    }

    public int Id { get; }
    public int Level { get; }
    public string Name { get; }
    public string Desc { get; }
    public object? EffectText { get; }
    public TargetEffects<int> TargetEffect { get; }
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
public sealed class Character : DefineBase
{
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string Icon { get; set; } = "";
    public int Level { get; set; }
    public int DirectId { get; set; }
    public StrategyEffect Effect { get; set; } = new(null);
    public CharacterTrick[] Tricks { get; set; } = [];
    public int UnitId { get; set; }
    public object?[]? Consume { get; set; }
    public string DirectDesc { get; set; } = "";
    public TargetEffects<int> SmallEffect { get; set; } = [];
    public TargetEffects<int> MiddleEffect { get; set; } = [];
    public TargetEffects<int> BigEffect { get; set; } = [];
    public bool Show { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(1);
        Desc = row.Text(2);
        Key = row.Text(3);
        Icon = row.Text(4);
        Level = row.Int(5);
        DirectId = row.Int(6);
        Effect = row.Read(7, value => new StrategyEffect(value, AttrProvider));
        Tricks = row.List(8, CharacterTrick.Read);
        UnitId = row.Int(9);
        Consume = row.List(10);
        DirectDesc = row.Text(11);
        SmallEffect = row.Read(12, value => StrategyEffect.TargetEffect(value, AttrProvider));
        MiddleEffect = row.Read(13, value => StrategyEffect.TargetEffect(value, AttrProvider));
        BigEffect = row.Read(14, value => StrategyEffect.TargetEffect(value, AttrProvider));
        Show = row.Optional(15, TableValue.Bool);
    }
}

/// <summary>A single strong fighter that marches on his own.</summary>
public sealed class Hero : DefineBase
{
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string Icon { get; set; } = "";
    public int Level { get; set; }
    public int UnitId { get; set; }
    public object?[]? Consume { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(1);
        Desc = row.Text(2);
        Key = row.Text(3);
        Icon = row.Text(4);
        Level = row.Int(5);
        UnitId = row.Int(6);
        Consume = row.List(7);
    }
}

/// <summary>A lasting improvement of one kind of building.</summary>
public sealed class Strengthen : DefineBase
{
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string Icon { get; set; } = "";
    public string Type { get; set; } = "";
    public string Category { get; set; } = "";
    public int Level { get; set; }
    public StrategyEffect Effect { get; set; } = new(null);

    /// <summary>What the building must be like for the effect to apply.</summary>
    public StrategyRequire Require { get; set; } = new();
    public StrategyConsume Consume { get; set; } = new(null);
    public object?[]? Buy { get; set; }
    public bool Show { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(1);
        Desc = row.Text(2);
        Key = row.Text(3);
        Icon = row.Text(4);
        Type = row.Text(5);
        Category = row.Text(6);
        Level = row.Int(7);
        Effect = row.Read(8, value => new StrategyEffect(value, AttrProvider));
        Require = row.Read(9, value => new StrategyRequire(value));
        Consume = row.Read(10, value => new StrategyConsume(value));
        Buy = row.List(11);
        Show = row.Optional(12, TableValue.Bool);
    }
}

/// <summary>An item of the match: used once ("use") or built into a building ("install").</summary>
public sealed class Tool : DefineBase
{
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string Icon { get; set; } = "";
    public string Category { get; set; } = "";
    public string Type { get; set; } = "";
    public int Level { get; set; }
    public int Buy { get; set; }
    public int Sell { get; set; }
    public int DirectId { get; set; }

    /// <summary>What the building must be like for the tool to apply.</summary>
    public StrategyRequire Require { get; set; } = new();
    public object? EffectText { get; set; }
    public TargetEffects<int> TargetEffect { get; set; } = [];
    public int LevelUp { get; set; }
    public bool Show { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(1);
        Desc = row.Text(2);
        Icon = row.Text(3);
        Category = row.Text(4);
        Type = row.Text(5);
        Level = row.Int(6);
        Buy = row.Int(7);
        Sell = row.Int(8);
        DirectId = row.Int(9);
        Require = row.Read(10, value => new StrategyRequire(value));
        EffectText = row[11];
        TargetEffect = row.Read(12, value => StrategyEffect.TargetEffect(value, AttrProvider));
        LevelUp = row.Int(13);
        Show = row.Bool(14);
    }
}

/// <summary>A standing advantage that a character brings.</summary>
public sealed class Trick : DefineBase
{
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string Icon { get; set; } = "";
    public string Type { get; set; } = "";
    public string Category { get; set; } = "";
    public int Quality { get; set; }
    public TargetEffects<int> TargetEffect { get; set; } = [];
    public object?[]? Buy { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(1);
        Desc = row.Text(2);
        Key = row.Text(3);
        Icon = row.Text(4);
        Type = row.Text(5);
        Category = row.Text(6);
        Quality = row.Int(7);
        TargetEffect = row.Read(8, value => StrategyEffect.TargetEffect(value, AttrProvider));
        Buy = row.List(9);
    }
}

/// <summary>Something that only the menus know.</summary>
public sealed class Prop : DefineBase
{
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string Icon { get; set; } = "";
    public int Quality { get; set; }

    /// <summary>Sold for what it cost.</summary>
    public int Buy { get; set; }
    public int Sell => Buy;
    public string Type { get; set; } = "";
    public bool Show { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(1);
        Desc = row.Text(2);
        Icon = row.Text(3);
        Quality = row.Int(4);
        Buy = row.Int(12);
        Type = row.Text(13);
        Show = row.Optional(14, TableValue.Bool);
    }
}

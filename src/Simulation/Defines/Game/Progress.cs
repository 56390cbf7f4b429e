namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

// How a player gets on. The inner form of the lists belongs to the profile and the menus.

/// <summary>The one record of thresholds and costs, made of the whole table "config".</summary>
public sealed class Config : DefineBase
{
    public object?[]? AccountXP { get; set; }

    /// <summary>The experience at which each level of a match is reached.</summary>
    public object?[]? GameXP { get; set; }
    public object?[]? CharacterConsume { get; set; }
    public object?[]? HeroConsume { get; set; }
    public object?[]? StrengThenConsume { get; set; }
    public object?[]? MapConsume { get; set; }

    public override void FromData(object?[] data)
    {
        foreach (var entry in data)
        {
            var row = TableRow.From(entry);
            switch (row.Text(0))
            {
                case "account_xp": AccountXP = row.List(1); break;
                case "game_xp": GameXP = row.List(1); break;
                case "character_consume": CharacterConsume = row.List(1); break;
                case "hero_consume": HeroConsume = row.List(1); break;
                case "strengthen_consume": StrengThenConsume = row.List(1); break;
                case "map_consume": MapConsume = row.List(1); break;
            }
        }
    }
}

public abstract class DefineTask : DefineBase
{
    public object?[]? Require { get; set; }
    public object?[]? Reward { get; set; }
    public bool Show { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Require = row.List(4);
        Reward = row.List(5);
        Show = row.Bool(6);
    }
}

/// <summary>A task for players who begin.</summary>
public sealed class NewTask : DefineTask;

public sealed class DailyTask : DefineTask;

public sealed class DefineAchievement : DefineBase
{
    public string Define { get; set; } = "";
    public string Type { get; set; } = "";
    public string Name { get; set; } = "";
    public string Desc { get; set; } = "";
    public string Icon { get; set; } = "";
    public int Score { get; set; }
    public int Sort { get; set; }
    public int Level { get; set; }
    public bool Show { get; set; }
    public object?[]? Require { get; set; }
    public object?[]? Reward { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Define = row.Text(1);
        Type = row.Text(2);
        Name = row.Text(3);
        Desc = row.Text(4);
        Icon = row.Text(5);
        Score = row.Int(6);
        Sort = row.Int(7);
        Level = row.Int(8);
        Show = row.Bool(9);
        Require = row.List(10);
        Reward = row.List(11);
    }
}

/// <summary>What opens once a player has won so many trophies.</summary>
public sealed class TrophyUnlockDefine : DefineBase
{
    public string Kind { get; set; } = "";
    public int Trophy { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Kind = row.Optional(1, TableValue.Text);
        Key = row.Optional(2, TableValue.Text);
        Trophy = row.Optional(3, TableValue.Int);
    }
}

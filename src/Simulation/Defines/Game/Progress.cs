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
                case "account_xp":
                    AccountXP = row.List(1);
                    break;
                case "game_xp":
                    GameXP = row.List(1);
                    break;
                case "character_consume":
                    CharacterConsume = row.List(1);
                    break;
                case "hero_consume":
                    HeroConsume = row.List(1);
                    break;
                case "strengthen_consume":
                    StrengThenConsume = row.List(1);
                    break;
                case "map_consume":
                    MapConsume = row.List(1);
                    break;
            }
        }
    }
}

public abstract class DefineTask : DefineBase
{
    [Column(4)]
    public object?[]? Require { get; set; }

    [Column(5)]
    public object?[]? Reward { get; set; }

    [Column(6)]
    public bool Show { get; set; }
}

/// <summary>A task for players who begin.</summary>
public sealed class NewTask : DefineTask;

public sealed class DailyTask : DefineTask;

public sealed class DefineAchievement : DefineBase
{
    [Column(1)]
    public string Define { get; set; } = "";

    [Column(2)]
    public string Type { get; set; } = "";

    [Column(3)]
    public string Name { get; set; } = "";

    [Column(4)]
    public string Desc { get; set; } = "";

    [Column(5)]
    public string Icon { get; set; } = "";

    [Column(6)]
    public int Score { get; set; }

    [Column(7)]
    public int Sort { get; set; }

    [Column(8)]
    public int Level { get; set; }

    [Column(9)]
    public bool Show { get; set; }

    [Column(10)]
    public object?[]? Require { get; set; }

    [Column(11)]
    public object?[]? Reward { get; set; }
}

/// <summary>What opens once a player has won so many trophies.</summary>
[KeyColumn(2, Optional = true)]
public sealed class TrophyUnlockDefine : DefineBase
{
    [Column(1, Optional = true)]
    public string Kind { get; set; } = "";

    [Column(3, Optional = true)]
    public int Trophy { get; set; }
}

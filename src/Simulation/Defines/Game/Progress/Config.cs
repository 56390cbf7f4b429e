namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Experience thresholds and upgrade costs: one record built from the whole table "config". The profile and the menus
/// interpret the lists.
/// </summary>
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

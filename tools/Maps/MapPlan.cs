namespace Hexmarch.Maps;

/// <summary>A map of the game: what it is called below content/maps, who it is fair to, and how it is drawn.</summary>
public sealed record MapPlan(string File, Symmetry Symmetry, Climate Climate, Action<Chart> Draw)
{
    /// <summary>The commanders of computer sides: all but the two that lead wraiths and rebels.</summary>
    private static readonly int[] Characters = [1, 2, 3, 4, 7, 8, 9, 10];

    /// <summary>The seed of the scenery. It does not change the roads.</summary>
    public int Seed { get; init; } =
        int.Parse(File.Split('/', '$')[^1], System.Globalization.CultureInfo.InvariantCulture);

    /// <summary>How much of the land is wooded and hilly, from 0 to 1.</summary>
    public float Woods { get; init; } = 0.4f;
    public float Hills { get; init; } = 0.2f;

    /// <summary>How many teams the sides are parted into, in turn; with 0 everybody fights alone.</summary>
    public int Teams { get; init; }

    /// <summary>The ids of the items that its shop sells, with commas; empty for all.</summary>
    public string Items { get; init; } = "";

    /// <summary>How much faster buildings earn gold than usual.</summary>
    public float GoldSpeed { get; init; } = 1;

    /// <summary>What its easy computer players know, where that is not everything. The steps: docs/ai.md.</summary>
    public int? Brain { get; init; }

    /// <summary>The same for the campaign on Hard and Nightmare.</summary>
    public int? HardBrain { get; init; }

    /// <summary>Who leads the second side and those after it, by ids of content/tables/character.md; empty for one after the other.</summary>
    public int[] Commanders { get; init; } = [];

    /// <summary>Makes the file of a map on which no match is played.</summary>
    public Func<Chart, SavedMap>? Writer { get; init; }

    public static IEnumerable<MapPlan> All =>
        [.. Matches.Plans, .. Lessons.Plans, .. Campaign.Plans, .. Endless.Plans, Menu.Plan, Castle.Plan];

    public Chart Empty() => new(Symmetry, Seed, side => Teams == 0 ? 0 : (side - 1) % Teams + 1);

    public void Fill(Chart chart)
    {
        Draw(chart);
        chart.Dress(Climate, Woods, Hills);
    }

    /// <summary>The map's record: rules and seats. Computers take the seats that no player takes.</summary>
    public Json Data(Chart chart)
    {
        var seats = Enumerable
            .Range(1, chart.Sides)
            .Select(side => Json.Object().With("identity", side).With("name", "").With("data", Seat(chart, side)));
        var data = Json.Object()
            .With("statusShow", true)
            .With("viewShow", true)
            .With("infinite", false)
            .With("openItem", true)
            .With("seed", Seed)
            .With("playerList", Json.List(seats));
        if (GoldSpeed != 1)
            data.With("mapConfig", Json.Object().With("goldSpeedMultiplier", GoldSpeed));
        return Items == "" ? data : data.With("useList", Items);
    }

    private Json Seat(Chart chart, int side)
    {
        var seat = Json.Object()
            .With("aiMode", "easy")
            .With(
                "characterId",
                Commanders.ElementAtOrDefault(side - 2) is > 0 and var id ? id : Characters[side % Characters.Length]
            )
            .With("group", chart.TeamOf(side))
            .With("difficulty", 0);
        // The first seat of the campaign is the player's.
        if (side == 1)
            return seat;
        if (Brain is { } brain)
            seat.With("brain", brain);
        if (HardBrain is { } hardBrain)
            seat.With("hardBrain", hardBrain);
        return seat;
    }
}

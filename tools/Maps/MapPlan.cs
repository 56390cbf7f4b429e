namespace Hexmarch.Maps;

/// <summary>A map of the game: what it is called in content/maps, and how it is drawn.</summary>
public abstract class MapPlan
{
    /// <summary>Path below content/maps.</summary>
    public abstract string File { get; }
    public abstract Chart Draw();

    /// <summary>The team of each side, from 1; nobody is in a team by default.</summary>
    protected virtual int TeamOf(int side) => 0;

    /// <summary>The rules and seats of the map. Computers take the seats that no player takes.</summary>
    public virtual Json Data(Chart chart)
    {
        var seats = Enumerable.Range(1, chart.Sides).Select(side => Json.Object().With("identity", side).With("name", "")
            .With("data", Json.Object().With("aiMode", "easy").With("characterId", Characters[side % Characters.Length]).With("group", TeamOf(side)).With("difficulty", 0)));
        return Json.Object().With("statusShow", true).With("viewShow", true).With("infinite", false).With("seed", chart.Seed).With("playerList", Json.List(seats));
    }

    /// <summary>Who leads the computers' sides: everybody but the two that lead wraiths and rebels.</summary>
    private static readonly int[] Characters = [1, 2, 3, 4, 7, 8, 9, 10];
}

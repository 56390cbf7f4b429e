namespace Hexmarch.Maps;

using Core.Defines;
using Kiv;

/// <summary>Who holds what at the beginning. Rivers come before the buildings, roads after them.</summary>
public sealed partial class Chart
{
    /// <summary>Places each side's capital. Returns the first side's cell, as all these methods do.</summary>
    public Vector2Int Seat(int column, int row, string kind = "camp", int troops = 30) =>
        Build(new(column, row), kind, troops, side => side + 1);

    /// <summary>The capitals of as many more sides, on a map with two players in each part of the board.</summary>
    public Vector2Int SecondSeat(int column, int row, string kind = "camp", int troops = 30) =>
        Build(new(column, row), kind, troops, side => side + 1 + Symmetry.Sides);

    /// <summary>A building that each side holds from the start.</summary>
    public Vector2Int Own(int column, int row, string kind, int troops) =>
        Build(new(column, row), kind, troops, side => side + 1);

    /// <summary>A building of the second side, on a map that is not meant to be fair.</summary>
    public Vector2Int Enemy(int column, int row, string kind, int troops) =>
        Build(new(column, row), kind, troops, _ => 2);

    /// <summary>No troops grow in the building in this cell.</summary>
    public void StopGrowth(Vector2Int cell) => Sites[cell] = Sites[cell] with { IsBarren = true };

    /// <summary>Nobody can take the building in this cell. Items that cost a share of its men would else wear down any number.</summary>
    public void Refill(Vector2Int cell) => Sites[cell] = Sites[cell] with { IsRefilled = true };

    /// <summary>A building that belongs to nobody.</summary>
    public Vector2Int Free(int column, int row, string kind, int troops) =>
        Build(new(column, row), kind, troops, _ => 0);

    /// <summary>Rebels spread by themselves, wraiths march out of their altars along the roads to every seat.</summary>
    public Vector2Int Rebels(int column, int row, string kind, int troops) =>
        Build(new(column, row), kind, troops, _ => (int)Identity.Rebel);

    /// <summary>
    /// While rebels hold these buildings, they march to every seat, and each wave is larger than the one before. A map that
    /// ends only with the capital's fall needs some.
    /// </summary>
    public void Horde(int moreEachWave, params Vector2Int[] cells)
    {
        foreach (var cell in cells.SelectMany(Symmetry.All).Distinct())
            Sites[cell] = Sites[cell] with { MoreEachWave = moreEachWave };
    }

    /// <summary>Each time that so many seconds have passed, rebels take these buildings from whoever holds them.</summary>
    /// <param name="scale">"small", "medium" or "large"</param>
    public void Uprising(int seconds, string scale, params Vector2Int[] cells) =>
        Uprisings.Add(new(seconds, scale, [.. cells.SelectMany(Symmetry.All)]));

    public Vector2Int Altar(int column, int row, string kind, int troops) =>
        Build(new(column, row), kind, troops, _ => (int)Identity.Call);

    /// <summary>What the first side's team holds together, and each other team its own.</summary>
    public Vector2Int OfTeam(int column, int row, string kind, int troops) =>
        Build(new(column, row), kind, troops, _ => 0, side => TeamOf(side + 1));

    /// <summary>
    /// Half-way on a road something blocks it, as strong as so many troops, or lies in wait there (lava, ice, a
    /// portal).
    /// </summary>
    public void OnRoad(Vector2Int from, Vector2Int to, string kind, int troops = 0)
    {
        var way = _ways.First(way => way[0] == from && way[^1] == to || way[0] == to && way[^1] == from);
        foreach (var cell in Symmetry.All(way[way.Length / 2]))
            Things.Add(new(cell, kind, troops));
    }

    /// <summary>Gives one building of a symmetric map to a side, which makes the map unfair.</summary>
    public void Give(int side, Vector2Int cell, string kind, int troops) =>
        Sites[cell] = Sites[cell] with { Side = side, Kind = kind, Troops = troops };

    /// <summary>A shipyard on the shore near a cell. Ships find their way from yard to yard.</summary>
    public Vector2Int Port(int column, int row, int troops = 12)
    {
        var wish = new Vector2Int(column, row);
        var (shore, water) = Heights
            .Keys.Where(cell => !IsTaken(cell) && Sites.Keys.All(site => HexCube.Distance(site, cell) > 2))
            .SelectMany(cell =>
                SeaSides(cell).Where(side => Heights.ContainsKey(Beside(cell, side + 3))).Select(side => (cell, side))
            )
            .MinBy(place => HexCube.Distance(place.cell, wish));
        OpenTo(shore, water);
        return Build(shore, Shipyard, troops, _ => 0);
    }

    /// <summary>A cell of the coast looks out on the sea to one side only.</summary>
    private void OpenTo(Vector2Int cell, int water)
    {
        for (var side = 1; side < 6; side++)
        {
            foreach (var bank in Symmetry.All(Beside(cell, water + side)))
                Heights.TryAdd(bank, 0);
        }
    }

    /// <summary>A wharf in the river's bend that looks out on a cell. Boats row from wharf to wharf.</summary>
    public Vector2Int Wharf(int column, int row, int troops = 12)
    {
        var wish = new Vector2Int(column, row);
        var berths =
            from river in Rivers
            where Landing(river) is not null
            let bank = Beside(river, Landing(river)!.Value + 3)
            where !IsTaken(bank)
            select (river, bank);
        return Build(berths.MinBy(berth => HexCube.Distance(berth.bank, wish)).river, Wharfs, troops, _ => 0);
    }

    private Vector2Int Build(
        Vector2Int cell,
        string kind,
        int troops,
        Func<int, int> owner,
        Func<int, int>? team = null
    )
    {
        for (var side = 0; side < Symmetry.Sides; side++)
        {
            var place = Symmetry.For(side, cell);
            if (!Heights.ContainsKey(place))
                throw new InvalidOperationException($"the {kind} at {place} stands in the sea");
            Sites.TryAdd(
                place,
                new(
                    place,
                    kind,
                    owner(side),
                    troops,
                    team?.Invoke(side) ?? 0,
                    kind == Shipyard ? YawTo(SeaSides(place)[0]) : 0
                )
            );
        }
        return cell;
    }

    /// <summary>The yaw that faces a side of the cell; 0 faces down the map.</summary>
    private static int YawTo(int side) => 300 - side * 60;
}

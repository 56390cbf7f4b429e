namespace project.game.view;

using Hexmarch;

/// <summary>One player of a battle, as the bar at the top and the standings show him.</summary>
/// <param name="OutAt">the game time of its elimination, or null while it fights</param>
/// <param name="Team">0 for nobody's partner</param>
public sealed record Side(
    string Name,
    Colour Colour,
    int Buildings,
    int? OutAt,
    bool IsOwn,
    int Team,
    bool HoldsTarget = false
)
{
    /// <summary>Partners together. Whoever has none is a team alone.</summary>
    public static IEnumerable<List<Side>> ByTeam(IEnumerable<Side> sides) =>
        sides
            .Index()
            .GroupBy(entry => entry.Item.Team >= 1 ? entry.Item.Team : -entry.Index)
            .Select(team => team.Select(entry => entry.Item).ToList());
}

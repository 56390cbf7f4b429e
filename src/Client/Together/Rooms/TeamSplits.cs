namespace project.game.component;

using Hexmarch;
using project.game.define;

/// <summary>
/// The usual ways to divide the seats of a room: everybody alone, or teams in the order of the seats. They have the same size; two teams of
/// an odd number of seats have nearly the same, so that two friends can fight the computer on a map for three.
/// </summary>
public static class TeamSplits
{
    /// <summary>In each way: how many play together, what it is called, and whether the seats are divided so.</summary>
    public const string Size = "size",
        Name = "name",
        IsOn = "isOn";

    private const int MostTeams = 4;

    /// <summary>Empty when there is no choice.</summary>
    public static Json Of(Json seats)
    {
        var sizes = Enumerable.Range(1, Half(seats.Count)).Where(size => IsUsual(seats.Count, size)).ToList();
        if (sizes.Count < 2)
            return Json.List();
        var teams = seats.Select(seat => seat[MapPlayerInfo.Data][MapPlayerData.Group].Int).ToList();
        return Json.List(
            sizes.Select(size =>
                Json.Object()
                    .With(Size, size)
                    .With(Name, size == 1 ? "ROOM_FREE_FOR_ALL" : NameOf(seats.Count, size))
                    .With(IsOn, AreDivided(teams, size))
            )
        );
    }

    /// <summary>The team of the seat at this position; 0 for none.</summary>
    public static int TeamIn(int size, int seat) => size == 1 ? 0 : 1 + seat / size;

    private static bool IsUsual(int seats, int size) =>
        size == 1 || size == Half(seats) || (seats % size == 0 && seats / size <= MostTeams);

    private static int Half(int seats) => (seats + 1) / 2;

    /// <summary>Such as "2 : 2".</summary>
    private static string NameOf(int seats, int size) =>
        string.Join(" : ", Enumerable.Range(0, seats).Chunk(size).Select(team => team.Length));

    /// <summary>The teams may have other numbers, and whoever plays alone may have one too.</summary>
    private static bool AreDivided(List<int> teams, int size) =>
        teams.Index().All(seat => seat.Item == 0 ? size == 1 : teams.IndexOf(seat.Item) == seat.Index / size * size);
}

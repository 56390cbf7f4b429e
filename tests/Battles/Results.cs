/*
 * Checks a battle's settlement against the rules of winning and returns the first contradiction,
 * or null. Check joins each seat to its side in the simulation, compares the seats two by two,
 * then looks whether a last team standing has won.
 */
namespace Hexmarch.Tests;

using global::Game.Basics;
using global::Game.Defines;

/// <summary>Whether the right sides have won.</summary>
internal static class Results
{
    private const int Won = 1;

    private sealed record Place(GamePlayer Side, Json Detail)
    {
        public int Result => Detail["result"].Int;
        public int Buildings => Detail["buildCount"].Int;
        /// <summary>
        /// Without a rank score the id stands in, so that two sides with different ids are not
        /// taken for equals.
        /// </summary>
        public int Score => Detail["rankScore"].Exists ? Detail["rankScore"].Int : Side.id;
    }

    public static Problem? Check(Player player)
    {
        // A battle without a settlement has no winners to judge.
        if (player.Settlement is not { } settlement)
            return null;
        var logic = player.Core.GameModule.GameLogicModule;
        var seats = settlement["playerList"]
            .Select(seat => new Place(logic.GetPlayer(seat["identity"].Int)!, seat["detail"]))
            .ToList();
        // Under these rules a team counts as one: partners with 3 and 2 buildings hold 5 each.
        var isByBuildings = settlement["rankRule"].Text is nameof(RankRule.Elimination) or nameof(RankRule.BuildCount);
        foreach (var one in seats)
        {
            foreach (var other in seats)
            {
                // Equals share the first rank of a match.
                var (hasWon, otherHasWon) = (one.Result == Won, other.Result == Won);
                if (one.Side.IsPartner(other.Side.account) && hasWon != otherHasWon)
                    return new("partners end differently", $"{one.Side.id} and {other.Side.id}");
                var areEqual = isByBuildings ? HeldBy(one) == HeldBy(other) : one.Score == other.Score;
                if (one.Side.IsEnemy(other.Side.account) && hasWon && otherHasWon && !areEqual)
                    return new("enemies have both won", $"{one.Side.id} and {other.Side.id}");
                // Each pair comes up in both orders, so asking from the winner's side is enough.
                // Equal holdings pass.
                if (isByBuildings && hasWon && !otherHasWon && HeldBy(one) < HeldBy(other))
                    return new("who holds less has won", $"{one.Side.id} against {other.Side.id}");
            }
        }
        var standing = seats.Where(seat => seat.Side.live).Select(seat => seat.Side).ToList();
        var isDecided = standing.Count > 0 && standing.TrueForAll(side => side.IsPartner(standing[0].account));
        var hasRebels = logic.PlayerList.Any(side => side is { isPlayer: false, isTarget: true, live: true });
        // Living rebels keep a battle undecided. With nobody alive isDecided is false, and
        // standing[0] is not read.
        return isDecided && !hasRebels && seats.Exists(seat => seat.Side == standing[0] && seat.Result != Won)
            ? new("the last one has not won", $"{standing[0].id}")
            : null;

        int HeldBy(Place place) =>
            seats.Where(seat => seat == place || seat.Side.IsPartner(place.Side.account)).Sum(seat => seat.Buildings);
    }
}

/*
 * Runs computer matches in parallel and gathers what each side had and whether it won. Play sets
 * up each match from its number, lets a Look and a Marching watch it, and hands them to Add, which
 * fills the three shared collections under one lock. Print then turns these into a report of match
 * lengths, marching, win rates and things that never appeared. Call Play before Print; a second
 * Play adds to the same totals.
 */
namespace Hexmarch.Matches;

using System.Globalization;
using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// Plays many matches over all maps and reports win rates. A rate is normalised so that 50 is chance: half of the
/// matches of two sides, a quarter of those of four. The number behind it is two standard deviations, which chance
/// exceeds for one rate in twenty: judge by thousands of matches.
/// </summary>
public sealed class Balance(Battlefield[] fields, int longest = 1800)
{
    private const int EarlyCards = 3;

    /// <summary>Seconds that a good match lasts.</summary>
    private const int Shortest = 180,
        Longest = 1200;

    /// <summary>
    /// Tallies one kind over the sides that had it. Expected is the number of wins that chance
    /// alone would bring, so the kind is judged alike in small and large matches.
    /// </summary>
    private sealed class Rate
    {
        public int Sides;
        public int Wins;
        public double Expected;
        public double Variance;
        /// <summary>
        /// Two sides holding the kind in a match of two bring one win against 1 expected, which
        /// gives 50. A lone holder who wins a match of four has 1 against 0.25, which gives 200, so
        /// this is no percentage with a ceiling of 100.
        /// </summary>
        public double Value => Expected > 0 ? 50 * Wins / Expected : 0;
        /// <summary>
        /// Two standard deviations on the scale of Value, 2 * 50 * √Variance / Expected. For 100
        /// sides from matches of two, Expected is 50 and Variance 25, so the margin is 10.
        /// </summary>
        public double Margin => Expected > 0 ? 100 * Math.Sqrt(Variance) / Expected : 0;
    }

    private readonly record struct Played(
        int Number,
        string Map,
        AiMode Mode,
        int Seconds,
        bool IsLong,
        Marching Marching
    );

    /// <summary>
    /// Read once when the class is initialised and shared by the matches of all threads; a later
    /// change of single would not reach this class.
    /// </summary>
    private static readonly GameCoreManager Tables = GameCoreManager.single;

    private readonly SortedDictionary<string, Rate> _rates = new(StringComparer.Ordinal);
    private readonly HashSet<string> _seen = [];
    private readonly List<Played> _matches = [];

    public Balance Play(int count, bool codeAgents = false)
    {
        Parallel.For(
            0,
            count,
            i =>
            {
                var match = Match(fields, i, codeAgents);
                var look = new Look(match);
                var marching = new Marching(match);
                match.Play(
                    longest,
                    () =>
                    {
                        look.Now();
                        marching.Look();
                    }
                );
                // The lock on _matches also guards _rates and _seen, which Add changes too. Look
                // and Marching belong to one match and need none.
                lock (_matches)
                    Add(match, look, marching, i);
            }
        );
        // Matches finish in any order; the output must not depend on it.
        _matches.Sort((a, b) => a.Number.CompareTo(b.Number));
        return this;
    }

    /// <summary>All sides get the same difficulty, so that commanders, heroes and cards decide.</summary>
    public static ComputerMatch Match(Battlefield[] fields, int number, bool codeAgents)
    {
        // The field changes with each number and the mode after each full round of fields. With 5
        // fields, number 7 is played on field 2 in mode 1. The remainder keeps the mode below
        // Custom.
        var field = fields[number % fields.Length];
        // The generator depends on the number alone, so the same number and fields give the same
        // seats again, and a match that Print names can be set up anew.
        var random = new SeededRandom(number + 1);
        var mode = (AiMode)(number / fields.Length % (int)AiMode.Custom);
        int[] characters = [.. Tables.GetCharacterList().Where(row => row.Show).Select(row => row.Id)];
        int[] heroes = [.. Tables.GetHeroList().Select(row => row.Id)];
        return new(
            field,
            [.. Enumerable.Range(0, field.Seats).Select(_ => new Seat(mode, Any(characters), Any(heroes)))],
            number + 1,
            codeAgents
        );

        int Any(int[] ids) => ids[random.Next(ids.Length)];
    }

    /// <summary>What was there at any moment of one match.</summary>
    private sealed class Look(ComputerMatch match)
    {
        public readonly HashSet<string> Seen = [];
        /// <summary>
        /// A set, so a kind counts once for a side in a match, however many it had or how often it
        /// was looked at. What was lost before the end still counts.
        /// </summary>
        public readonly HashSet<(int Side, string What)> Held = [];

        public void Now()
        {
            foreach (var build in match.Logic.BuildList)
            {
                Seen.Add($"building {build.MapProp.Key}");
                // Seen takes every building, but one with identity 0 is not credited to a side.
                if (build.GetIdentity() != 0)
                    Held.Add((build.GetAccountId(), $"building {build.MapProp.Key}"));
                if (build.toolId != 0)
                    See(build.GetAccountId(), build.toolId);
            }
            foreach (var unit in match.Logic.UnitList)
                Seen.Add($"troops {unit.MapProp.Key}");
            foreach (var side in match.Sides)
            {
                foreach (var item in side.account.itemList)
                {
                    if (item != 0)
                        See(side.id, item);
                }
            }
        }

        private void See(int side, int item)
        {
            var what = NameOf(Tables.GetTool(item)!);
            Seen.Add(what);
            Held.Add((side, what));
        }
    }

    /// <summary>"item cityGate2"</summary>
    internal static string NameOf(Tool item) => $"item {item.Category}{item.Level}";

    private void Add(ComputerMatch match, Look look, Marching marching, int number)
    {
        _matches.Add(
            new(number, match.Field.Name, match.Seats[0].Mode, match.Seconds, match.IsTimeUp || !match.IsOver, marching)
        );
        _seen.UnionWith(look.Seen);
        // Matches without a winner stay in the lengths and in the list of things seen, but must
        // not touch the rates, or each side in them would count as a loser.
        if (match.Winner is not { } winner)
            return;
        var sides = match.Sides.ToArray();
        if (sides.Length < 2)
            return;
        foreach (var side in sides)
        {
            Count($"character {Tables.GetCharacter(side.account.characterId)!.Key}", side);
            Count($"hero {Tables.GetHero(side.account.heroMap.Keys.First())!.Key}", side);
            // Take comes before Distinct: of the cards 5, 5, 7, 9 only 5 and 7 count, and 9 does
            // not move up.
            foreach (var card in side.account.cardList.Take(EarlyCards).Distinct())
                Count($"card {Tables.GetCard(card)!.Name}", side);
            foreach (var (_, what) in look.Held.Where(held => held.Side == side.id))
                Count(what, side);
        }

        void Count(string what, GamePlayer side)
        {
            if (!_rates.TryGetValue(what, out var rate))
                _rates.Add(what, rate = new());
            rate.Sides++;
            rate.Wins += side.id == winner.id ? 1 : 0;
            var chance = 1.0 / sides.Length;
            rate.Expected += chance;
            // The variance of a single win or loss at this chance; these add up as if the sides
            // were independent.
            rate.Variance += chance * (1 - chance);
        }
    }

    public void Print(TextWriter to)
    {
        foreach (
            var map in _matches
                .GroupBy(match => (match.Map, match.Mode))
                .OrderBy(map => map.Key.Map, StringComparer.Ordinal)
                .ThenBy(map => map.Key.Mode)
        )
        {
            int[] times = [.. map.Select(match => match.Seconds).Order()];
            // The times are sorted, so the ends are the extremes and the middle entry the median;
            // of four times it is the third.
            to.WriteLine(
                $"{map.Key.Map, -14} {map.Key.Mode, -6} {times.Length, 3} matches, {ComputerMatch.Clock(times[0])} to {ComputerMatch.Clock(times[^1])}, half by {ComputerMatch.Clock(times[times.Length / 2])}, {map.Count(match => match.IsLong)} until the time was up"
            );
        }
        // Both limits count as between. The minutes in the text are written out, so they must
        // change along with Shortest and Longest.
        to.WriteLine(
            $"{_matches.Count(match => match.Seconds is >= Shortest and <= Longest)} of {_matches.Count} ended between 3 and 20 minutes, {_matches.Count(match => match.Seconds < Shortest)} before, {_matches.Count(match => match.Seconds > Longest)} after; {_matches.Count(match => match.IsLong)} when the time was up"
        );
        string Numbers(IEnumerable<Played> matches) => string.Join(' ', matches.Take(8).Select(match => match.Number));
        to.WriteLine(
            $"shortest: numbers {Numbers(_matches.OrderBy(match => match.Seconds))}; longest: numbers {Numbers(_matches.OrderByDescending(match => match.Seconds))}"
        );
        PrintMarching(to);
        to.WriteLine();
        // The first word of a key is its group, such as "card" or "hero"; within a group the
        // highest rate comes first.
        foreach (
            var (what, rate) in _rates
                .OrderBy(entry => entry.Key.Split(' ')[0], StringComparer.Ordinal)
                .ThenByDescending(entry => entry.Value.Value)
        )
        {
            to.WriteLine(
                string.Create(
                    CultureInfo.InvariantCulture,
                    $"{what, -26} {rate.Value, 5:0.0} % ±{rate.Margin, -4:0.0}  {rate.Sides, 4} sides{Choice(what)}"
                )
            );
        }

        to.WriteLine();
        // These names must be spelt exactly as Look.Now spells them, or things that did appear
        // would be listed as never seen.
        var all = Tables
            .GetBuildList()
            .Select(row => $"building {row.Key}")
            .Concat(Tables.GetAll<UnitDefine>().Select(row => $"troops {row.Key}"))
            .Concat(Tables.GetAll<Tool>().Where(row => row.Show).Select(NameOf));
        to.WriteLine($"never seen: {string.Join(", ", all.Except(_seen))}");
    }

    private void PrintMarching(TextWriter to)
    {
        // At least 1, so that no marching troops give 0 % instead of a division by zero.
        double all = Math.Max(1, _matches.Sum(match => match.Marching.Troops));
        to.WriteLine(
            string.Create(
                CultureInfo.InvariantCulture,
                $"of all marching troops {100 * _matches.Sum(match => match.Marching.Homeward) / all:0.0} % head for own buildings, {100 * _matches.Sum(match => match.Marching.ToFull) / all:0.0} % for own buildings that are full"
            )
        );
        foreach (var mode in _matches.GroupBy(match => match.Mode).OrderBy(mode => mode.Key))
        {
            var worst = mode.MaxBy(match => match.Marching.LongestStandstill.Seconds);
            var (seconds, side, until) = worst.Marching.LongestStandstill;
            to.WriteLine(
                $"{mode.Key, -6} stood still with troops to send for at most {seconds} s (number {worst.Number}, side {side}, until {ComputerMatch.Clock(until)}); over a minute in {mode.Count(match => match.Marching.LongestStandstill.Seconds > 60)} of {mode.Count()}"
            );
        }
    }

    /// <summary>
    /// The leading side builds more, so late upgrades win often. Compare a kind with the alternatives that a building
    /// could have become.
    /// </summary>
    private string Choice(string what)
    {
        if (!what.StartsWith("building ", StringComparison.Ordinal) || Tables.GetBuild(what[9..]) is not { } row)
            return "";
        // The kind itself is among these, as it shares its own parent and level. Kinds that no
        // side held have no rate and drop out, and fewer than two leave nothing to compare.
        Rate[] others =
        [
            .. Tables
                .GetBuildList()
                .Where(other => (other.ParentKey, other.ParentLevel) == (row.ParentKey, row.ParentLevel))
                .Select(other => _rates.GetValueOrDefault($"building {other.Key}"))
                .OfType<Rate>(),
        ];
        if (others.Length < 2)
            return "";
        // Pooled wins over pooled expectation, where 1 is chance. With 40 and 20 wins against 25
        // expected each, usual is 1.2, and the rates 80 and 40 become 66.7 and 33.3.
        var usual = others.Sum(rate => rate.Wins) / others.Sum(rate => rate.Expected);
        return string.Create(
            CultureInfo.InvariantCulture,
            $", {_rates[what].Value / usual:0.0} % beside its alternatives"
        );
    }
}

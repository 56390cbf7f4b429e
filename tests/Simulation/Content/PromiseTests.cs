namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using Hexmarch.Content;

/// <summary>
/// Whatever a player buys, chooses or uses does what its row says, and so what its text says, which takes its numbers
/// from there. It is measured by what its effect names, so a new row needs no new test.
/// </summary>
public class PromiseTests
{
    /// <summary>
    /// How to measure what effects name. The number in a row is the difference that it makes. "targets" are those whom
    /// a tower hits, and a percentage counts from what is usual without any bonus.
    /// </summary>
    private static readonly Dictionary<string, Func<Skirmish, double?>> Measures = new()
    {
        ["troops: attack"] = field => field.Strength(),
        ["troops: defense"] = field => field.Protection(),
        ["troops: breakAttack"] = field => field.Siege(),
        ["troops: speedChange"] = field => field.Pace(),
        ["troops: view"] = field => field.Sight(),
        ["troops: allHealth"] = field => field.Health(),
        ["troops: attackRange"] = field => field.Distance(),
        ["troops: kills"] = field => field.Blow(),
        ["troops: recoveryValue"] = field => field.Recovery(),
        ["troops: share"] = field => field.CrowdShare(),
        ["troops: strike each minute"] = field => field.Burns(),
        ["targets: speedChange"] = field => field.PaceUnderFire(),
        ["targets: strike each minute"] = field => field.Infection(),
        ["buildings: defense"] = field => field.Walls(),
        ["buildings: allHealth"] = field => field.Room(),
        ["buildings: recoveryValue"] = field => field.Growth().Amount,
        ["buildings: recoverySpeedChange"] = field => field.Growth().Pause,
        ["buildings: coinValue"] = field => field.Income(),
        ["buildings: attack"] = field => field.Fire()?.Amount,
        ["buildings: attackSpeedChange"] = field => field.Fire()?.Pause,
        ["buildings: targets"] = field => field.Splash(),
        ["buildings: view"] = field => field.Reach(),
        ["buildings: strike"] = field => field.Losses(),
        ["buildings: share"] = field => field.Share(),
        ["buildings: mend"] = field => -field.Losses(),
        ["buildings: reduceLevel"] = field => -field.Level(),
        ["buildings: changeBuild"] = field => field.IsChanged(),
        ["buildings: changeIdentity"] = field => field.IsAnnas(),
        ["buildings: changeBase"] = field => field.IsCapital(),
        ["road: bigRock"] = field => field.Obstacle(),
    };

    private readonly record struct Promise(string What, int Number);

    private static readonly ContentTables Tables = ContentBuild
        .Read(Path.Combine(Machine.ContentFolder, "../../content"))
        .Tables;

    /// <summary>By how many percent of their time Anna's troops can be driven on.</summary>
    private static double GreatestHaste =>
        100.0 * GameUnit.MinCellTime / Cell.Number(Tables["unit"].Find(Commanders[0]["unit"])!["speed"]) - 100;

    private readonly HashSet<string> _measured = [];
    private readonly List<(string What, string Where)> _broken = [];

    private static TextRow[] Rows(string table, string column, string value) =>
        [.. Tables[table].Rows.Where(row => row[column] == value)];

    private static readonly TextRow[] Commanders = Rows("character", "show", "yes");

    /// <summary>Ben: armour makes less of a promise, so his troops have the strongest.</summary>
    internal static readonly TextRow Enemy = Commanders.MaxBy(commander =>
        Cell.Number(Tables["unit"].Find(commander["unit"])!["defense"])
    )!;

    /// <summary>What players own and send troops from.</summary>
    private static readonly TextRow[] Buildings =
    [
        .. Tables["build"].Rows.Where(row => row["family"] is "base" or "train" or "tower" && row["level"] != "0"),
    ];

    [Fact]
    public void Badges()
    {
        var badges = Rows("tool", "type", "install");
        foreach (var badge in badges)
        {
            foreach (var kind in Buildings)
            {
                Skirmish Begin() => new(kind["key"]);
                Skirmish Buy() => Begin().DoHere(GameAction.BuyItemToBuild, Id(badge));
                Compare(badge, Promises(badge["effect"], kind), Begin, Buy, kind["key"]);
            }
        }
        Judge(badges);
    }

    [Fact]
    public void Talents()
    {
        var talents = Tables["card"].Rows;
        foreach (var talent in talents)
        {
            // Each commander at his best, and each kind of building.
            foreach (var (i, kind) in Buildings.Index())
            {
                var commander = Commanders[i % Commanders.Length];
                Skirmish Begin() => new(kind["key"], bring: account => Lead(account, commander, level: 11));
                Skirmish Choose() => Begin().Do(GameAction.SelectCard, Id(talent));
                Compare(talent, Promises(talent["effect"], kind), Begin, Choose, $"{commander["key"]}'s {kind["key"]}");
            }
        }
        Judge(talents);
    }

    [Fact]
    public void ItemsAndSkills()
    {
        var items = Rows("tool", "type", "use");
        foreach (var item in items)
        {
            Use(
                item,
                Commanders[0],
                (field, isRoad) => field.Do(GameAction.BuyItem, Id(item)).Aim(GameAction.UseItem, 0, isRoad)
            );
        }
        foreach (var commander in Commanders)
        {
            var skill = Tables.Id("direct", commander["direct"]);
            Use(commander, commander, (field, isRoad) => field.Aim(GameAction.UseSkill, skill, isRoad));
        }
        Judge([.. items, .. Commanders]);

        void Use(TextRow row, TextRow commander, Func<Skirmish, bool, Skirmish> use)
        {
            var direct = Tables["direct"].Find(row["direct"])!;
            var isAgainstEnemies = direct["whom"].Contains("enemy");
            Skirmish Begin() => new("flat", isAgainstEnemies, account => Lead(account, commander, level: 1));
            Compare(row, Promises(direct), Begin, () => use(Begin(), direct["use"] is "EA" or "PA"), "flat");
        }
    }

    [Fact]
    public void Improvements()
    {
        var improvements = Rows("strengthen", "type", "build");
        foreach (var improvement in improvements)
        {
            var kind = improvement["category"];
            Skirmish Begin() =>
                new(
                    kind,
                    bring: account => account.strengthenMap = new Dictionary<string, int> { [kind] = Id(improvement) }
                );
            Skirmish Build() => Begin().Man().DoHere(GameAction.PowerBuild);
            Compare(improvement, Promises($"{kind}: {improvement["effect"]}"), Begin, Build, kind);
        }
        Judge(improvements);
    }

    [Fact]
    public void TricksOfCommanders()
    {
        var tricks = Rows("trick", "type", "character");
        foreach (var commander in Commanders)
        {
            foreach (var learned in Cell.List(commander["tricks"]).Select(Cell.Words))
            {
                var trick = Tables["trick"].Find(learned[0])!;
                var level = Cell.Number(learned[1]);
                var kind = Buildings.Last(kind => Promises(trick["effect"], kind).Any());
                Skirmish Begin(int level) => new(kind["key"], bring: account => Lead(account, commander, level));
                Compare(
                    trick,
                    Promises(trick["effect"]),
                    () => Begin(level - 1),
                    () => Begin(level),
                    $"{commander["key"]} {level}"
                );
            }
        }
        Judge(tricks.Where(trick => Commanders.Any(commander => commander["tricks"].Contains(trick["key"]))));
    }

    [Fact]
    public void TricksOfHeroes()
    {
        var tricks = Rows("trick", "type", "hero");
        foreach (var hero in Tables["hero"].Rows)
        {
            foreach (var trick in tricks)
            {
                var id = Id(hero);
                Skirmish Begin(params int[] tricks) =>
                    new Skirmish(
                        "camp",
                        bring: account =>
                            account.heroMap[id] = new()
                            {
                                Id = id,
                                Level = 1,
                                TrickIds = tricks,
                            }
                    ).Do(GameAction.UnitRecruit, id);
                Compare(trick, Promises(trick["effect"]), () => Begin(), () => Begin(Id(trick)), hero["key"]);
            }
        }
        Judge(tricks);
    }

    /// <summary>Skills that change a building for a while name no number.</summary>
    [Fact]
    public void ATreeSheltersAndWhispersDisarmWhateverABuildingWas()
    {
        foreach (var kind in Buildings.Where(kind => kind["family"] != "base").Select(kind => kind["key"]))
        {
            Assert.True(
                Change("druid", kind).Walls() > new Skirmish(kind).Walls(),
                $"a tree shelters its troops less than a {kind}"
            );
            Assert.True(
                Change("druid", kind).MenPerMinute() > new Skirmish(kind).MenPerMinute(),
                $"a tree grows less than a {kind}"
            );

            Assert.True(
                Change("spymaster", kind).Walls() < new Skirmish(kind, isBens: true).Walls(),
                $"whispers do not weaken a {kind}"
            );
            Assert.Equal((0, null), (Change("spymaster", kind).MenPerMinute(), Change("spymaster", kind).Fire()));
        }

        static Skirmish Change(string commander, string kind)
        {
            var row = Tables["character"].Find(commander)!;
            return new Skirmish(kind, commander == "spymaster", account => Lead(account, row, level: 1)).Aim(
                GameAction.UseSkill,
                Tables.Id("direct", row["direct"]),
                isRoad: false
            );
        }
    }

    private static void Lead(GameAccount account, TextRow commander, int level)
    {
        account.characterId = Id(commander);
        account.characterLevel = level;
    }

    internal static int Id(TextRow row) => Cell.Number(row["id"]);

    /// <summary>Measures a skirmish without what the row offers, and one with it.</summary>
    private void Compare(
        TextRow row,
        IEnumerable<Promise> promises,
        Func<Skirmish> without,
        Func<Skirmish> with,
        string where
    )
    {
        foreach (var (what, number) in promises)
        {
            if (!Measures.TryGetValue(what, out var measure))
            {
                _broken.Add(($"{row["key"]}: nothing measures \"{what}\"", $"add it to {nameof(Measures)}"));
                continue;
            }
            if (measure(with()) - measure(without()) is not { } difference)
                continue;
            _measured.Add(row["key"]);
            var expected = what.EndsWith(": speedChange") ? Math.Max(number, GreatestHaste) : number;
            // The other side's armour takes its part, and of two men no more than one.
            if (Math.Abs(difference - expected) > 0.5 + Math.Abs(expected) / 4.0)
                _broken.Add(($"{row["key"]}: {what} {number}, but {difference:0.#}", where));
        }
    }

    private void Judge(IEnumerable<TextRow> rows)
    {
        foreach (var row in rows.Where(row => !_measured.Contains(row["key"])))
            _broken.Add(($"{row["key"]}: names nothing that could be measured", $"see {nameof(Promises)}"));
        var lines = _broken
            .GroupBy(broken => broken.What, broken => broken.Where)
            .Select(group => $"{group.Key} ({string.Join(", ", group.Distinct())})");
        Assert.True(_broken.Count == 0, $"against the {Enemy["key"]}'s troops:\n{string.Join('\n', lines)}");
    }

    /// <summary>
    /// What an effect like "buildings: defense 5; towers: can chill1" promises to a building and the troops who leave it.
    /// What such a building can do anyway is no promise.
    /// </summary>
    private static IEnumerable<Promise> Promises(string effects, TextRow? kind = null) =>
        from entry in Cell.List(effects, ';')
        let halves = Cell.List(entry, ':')
        where kind is null || EffectText.Whom(halves[0], Tables).Any(whom => Includes((object?[])whom!, kind))
        from effect in Cell.List(halves[1])
        where kind?["effect"].Contains(effect) != true
        from promise in Effect(halves[0] == "troops" ? "troops" : "buildings", effect)
        select promise;

    private static bool Includes(object?[] whom, TextRow kind) =>
        whom[0] is (int)DefineType.UnitByte || whom[1] is not int[] ids || ids.Contains(Id(kind));

    private static IEnumerable<Promise> Effect(string whose, string effect) =>
        Cell.Words(effect) switch
        {
            ["buff", var key] => Buff(whose, key),
            ["can", var key] => Promises(Tables["direct"].Find(key)!),
            [var name, var number] => [new($"{whose}: {name}", Cell.Number(number))],
            // Rules without a number take an attribute, which has a promise of its own.
            _ => [],
        };

    private static IEnumerable<Promise> Buff(string whose, string key)
    {
        if (Tables["buff"].Find(key) is not { } buff)
            return [];
        var ticks =
            from rule in Cell.List(buff["does"])
            from tick in Effect(whose, rule)
            select new Promise($"{tick.What} each minute", tick.Number * 60 / Cell.Number(buff["every"]));
        return Cell.List(buff["attributes"]).SelectMany(effect => Effect(whose, effect)).Concat(ticks);
    }

    private static IEnumerable<Promise> Promises(TextRow direct) =>
        direct["mode"] switch
        {
            "main" => [new("buildings: targets", Cell.Number(direct["targets"]) - 1)],
            "transmit" => Buff(direct["when"] == "attack" ? "targets" : "troops", direct["buff"]),
            "custom" => [new($"buildings: {direct["does"]}", 1)],
            "create" => [new($"road: {direct["creates"]}", Troops(direct["creates"]))],
            // An area changes everybody who passes.
            _ when direct["areaBuff"] is { Length: > 0 } buff => Buff("troops", buff),
            _ => from whose in Cell.Words(direct["at"])
            from promise in Buff(whose, direct["buff"])
                .Concat(
                    Cell.List(Tables["skill"].Find(direct["skill"])!["does"]).SelectMany(rule => Effect(whose, rule))
                )
            select promise,
        };

    private static int Troops(string item) => Cell.Number(Tables["itemTemplate"].Find(item)!["troops"]);
}

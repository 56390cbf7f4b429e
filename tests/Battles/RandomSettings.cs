namespace Hexmarch.Tests;

using global::Game.Defines;
using global::Game.Managers;
using Kiv;
using project.game.define;

/// <summary>Where a player begins a battle.</summary>
internal enum Door
{
    /// <summary>On a battle map of the game: alone against the computer, or a room.</summary>
    Room,

    /// <summary>The same on a versus map of the workshop.</summary>
    Versus,

    /// <summary>A stage of the workshop.</summary>
    Stage,

    /// <summary>A map of one's own, before it is published.</summary>
    Own,
    Match,
    Campaign,
    Endless,
    Lesson,
    Ranked,
}

/// <summary>
/// Draws the settings of battles from the game's own lists, each with even chances of being left out: maps, fields of its records,
/// tables, choices of its dialogs.
/// </summary>
internal sealed class RandomSettings(int seed)
{
    private const int MostPeople = 3;
    private const int MostTeams = 4;
    private const int LastSecond = 300;
    private const int MostBuildings = 100;

    private static readonly string[] Levels = [AiModes.Easy, AiModes.Hard, AiModes.Hell];

    private readonly Random _random = new(seed);
    private readonly List<KeyValuePair<string, string>> _words = [];

    private static GameCoreManager Tables => GameCoreManager.single;

    public static IEnumerable<Field> Switches(IEnumerable<Field> fields) =>
        fields.Where(field => field.type == FieldType.Boolean);

    /// <summary>The lists of what a map's author allows.</summary>
    public static IEnumerable<Field> Loadouts =>
        MapData.fields.Where(list => list.key.EndsWith("List") && list.type == FieldType.String);

    public Settings Draw() => Draw(Any([.. Enum.GetValues<Door>().Where(door => door != Door.Ranked)]));

    public Settings Draw(Door door)
    {
        Add("door", door);
        Add("map", Any(MapsOf(door)));
        if (door is Door.Room or Door.Versus or Door.Stage or Door.Own)
            DrawSides(door);
        if (door is Door.Ranked)
            Maybe("people", () => 2);
        if (door is Door.Room)
            DrawSwitches(project.game.Global.SerializeRoomDataFields);
        if (door is Door.Versus or Door.Stage or Door.Own)
            DrawAuthor();
        if (door is Door.Campaign)
            Maybe("level", () => Any(Levels));
        if (door is Door.Campaign or Door.Endless)
            Maybe("bonus", () => _random.Next(1, 10));
        Maybe("commander", () => _random.Next(Tables.GetCharacterList().Count(row => row.Show)));
        Maybe("hero", () => Any(Tables.GetHeroList()).Id);
        Maybe("givesUp", () => _random.Next(1, LastSecond));
        Maybe("speed", () => Any([2, 4]));
        Add("seed", seed);
        return new(_words);
    }

    private static IReadOnlyList<object> MapsOf(Door door) =>
        door switch
        {
            Door.Match =>
            [
                .. Tables
                    .GetMatchMapList()
                    .SelectMany(mode => mode.MapFiles.Select(file => $"{mode.Id}/{file.Trim()}")),
            ],
            Door.Campaign => [.. Tables.GetChallengeMapList().Select(map => map.Id)],
            Door.Endless => [.. Tables.GetEndlessMapList().Select(map => map.Id)],
            Door.Ranked => [.. Tables.GetMatchMapList().Select(mode => mode.Id)],
            Door.Lesson => [.. Tables.GetAll<SingleMap>().Select(map => map.Id)],
            _ => [.. DrawnMap.Shipped.Select(map => map[CustomMapInfo.No].Text)],
        };

    private void DrawSides(Door door)
    {
        var seats = DrawnMap.Find(_words[^1].Value)[CustomMapInfo.Data]["playerList"].Count;
        if (door is Door.Room or Door.Versus)
            DrawPeople(Math.Min(seats, MostPeople));
        Maybe("teams", () => DrawTeams(seats));
        Maybe("ai", () => Any(Levels));
        Maybe("bonus", () => _random.Next(1, 10));
    }

    private void DrawPeople(int most)
    {
        Maybe("people", () => _random.Next(2, most + 1));
        if (_words[^1].Key == "people")
            Maybe("leaves", () => $"{_random.Next(most)},{_random.Next(1, LastSecond)}");
    }

    /// <summary>A digit for each side, 0 for who fights alone. Somebody has an enemy.</summary>
    private string DrawTeams(int seats)
    {
        while (true)
        {
            var teams = Enumerable.Range(0, seats).Select(_ => _random.Next(MostTeams + 1)).ToList();
            if (teams.Contains(0) || teams.Distinct().Count() > 1)
                return string.Concat(teams);
        }
    }

    private void DrawSwitches(IEnumerable<Field> fields)
    {
        foreach (var field in Switches(fields))
            Maybe(field.key, () => Any(["yes", "no"]));
    }

    private void DrawAuthor()
    {
        DrawSwitches(MapData.fields);
        DrawSwitches(MapConfigData.fields);
        foreach (var list in Loadouts)
        {
            if (_random.Next(4) == 0)
                Add(list.key, DrawLoadout(list));
        }
        Maybe("goal", () => _random.Next(MostBuildings));
        Maybe("event", DrawEvent);
    }

    /// <summary>All levels of a badge go together.</summary>
    private string DrawLoadout(Field list)
    {
        var rows =
            list.key == MapData.CardList
                ? Tables.GetAll<Card>().Where(card => card.Show).GroupBy(card => card.Key, card => card.Id)
                : Tables
                    .GetAll<Tool>()
                    .Where(tool => tool.Show && tool.Type == (list.key == MapData.UseList ? "use" : "install"))
                    .GroupBy(tool => tool.Category, tool => tool.Id);
        return string.Join(',', rows.Where(_ => _random.Next(3) == 0).SelectMany(kind => kind));
    }

    /// <summary>The places of a kind and its variant in the lists of the dialog, the building's place in the map, and the second.</summary>
    private string DrawEvent()
    {
        var dialog = DrawnMap.EventDialog();
        var kind = _random.Next(dialog.GetEventTypeLabels().Length);
        dialog.SetEventType(kind);
        return $"{kind},{_random.Next(dialog.GetSubTypeLabels().Length)},{_random.Next(MostBuildings)},{_random.Next(1, LastSecond)}";
    }

    private void Maybe<T>(string key, Func<T> draw)
    {
        if (_random.Next(2) == 0)
            Add(key, draw());
    }

    private void Add<T>(string key, T value) => _words.Add(new(key, $"{value}"));

    private T Any<T>(IReadOnlyList<T> choices) => choices[_random.Next(choices.Count)];
}

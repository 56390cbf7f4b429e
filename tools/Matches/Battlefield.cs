namespace Hexmarch.Matches;

using Core.Defines;
using Game;
using Game.Defines;
using MessagePack;

/// <summary>One of the game's maps, read without its terrain: what stands there, the roads, the seats.</summary>
public sealed class Battlefield
{
    private readonly Json _data;
    private readonly int _reach;

    /// <summary>The map's row in matchmaking or in the campaign; null for all others.</summary>
    private readonly MatchMapDefine? _match;
    private readonly ChallengeMap? _campaign;

    private Battlefield(string name, SavedMap map)
    {
        Name = name;
        _data = Json.Parse(MessagePackSerializer.Deserialize<string>(PackedBytes.Unpack(map["data"])));
        Elements = MessagePackSerializer.Deserialize<string[]>(PackedBytes.Unpack(map["info"]));
        Events = map.TryGetValue("events", out var events) ? PackedBytes.Read<object?[]>(events) : [];
        var roads = MessagePackSerializer.Deserialize<int[][]>(PackedBytes.Unpack(map["r"]));
        Roads = roads;
        Land = MessagePackSerializer.Deserialize<int[][]>(PackedBytes.Unpack(map["a"]));
        // The land ends a few cells behind the last road; its middle is cell (0, 0).
        _reach = 2 * roads.Max(road => road.Max(Math.Abs)) + 7;
        Seats = _data["playerList"].Count;
        var tables = GameCoreManager.single;
        _match = tables
            .GetAll<MatchMapDefine>()
            .FirstOrDefault(row => row.MapFiles.Any(file => name == $"match/{file}"));
        _campaign = tables.GetAll<ChallengeMap>().FirstOrDefault(row => name == $"official/${row.MapId}");
    }

    public string Name { get; }
    public int Seats { get; }

    public bool IsOfCampaign => _campaign is not null;

    /// <summary>The map's scripted events.</summary>
    public object?[] Events { get; }

    /// <summary>Rows as the road module takes them.</summary>
    public object?[] Elements { get; }
    public object?[] Roads { get; }
    public object?[] Land { get; }

    /// <summary>"match/101", "official/$12"</summary>
    public static Battlefield Load(string name) =>
        new(name, SavedMap.Read(File.ReadAllBytes(Path.Combine(Machine.ContentFolder, name))));

    /// <summary>Every map on which sides meet on equal terms; lessons are left out.</summary>
    public static Battlefield[] All { get; } =
    [
        .. new[] { "match", "official" }.SelectMany(folder =>
            Directory
                .EnumerateFiles(Path.Combine(Machine.ContentFolder, folder))
                .Order(StringComparer.Ordinal)
                .Select(file => Load($"{folder}/{Path.GetFileName(file)}"))
        ),
    ];

    /// <summary>For one match, with its own seed.</summary>
    /// <param name="people">The seats are taken by people, as those of a room are.</param>
    public BaseMap Describe(int seed, bool people)
    {
        var data = _data.Copy().With("openItem", true);
        foreach (var seat in data["playerList"])
        {
            if (people)
            {
                seat.With("isUser", true)
                    .With("user", Json.Object().With("id", $"player {seat["identity"].Int}").With("characterId", 1));
            }
        }

        var map = new LocalMap
        {
            x = _reach,
            y = _reach,
            Module = GameCoreManager.single.DefineModule,
        };
        map.SetData(Json.Object().With("id", seed).With("name", Name).With("type", "fight").With("data", data));
        map.MapConfig = _match is null ? MapConfig.Parse(data["mapConfig"]) : _match.MapConfig;
        map.TimeOut = _match?.TimeOut ?? _campaign?.TimeOut ?? 0;
        map.Target = _campaign?.Target;
        return map;
    }

    /// <summary>As the game seats its opponents.</summary>
    public int BrainOf(int seat, AiMode mode)
    {
        var mapMode = Name.StartsWith("match/", StringComparison.Ordinal) ? AiMode.Custom : mode;
        return RenderLocalModule.BrainOf(_data["playerList"][seat], Seats, mapMode, mode);
    }

    /// <summary>The commander whom a computer player has there.</summary>
    public int CharacterOf(int seat) => _data["playerList"][seat]["data"]["characterId"].Int;

    public int TeamOf(int seat) => _data["playerList"][seat]["data"]["group"].Int;

    /// <summary>With the seat itself. Sides of team 0 fight alone.</summary>
    public int SizeOfTeam(int seat) =>
        TeamOf(seat) == 0 ? 1 : Enumerable.Range(0, Seats).Count(other => TeamOf(other) == TeamOf(seat));
}

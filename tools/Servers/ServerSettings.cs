namespace Hexmarch.Servers;

/// <summary>
/// What "settings.json" in the data folder may change. The default keys match those in content/settings and are public:
/// they are for development only.
/// </summary>
public sealed class ServerSettings
{
    public string AppKey { get; init; } = "testkey";
    public string AppSecret { get; init; } = "testsecret";

    /// <summary>
    /// Does nothing. Earlier versions had it here, and clubs may have copied the public value of an example. Now the servers make one
    /// (<see cref="DevelopmentServer.ManagerToken"/>).
    /// </summary>
    public string ManagerToken
    {
        init { }
    }

    public string AccessKeyId { get; init; } = "testid";
    public string AccessKeySecret { get; init; } = "testsecret";

    /// <summary>The DES key string of the zone lists.</summary>
    public string ZoneKey { get; init; } = "testkey1testiv01";

    public IReadOnlyList<Notice> Announcements { get; init; } = [];

    /// <summary>The content of a campaign is its page, in the game's rich-text markup.</summary>
    public IReadOnlyList<Notice> Campaigns { get; init; } = [];

    /// <summary>Each code can be redeemed once per account. The default gives 1,000 gold.</summary>
    public Dictionary<string, Reward[]> GiftCodes { get; init; } =
        new() { ["WELCOME"] = [new("user", Key: 1, Value: 1000)] };

    /// <summary>The packs of diamonds in the test store, which takes no money. An empty list closes it.</summary>
    public IReadOnlyList<Pack> Packs { get; init; } =
    [new("diamonds20", 20), new("diamonds50", 50), new("diamonds100", 100)];

    /// <summary>The workshop titles of the game's match maps, by file name. The game shows the half in its language.</summary>
    public Dictionary<string, string> MapTitles { get; init; } =
        new()
        {
            ["101"] = "三桥 Three Bridges",
            ["102"] = "双湾 Two Bays",
            ["103"] = "兵工厂 War Machines",
            ["104"] = "平原 The Plain",
            ["301"] = "湖畔 Lakeside",
            ["302"] = "四岛 Four Islands",
            ["303"] = "雪谷 Snow Valleys",
            ["401"] = "四方 Four Corners",
            ["402"] = "两岸 Two Shores",
            ["403"] = "环形谷 Ring Valley",
            ["601"] = "环湖 Ring of Towers",
            ["801"] = "群雄 Eight Crowns",
        };

    /// <summary>For the bots that fill up ranked matches.</summary>
    public IReadOnlyList<string> BotNames { get; init; } =
    ["Alder", "Briar", "Corvin", "Dara", "Edda", "Falk", "Gale", "Hale"];

    /// <summary>Throws <see cref="InvalidDataException"/> with file, line and reason when the file is wrong.</summary>
    public static ServerSettings Load(string dataFolder)
    {
        var file = Path.Combine(dataFolder, "settings.json");
        return File.Exists(file) ? SettingsFile.Read<ServerSettings>(File.ReadAllBytes(file), file) : new();
    }

    public sealed record Pack(string Id, int Diamonds);

    public sealed record Notice(string Title, string Content);

    /// <summary>For the type "user", <paramref name="Key"/> is an id of the table relationGroup.</summary>
    public sealed record Reward(string Type, int Key, int Value);
}

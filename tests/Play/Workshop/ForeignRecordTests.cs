namespace Hexmarch.Tests;

using System.Text;
using Hexmarch.Tests.Online;
using Microsoft.AspNetCore.Http;

/// <summary>Eve writes anything, and the servers pass it on as they got it. The others must find Cleo all the same.</summary>
public sealed class ForeignRecordTests : IDisposable
{
    private const string Eve = "Eve",
        Cleo = "Cleo";

    private static readonly string Lines = string.Concat(Enumerable.Repeat("a\n", 3900));

    /// <summary>Each with a list of maps that is fetched when it is opened first.</summary>
    private static readonly (string List, Json Value)[] HostileValues =
    [
        ("WORKSHOP_NEW", Lines),
        ("WORKSHOP_HOT", new string('l', 50_000)),
        ("WORKSHOP_RECOMMENDED", "<size=900>{0} {x"),
        ("WORKSHOP_DAILY", 1e300),
        ("WORKSHOP_POPULAR", Json.Null),
        ("WORKSHOP_BEST", Json.List([Lines])),
        ("WORKSHOP_RISING", Json.Object().With("name", Lines)),
    ];

    private readonly TestServers _servers = new();
    private Json _written = Eve;

    public ForeignRecordTests()
    {
        var map = _servers.Publish(Cleo, 3, new(Cleo, "", Json.Object(), Json.List(), ""));
        // More than a row of the list has.
        for (var number = 0; number < 5; number++)
            _servers.Publish(Eve, 3, new(Eve, Eve, Json.Object(), Json.List(), ""));
        var (ben, eve, cleo) = (_servers.AccountOf("Ben"), _servers.AccountOf(Eve), _servers.AccountOf(Cleo));
        _servers.Server.Leaderboards.Submit($"custom-{map}", eve, 83_000, lowestFirst: true);
        _servers.Server.Leaderboards.Submit($"custom-{map}", cleo, 125_000, lowestFirst: true);
        _servers.Server.Friendships.Ask(eve.Id, ben.Id);
        OnlineSteps.Befriend(_servers, ben.Id, cleo.Id);
        _servers.Server.ChatLog.Add("global:public", cleo.Id, "Hello from Cleo");
        _servers.Server.ChatLog.Add("global:public", eve.Id, Lines);
        _servers.Intercept("/workshop/", PassOn);
    }

    public void Dispose() => _servers.Dispose();

    [Fact]
    public void NobodyIsPushedOffAPageByWhatAnotherHasWritten()
    {
        using var game = _servers.Visit("Ben");
        foreach (var (list, value) in HostileValues)
        {
            _written = value;
            game.Click(list);
            game.Expect(Cleo);
            game.Click("map-tile", 0);
            game.Find("WORKSHOP_PLAY_COMPUTER");
            game.Click("close");
            game.Click(Cleo);
            game.Click("RANK_TITLE");
            game.Expect("02:05");
            game.Click("close");
        }
        game.Click("back");
        foreach (var (_, value) in HostileValues)
        {
            _written = value;
            game.Click("好友");
            game.Expect(Cleo);
            game.Find("FRIEND_ACCEPT");
            game.Expect("Hello from Cleo");
            game.Click("back");
        }
    }

    private async Task PassOn(HttpContext http, RequestDelegate next)
    {
        var body = http.Response.Body;
        var answer = new MemoryStream();
        http.Response.Body = answer;
        await next(http);
        http.Response.Body = body;
        var record = Json.Parse(Encoding.UTF8.GetString(answer.ToArray()));
        Write(record);
        await http.Response.WriteAsync(record.ToString());
    }

    private void Write(Json record)
    {
        foreach (var inner in record)
            Write(inner);
        if (record["name"].Text == Eve)
            record.With("classes", "battle")["data"]["playerList"] = _written;
        foreach (var key in record.Keys.Where(key => record[key].Text == Eve).ToList())
            record[key] = _written;
    }
}

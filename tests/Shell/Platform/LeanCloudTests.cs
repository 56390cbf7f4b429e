namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Net;
using System.Text;
using Kiv;
using Kiv.Halvex.Logic;
using Kiv.LeanCloud;

/// <summary>The REST client against a server on this machine that records requests and gives prepared replies.</summary>
public sealed class LeanCloudTests : ShellTest
{
    private const string Ranks = """
        {"results":[
          {"statisticValue":90,"rank":0,"user":{"objectId":"u1","nickName":{"name":"Ann"}}},
          {"statisticValue":70,"rank":1,"user":{"objectId":"u2","nickName":"Bob\n\n"}}]}
        """;

    private readonly ConcurrentQueue<(int Status, string Body)> _replies = new();
    private readonly ConcurrentQueue<Request> _seen = new();
    private readonly LocalServer _server;

    private sealed record Request(string Line, string Keys, string? Session, string Body);

    public LeanCloudTests()
    {
        _server = new(Answer);
        LeanCloud.settings = new()
        {
            AppId = "now",
            AppKey = "now-key",
            ApiDomain = _server.Address.TrimEnd('/'),
            Apps =
            [
                new()
                {
                    Version = "s1",
                    AppId = "old",
                    AppKey = "old-key",
                    ApiDomain = _server.Address + "old",
                },
            ],
        };
    }

    public override void Dispose()
    {
        base.Dispose();
        _server.Dispose();
        LeanCloud.settings = new();
        Auth.SessionToken = "";
        Auth.ObjectId = "";
        Leaderboard.ListCache.Clear();
        Leaderboard.HistoryCache.Clear();
    }

    [Fact]
    public void ANewUserGetsThePlayersNameAndNoSecretIsLogged()
    {
        using var log = PlatformLog.Capture();
        _replies.Enqueue((201, """{"sessionToken":"secret-session","objectId":"u2"}"""));
        _replies.Enqueue((200, "{}"));
        LogIn();
        LogIn();

        Assert.Equal(
            [
                new("POST /1.1/users", "now now-key", null, """{"authData":{"tapcn":{"openid":"o","unionid":"u"}}}"""),
                new Request("PUT /1.1/users/u2", "now now-key", "secret-session", """{"nickName":{"name":"Bob"}}"""),
            ],
            _seen
        );
        Assert.Contains(log.Texts, line => line.Contains("Result:"));
        Assert.DoesNotContain(log.Texts, line => line.Contains("secret-session") || line.Contains("now-key"));
    }

    [Theory]
    [InlineData(200, """{"sessionToken":"t","objectId":"u2"}""", true)]
    [InlineData(401, """{"error":"Unauthorized"}""", false)]
    [InlineData(200, "<html>", false)]
    public void AKnownOrRefusedUserIsNotRenamed(int status, string reply, bool isLoggedIn)
    {
        Errors.Allow("no JSON object");
        _replies.Enqueue((status, reply));
        LogIn();

        Assert.Equal(isLoggedIn, Auth.IsLogin());
        Assert.Single(_seen);
    }

    [Theory]
    [InlineData(200, "{}", true)]
    [InlineData(403, """{"error":"Forbidden"}""", false)]
    [InlineData(502, "<html>", false)]
    public void AScoreCountsOnlyWhenTheServiceTakesIt(int status, string reply, bool expected)
    {
        Errors.Allow("HTTP 502");
        Auth.SessionToken = "t";
        _replies.Enqueue((status, reply));

        Assert.Equal(expected, Frames.Answer<bool>(done => Leaderboard.Update("season-1", 5, done)));
        Assert.Equal("""[{"statisticName":"season_1","statisticValue":5}]""", _seen.Single().Body);
    }

    [Fact]
    public void ARankingIsCachedUntilAScoreMayChangeIt()
    {
        Auth.SessionToken = "t";
        Auth.ObjectId = "u2";
        _replies.Enqueue((200, Ranks));
        Frames.Answer<Json>(done => Leaderboard.List("a-b", 10, done));
        Frames.Answer<Json>(done => Leaderboard.List("a-b", 10, done));
        Assert.Equal(2, Frames.Answer<int>(done => Leaderboard.Number("a-b", done)));
        Assert.Null(_seen.Single().Session);

        _replies.Enqueue((200, "{}"));
        Frames.Answer<bool>(done => Leaderboard.Update("a-b", 70, done));
        Assert.Empty(Leaderboard.ListCache);
    }

    [Fact]
    public void APageGetsAnEarlierSeasonFromThatSeasonsApplication()
    {
        var page = new BasePage();
        new BaseEventComponent(page).OnInit();
        var answers = new List<string>();
        page.Receive(SystemMessage.SceneHistoryLeaderboard, (Json answer) => answers.Add(answer["result"].ToString()));
        page.Receive(SystemMessage.SceneNumberLeaderboard, (Json answer) => answers.Add(answer["result"].ToString()));
        _replies.Enqueue((200, Ranks));

        foreach (var version in new[] { "s1", "s1", "unknown" })
        {
            var expected = answers.Count + 2;
            page.Trigger(
                SystemEvent.SceneHistoryLeaderboard,
                Json.Object().With("identity", "a-b").With("version", version)
            );
            Frames.Until(() => answers.Count == expected);
        }

        const string Rows =
            """[{"score":90,"userId":"u1","rank":1,"nickName":"Ann"},{"score":70,"userId":"u2","rank":2,"nickName":"Bob"}]""";
        Assert.Equal([Rows, "-1", Rows, "-1", "[]", "-1"], answers);
        Assert.Equal("old old-key", _seen.Single().Keys);
        Assert.Equal(
            "GET /old/1.1/leaderboard/leaderboards/user/a_b/ranks"
                + "?selectKeys=nickName,avatar&includeKeys=nickName,avatar&maxResultsCount=100&startPosition=0&",
            _seen.Single().Line
        );
    }

    private static void LogIn()
    {
        var player = new GamePlayer(isLocal: true, "");
        player.Inited(Json.Parse("""{"platform":"tapcn","openId":"o","unionId":"u","nickName":"Bob"}"""));
        var login = LeanCloud.Login(player);
        Frames.Until(() => login.IsCompleted);
    }

    private async Task Answer(HttpListenerContext call)
    {
        var request = call.Request;
        using var body = new System.IO.StreamReader(request.InputStream);
        var keys = $"{request.Headers["X-LC-Id"]} {request.Headers["X-LC-Key"]}";
        _seen.Enqueue(
            new(
                $"{request.HttpMethod} {request.RawUrl}",
                keys,
                request.Headers["X-LC-Session"],
                await body.ReadToEndAsync()
            )
        );
        var reply = _replies.TryDequeue(out var next) ? next : (Status: 500, Body: "{}");
        call.Response.StatusCode = reply.Status;
        call.Response.Close(Encoding.UTF8.GetBytes(reply.Body), willBlock: true);
    }
}

/*
 * Drives the client's request layer against a local server and checks retries, repeated requests,
 * cookies, bad replies and the choice between a measured IP address and the configured one. A test
 * usually queues replies with Script, calls the client, and then compares what the callback got
 * with what the server recorded in Seen. Arriving requests use up the queued replies in order, and
 * after that the real server answers. The tests of FirstAnswers need no connection: they hand it a
 * request context and a function, and see whether the function ran. Retry settings and timeouts
 * are static, so a test sets those it depends on.
 */
namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using Hexmarch.Servers;
using Kiv.Ashwyrm;
using Kiv.Network.IpRouting;
using Microsoft.AspNetCore.Http;

public sealed class TransportTests : BackendTest
{
    [Fact]
    public void TwoDroppedAttemptsAreFollowedByGrowingWaitsAndAThirdThatSucceeds()
    {
        // Puts a fresh manager's settings on the shared one, so that the built-in waits are
        // measured.
        var (attempts, delayMs) = new IpRouterManager("fresh").GetRetryConfig();
        IpRouterManager.Default.SetRetryConfig(attempts, delayMs);
        Script(Drop, Drop);

        LogIn();

        var times = Seen.Select(request => request.Time).ToArray();
        Assert.Equal(3, times.Length);
        // The bounds lie just under one and two seconds. There is no upper bound, so a slow
        // machine cannot fail the test.
        Assert.True(times[1] - times[0] > TimeSpan.FromSeconds(0.95));
        Assert.True(times[2] - times[1] > TimeSpan.FromSeconds(1.95));
        Errors.Expect("POST /auth/loginCode failed");
    }

    /// <summary>
    /// The slow change can only finish after another request was served. If one change blocked the
    /// rest, Act would give up after 30 seconds and return the text that fails the comparison.
    /// </summary>
    [Fact]
    public async Task ASlowChangeActsOnceAndKeepsNoOtherWaiting()
    {
        var answers = new FirstAnswers(Time);
        using var otherIsServed = new ManualResetEventSlim();
        var acts = 0;

        var slow = Task.Run(() => Send("slow", Act));
        // The repeat must arrive while the first Act is still running, not after its answer is
        // ready.
        SpinWait.SpinUntil(() => Volatile.Read(ref acts) == 1);
        var repeated = Task.Run(() => Send("slow", Act));
        Assert.Equal("quick", Send("other", () => "quick"));
        otherIsServed.Set();

        // A second run of Act would have returned "done 2".
        Assert.Equal(["done 1", "done 1"], await Task.WhenAll(slow, repeated));
        // A failure is not kept as an answer: the same id runs its function again.
        Assert.Throws<IOException>(() => Send("broken", () => throw new IOException()));
        Assert.Equal("mended", Send("broken", () => "mended"));

        string Act()
        {
            var count = Interlocked.Increment(ref acts);
            return otherIsServed.Wait(TimeSpan.FromSeconds(30)) ? $"done {count}" : "it held the others up";
        }

        string Send(string id, Func<string> act) => answers.Get(RequestOf("127.0.0.1", id), act);
    }

    /// <summary>Such as one of the address that went with the cable.</summary>
    [Fact]
    public async Task ARequestDoesNotWaitForAConnectionThatHasDiedAtRest()
    {
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        await Ask();
        // Leaves the first connection idle long enough that the client should open a new one.
        await Task.Delay(TimeSpan.FromSeconds(4), TestContext.Current.CancellationToken);
        await Ask();

        // Nobody reads a second request on a connection.
        async Task Ask()
        {
            var call = new WebCall($"http://{server.LocalEndpoint}/") { Timeout = 5 };
            var connecting = server.AcceptSocketAsync();
            // A request sent on the old connection brings nothing to accept. The wait then ends
            // with the call, and its error explains the failure.
            await Task.WhenAny(connecting, call.Finished);
            Assert.True(connecting.IsCompleted, call.Error);
            (await connecting).Send("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello"u8);
            // Content-Length lets the call finish without the server closing the connection.
            await call.Finished;
            Assert.Equal("hello", call.Text);
        }
    }

    /// <summary>Half a million short ones take 300 MB.</summary>
    [Theory]
    [InlineData(100, 1 << 20)]
    [InlineData(100_000, 10)]
    public void AClientWithManyAnswersLosesItsOwnOldestAndNobodyElses(int many, int letters)
    {
        // One case stores 100 answers of 1,048,576 letters, the other 100,000 of ten, so that both
        // large answers and numerous ones push old ones out.
        var answers = new FirstAnswers(Time);
        var large = new string('x', letters);

        Assert.Equal("done", Send("127.0.0.3", "login", "done"));
        for (var number = 0; number < many; number++)
            Send("127.0.0.2", $"{number}", large);

        // Getting "done" back means that the kept answer was used; "done again" means that the
        // function ran.
        Assert.Equal("done", Send("127.0.0.3", "login", "done again"));
        Assert.Equal(large, Send("127.0.0.2", $"{many - 1}", "done again"));
        Assert.Equal("done again", Send("127.0.0.2", "0", "done again"));

        // Eleven minutes later the login's answer has expired, though nothing pushed it out.
        Time.Shift += TimeSpan.FromMinutes(11);
        Send("127.0.0.2", "later", "done");
        Assert.Equal("done again", Send("127.0.0.3", "login", "done again"));

        string Send(string address, string id, string answer) => answers.Get(RequestOf(address, id), () => answer);
    }

    /// <summary>
    /// The id is the same both times, but a GET is not replayed.
    /// </summary>
    [Fact]
    public void ARequestThatChangesNothingIsAnsweredAfresh()
    {
        var answers = new FirstAnswers(Time);
        var http = RequestOf("127.0.0.1", "profile");
        http.Request.Method = HttpMethods.Get;

        Assert.Equal("old", answers.Get(http, () => "old"));
        Assert.Equal("new", answers.Get(http, () => "new"));
    }

    /// <summary>
    /// With zero attempts nothing reaches the server, and the caller must still get its error. The
    /// three drops cover the largest case.
    /// </summary>
    [Theory]
    [InlineData(3)]
    [InlineData(1)]
    [InlineData(0)]
    public void WhenEveryAttemptIsDroppedTheErrorIsTimeOut(int attempts)
    {
        Errors.Allow("POST /auth/guest failed");
        IpRouterManager.Default.SetRetryConfig(attempts, retryDelayMs: 0);
        Script(Drop, Drop, Drop);

        Assert.Equal("TIME_OUT", Login(Ashwyrm.Guest).Error);
        Assert.Equal(attempts, Seen.Length);
        Assert.False(Auth.IsLogin());
    }

    [Fact]
    public void WithoutAnAddressARequestIsAnsweredAtOnce()
    {
        Ashwyrm.settings.Api = "";
        var request = Auth.Guest("a code");

        // Checked before any frame passes, so the error cannot have come from a wait or a retry.
        Assert.True(request.IsCompleted);
        AssertJson("{'status':592,'message':'TIME_OUT','result':''}", Await(() => request));
        // The address is still empty, so FORMAT_ERROR instead of TIME_OUT shows that the method is
        // judged first.
        Assert.Equal("FORMAT_ERROR", Api.GetError(Await(() => Api.Request((Method)4, "/", null, null))));
    }

    /// <summary>
    /// The error is the reply's message if it has one, else "status" with the number from the body,
    /// even under HTTP 200. A body that is not a whole JSON object counts as an empty response.
    /// </summary>
    [Theory]
    [InlineData(502, "<html>Bad Gateway</html>", "empty response")]
    [InlineData(200, "", "empty response")]
    [InlineData(200, "[200]", "empty response")]
    [InlineData(200, """{"status":200,"result":{"tok""", "empty response")]
    [InlineData(200, """{"status":500,"result":true}""", "status 500")]
    [InlineData(200, """{"status":500,"message":null}""", "status 500")]
    [InlineData(401, """{"status":401,"message":"banned","result":true}""", "banned")]
    public void ABadReplyIsAnErrorTextAndNeverASuccess(int httpStatus, string body, string error)
    {
        LogIn();
        var token = Auth.SessionToken;
        // One copy for each of the seven calls below.
        Script([.. Enumerable.Repeat(Reply(body, httpStatus), 7)]);
        using var log = PlatformLog.Capture();

        Assert.Equal(error, Login(Ashwyrm.Guest).Error);
        Assert.Equal(error, Refused(done => Auth.UpdateUserData(J("{'gold':1}"), done)));
        Assert.Equal(error, Refused(done => Map.CustomConfirm("1", done)));
        Assert.Equal(error, Refused(done => Event.Trigger("e", "1", null, done)));
        Assert.Equal(error, Answer<Json, string>(done => RedemptionCode.Valid("code", done)).Detail);
        Assert.Equal((null, error), Await(() => Shop.Buy("sword", "gold")));
        // Report takes no callback here, so its outcome is read from the log.
        Host.Run(
            () => Economy.Report("buyHero", null),
            () => log.Texts.Contains($"[Economy] Report(buyHero) 失败: {error}")
        );

        // The failed guest login must leave the earlier session in place.
        Assert.Equal(token, Auth.SessionToken);
        // One login and seven calls: no bad reply was retried, not even the 502.
        Assert.Equal(1 + 7, Seen.Length);
    }

    [Fact]
    public void ARetrySendsTheDataAsItWasWhenTheRequestWasMade()
    {
        LogIn();
        Script(Drop);
        var changes = J("{'gold':1}");
        IpRouterManager.Default.SetRetryConfig(maxRetries: 2, retryDelayMs: 100);

        Change(done =>
        {
            Auth.UpdateUserData(changes, done);
            // Changes the object as soon as the call returns, before the retry goes out. The
            // server must still store 1, so the body has to be fixed when the request is made.
            changes["gold"] = 2;
        });

        AssertJson("{'gold':1}", Fetch(Auth.GetFullUserData));
        Errors.Expect("POST /auth/updateUserData failed");
    }

    /// <summary>
    /// The server carries out the change but its answer is lost. The retry must get the first
    /// result, without creating a second map.
    /// </summary>
    [Fact]
    public void AChangeWhoseAnswerGetsLostActsOnceAndIsAnsweredAfterAll()
    {
        LogIn();

        LoseNextAnswer();
        var map = Fetch(done => Map.CustomCreate("Ford", "", "battle", "stage", J("{}"), null, "1.0", done));
        Assert.Equal(1, Server.Database.Number($"SELECT COUNT(*) FROM maps WHERE title = 'Ford'"));
        // Works only if the number that came with the retry belongs to the map that was stored.
        Change(done => Map.UpdateMap(map["map_no"].Text, J("[4]"), done));

        var code = Fetch(Auth.GetLoginCode)["code"].Text;
        LoseNextAnswer();
        Assert.Equal("", Login((done, failed) => Ashwyrm.Code(code, done, failed)).Error);
        Errors.Expect("failed");
    }

    [Fact]
    public void TheCookiesOfTheLatestReplyGoOutWithTokenRequestsButNotWithLogins()
    {
        const string ok = """{"status":200}""";
        // Attributes such as Path are dropped, and a value keeps its own equals sign: "b=x=y;
        // HttpOnly" becomes "b=x=y".
        Script(Reply(ok, 200, "a=1; Path=/", "b=x=y; HttpOnly"), Reply(ok), Reply(ok, 200, "c=3"));

        Await(() => Auth.Guest("a code"));
        Await(Auth.Online);
        Assert.Equal("a=1; b=x=y", Seen[^1].Header("Cookie"));
        // The reply in between set no cookies, and the earlier ones stay.
        Assert.Equal("a=1; b=x=y", Api.CookieHeader()["Cookie"]);

        Await(() => Auth.Guest("a code"));
        Assert.Null(Seen[^1].Header("Cookie"));
        Await(Auth.Online);
        // New cookies replace the old set; they are not merged into it.
        Assert.Equal("c=3", Seen[^1].Header("Cookie"));
        // Four requests were made, and each carried a different noise value.
        Assert.Equal(4, Seen.DistinctBy(request => request.Header("noise")).Count());
    }

    [Fact]
    public void ALoginOverAMeasuredAddressKeepsItsCookie()
    {
        IpRouterManager.Default.AddIp("127.0.0.1", Server.EndPoint.Port);
        LogIn();
        var map = Fetch(done => Map.CustomCreate("Ford", "", "battle", "stage", J("{}"), null, "1.0", done));

        // Changing a map takes its owner, so the session must have survived a login over the
        // measured address.
        Change(done => Map.UpdateMap(map["map_no"].Text, J("[4]"), done));
    }

    [Fact]
    public void AMeasuredAddressServesRequestsThoughTheConfiguredOneIsDead()
    {
        Ashwyrm.settings.Api = "http://localhost:1";
        IpRouterManager.Default.AddIp("127.0.0.1", Server.EndPoint.Port);

        LogIn();
        Change(done => Auth.UpdateUserData(J("{'name':'安'}"), done));

        AssertJson("{'name':'安'}", Fetch(Auth.GetFullUserData));
        Assert.Equal("/api/auth/getUserData?dir=record&", Seen[^1].Target);
        Assert.All(Seen, request => Assert.Equal("localhost", request.Header("Host")));
    }

    [Fact]
    public void AnEmptyAnswerOfTheMeasuredAddressFallsBackWithinTheAttempt()
    {
        // With a single attempt, the second request below can only be the fallback and not a
        // retry.
        IpRouterManager.Default.SetRetryConfig(maxRetries: 1, retryDelayMs: 0);
        IpRouterManager.Default.AddIp("127.0.0.1", Server.EndPoint.Port);
        Script(Reply(""));

        LogIn();

        Assert.Equal(["127.0.0.1", Server.Address], Seen.Select(request => request.Header("Host")));
    }

    [Fact]
    public void ASilentAddressTimesOutAndTheOrdinaryRouteServes()
    {
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        // The system completes connections to a listener that never accepts, so the client
        // connects and then hears nothing until its timeout.
        silent.Start();
        IpRouterManager.Default.AddIp("127.0.0.1", ((IPEndPoint)silent.LocalEndpoint).Port);
        var timeout = TrueIpRouterClient.TotalTimeout;
        TrueIpRouterClient.TotalTimeout = TimeSpan.FromMilliseconds(200);
        using var log = PlatformLog.Capture();
        try
        {
            LogIn();
        }
        finally
        {
            // The timeout is static and would otherwise stay at 200 ms for later tests.
            TrueIpRouterClient.TotalTimeout = timeout;
        }

        Assert.Contains(log.Texts, line => line.Contains("IP routing failed: 127.0.0.1"));
    }

    [Fact]
    public void ALateReplyHoldsUpNeitherOtherRequestsNorTheMainThread()
    {
        LogIn();
        var release = new TaskCompletionSource();
        Script(async http =>
        {
            await release.Task;
            await Reply("""{"status":504}""")(http);
        });
        string? lateError = null;
        // Returns once the server holds the request, which is the second after the login, and does
        // not wait for its answer.
        Host.Run(() => Auth.UpdateUserData(J("{'gold':1}"), (_, error) => lateError = error), () => Seen.Length == 2);

        // The scripted handler took the update, so the real server stored nothing. This fetch must
        // finish while that reply is still held.
        AssertJson("{}", Fetch(Auth.GetFullUserData));
        Assert.Null(lateError);

        Host.Run(release.SetResult, () => lateError is not null);
        Assert.Equal("status 504", lateError);
    }

    [Fact]
    public void AFailedAttemptMarksTheAddressAndASuccessClearsIt()
    {
        IpRouterManager.Default.SetRetryConfig(maxRetries: 1, retryDelayMs: 0);
        IpRouterManager.Default.AddIp("127.0.0.1", 1);
        // Keeps the address object itself, to read its counter after each login.
        var address = IpRouterManager.Default.GetBestIp()!;
        Script(Drop);

        Assert.Equal("TIME_OUT", Login(Ashwyrm.Guest).Error);
        // The single attempt tried the address on port 1 and then the ordinary route, which was
        // dropped.
        Assert.Equal(1, address.failureCount);
        LogIn();
        // The ordinary route served this login, and that success resets the count.
        Assert.Equal(0, address.failureCount);
        Errors.Expect("POST /auth/guest failed");
    }

    /// <summary>
    /// Builds the parts of a request that the tests vary: sender, method and id. POST is the
    /// default because changes are what gets replayed.
    /// </summary>
    private static DefaultHttpContext RequestOf(string address, string id)
    {
        var http = new DefaultHttpContext();
        http.Connection.RemoteIpAddress = IPAddress.Parse(address);
        http.Request.Method = HttpMethods.Post;
        http.Request.Headers[Api.RequestIdHeader] = id;
        return http;
    }
}

namespace Hexmarch.Servers;

using System.Text;
using Microsoft.AspNetCore.Http;

/// <summary>A request to the account backend or the manager, with its JSON body read.</summary>
public sealed record Call(HttpContext Http, Json Body)
{
    private const int RefusedStatus = 400;
    private const int LargestBody = 1 << 20;

    /// <summary>
    /// A complete profile has some hundreds. 300,000 fit into a megabyte, and all others would wait for half a second.
    /// </summary>
    public const int MostValues = 10_000;

    private static readonly TimeSpan PauseOfSlowReaders = TimeSpan.FromSeconds(0.5);

    public string Address => $"{Http.Connection.RemoteIpAddress}";

    public string Header(string name) => Http.Request.Headers[name].ToString();

    /// <summary>A slash arrives encoded, as in the name "AC/DC".</summary>
    public string Route(string name) => (Http.Request.RouteValues[name] as string ?? "").Replace("%2F", "/");

    public string Query(string name) => Http.Request.Query[name].FirstOrDefault() ?? "";

    public bool QueryFlag(string name) => bool.TryParse(Query(name), out var flag) && flag;

    public int QueryNumber(string name, int fallback, int min, int max) =>
        Math.Clamp(int.TryParse(Query(name), out var number) ? number : fallback, min, max);

    /// <summary>A member of the body; empty when it is missing or null.</summary>
    public string Text(string name) => Body[name].Exists ? Body[name].Text : "";

    /// <summary>
    /// Answers with the envelope {status, message, result}, always as HTTP 200. The handler runs in one transaction, so
    /// a <see cref="Refusal"/> changes nothing in the database.
    /// </summary>
    public static RequestDelegate Answer(DevelopmentServer server, Func<Call, Json> handle) =>
        AnswerAlone(server, server.Turns, call => server.Database.Transaction(() => handle(call)));

    /// <summary>The same for a handler that opens its transactions itself, because it does slow work before them.</summary>
    public static RequestDelegate AnswerAlone(DevelopmentServer server, Turns turns, Func<Call, Json> handle) =>
        async http =>
        {
            var address = $"{http.Connection.RemoteIpAddress}";
            using var request = server.UnansweredRequests.Begin(address);
            using var unread = server.UnreadAnswers.Begin(address);
            var text = await ReadText(http, request);
            http.Response.ContentType = "application/json; charset=utf-8";
            string? answer;
            while ((answer = await turns.Take(http, AnswerIfOthersAreRead)) is null)
                await Task.Delay(PauseOfSlowReaders, http.RequestAborted);
            request.Dispose();
            await http.Response.WriteAsync(answer);

            // Answers have up to some megabytes, and a client can take hours to read one.
            string? AnswerIfOthersAreRead()
            {
                if (unread.IsAddressFull)
                    return null;
                var made = server.FirstAnswers.Get(http, () => EnvelopeOf(server, http, text, handle));
                unread.Add(Encoding.UTF8.GetByteCount(made));
                return made;
            }
        };

    private static string EnvelopeOf(DevelopmentServer server, HttpContext http, string? text, Func<Call, Json> handle)
    {
        try
        {
            var call = new Call(http, ReadBody(text ?? throw Refusal.Invalid("body")));
            return Envelope(StatusCodes.Status200OK, "", handle(call)).ToString();
        }
        catch (Refusal refusal)
        {
            var request = http.Request;
            var address = $"{http.Connection.RemoteIpAddress}";
            var player = server.Accounts.FindByToken(TokenKind.Login, request.Headers["token"]);
            var who = player is null ? address : $"{player}";
            Refusal.Log(server.Spent, address, $"{who} is told {refusal.Message} ({request.Method} {request.Path})");
            return Envelope(RefusedStatus, refusal.Message, Json.Null).ToString();
        }
    }

    /// <summary>Null when there is more than any client has to say, in this request or in all of its address.</summary>
    private static async Task<string?> ReadText(HttpContext http, HeldBytes.Holding request)
    {
        var bytes = new MemoryStream();
        var block = new byte[16 << 10];
        while (await http.Request.Body.ReadAsync(block, http.RequestAborted) is > 0 and var length)
        {
            if (bytes.Length + length > LargestBody || request.IsAddressFull)
                return null;
            request.Add(length);
            bytes.Write(block, 0, length);
        }
        return Encoding.UTF8.GetString(bytes.GetBuffer(), 0, (int)bytes.Length);
    }

    private static Json ReadBody(string text)
    {
        if (text.Length == 0)
            return Json.Object();
        if (Json.CountValues(text) > MostValues)
            throw Refusal.Invalid("body");
        // Stored documents are sent back inside lists and envelopes; one at the parser's own limit would break them
        // all.
        const int MaxDepth = 64;
        if (!Json.TryParse(text, out var body) || !body.IsObject || Depth(body) > MaxDepth)
            throw Refusal.Invalid("body");
        return body;
    }

    private static int Depth(Json node) => 1 + node.Select(Depth).DefaultIfEmpty().Max();

    private static Json Envelope(int status, string message, Json result) =>
        Json.Object().With("status", status).With("message", message).With("result", result);
}

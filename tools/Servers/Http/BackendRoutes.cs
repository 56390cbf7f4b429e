namespace Hexmarch.Servers;

using Hexmarch.Backend;
using Kiv.Ashwyrm;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

/// <summary>
/// Adds endpoints of the account backend. A route is written "METHOD /path", and every request must be signed.
/// </summary>
public sealed class BackendRoutes(IEndpointRouteBuilder app, DevelopmentServer server)
{
    /// <summary>An endpoint that needs no login.</summary>
    public void Open(string route, Func<Call, Json> handle) => Map(route, Call.Answer(server, Signed(handle)));

    /// <summary>
    /// A login has no transaction around it: what it writes down must not undo it when the disk is full.
    /// </summary>
    public void Login(string route, Func<Call, Json> handle) =>
        Map(route, Call.AnswerAlone(server, server.Turns, Signed(handle)));

    /// <summary>The same with a password, which takes 70 ms to hash.</summary>
    public void SlowLogin(string route, Func<Call, Json> handle) =>
        Map(route, Call.AnswerAlone(server, server.SlowTurns, Signed(handle)));

    /// <summary>An endpoint for the player whose login token is in the header "token".</summary>
    public void Player(string route, Func<Call, Account, Json> handle) =>
        Open(route, call => handle(call, PlayerOf(call.Header("token"))));

    /// <summary>
    /// The same without a transaction around it, for one that reads large documents or waits for the centre's lock. Others
    /// may use the database meanwhile.
    /// </summary>
    public void PlayerAlone(string route, Func<Call, Account, Json> handle) =>
        Login(route, call => handle(call, PlayerOf(call.Header("token"))));

    /// <summary>The same for what other players have published, which may have megabytes.</summary>
    public void Browse(string route, Func<Call, Account, Json> handle) =>
        SlowLogin(route, call => handle(call, PlayerOf(call.Header("token"))));

    /// <summary>The same for a change, whose result is true.</summary>
    public void Change(string route, Action<Call, Account> change) =>
        Player(
            route,
            (call, player) =>
            {
                change(call, player);
                return true;
            }
        );

    public Account PlayerOf(string? loginToken) =>
        server.Accounts.FindByToken(TokenKind.Login, loginToken) ?? throw Refusal.AuthError();

    private void Map(string route, RequestDelegate answer)
    {
        var parts = route.Split(' ');
        app.MapMethods(ServerAddress.ApiPath + parts[1], [parts[0]], answer);
    }

    private Func<Call, Json> Signed(Func<Call, Json> handle) =>
        call =>
        {
            CheckSignature(call);
            return handle(call);
        };

    private void CheckSignature(Call call)
    {
        var settings = server.Options.Settings;
        if (!Secrets.AreEqual(call.Header("sign"), Api.Sign(settings.AppKey, settings.AppSecret, call.Header("noise"))))
            throw new Refusal("SIGN_ERROR");
    }
}

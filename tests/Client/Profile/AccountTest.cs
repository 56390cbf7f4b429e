namespace Hexmarch.Tests.Profile;

using System.Net;
using Hexmarch.Servers;
using Kiv;
using Kiv.Ashwyrm;
using Microsoft.AspNetCore.Http;
using project.core.request;

/// <summary>A new player with an account at the development servers.</summary>
public abstract class AccountTest : ProfileTest
{
    private readonly ServerConnection _connection;

    protected AccountTest()
    {
        var options = new ServerOptions(Folder.At("server"))
        {
            Listen = new(IPAddress.Loopback, FreePort.Find()),
            Intercept = Serve,
        };
        Server = DevelopmentServer.Start(options);
        Profile.OnInit();
        _connection = new(Server.Address);
        LogInOn("first device", token: null);
    }

    protected DevelopmentServer Server { get; set; }

    protected static ICoreApi Account => CoreRequest.CoreApi;

    public override void Dispose()
    {
        _connection.Dispose();
        Profile.OnDestroy();
        Server.Dispose();
        base.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Sees every request before the servers do.</summary>
    protected virtual Task Serve(HttpContext http, RequestDelegate servers) => servers(http);

    /// <summary>
    /// The steps of the login screen, on a device with an empty data folder. Without a token it makes a guest account.
    /// </summary>
    protected void LogInOn(string device, string? token)
    {
        Machine.DataFolder = Folder.At(device);
        CacheTools.LoadData();
        var player = Read(done =>
            _ = token is null
                ? Ashwyrm.Guest(done, error => done(error))
                : Ashwyrm.Token(token, done, error => done(error))
        );
        Assert.True(Auth.IsLogin(), $"{player}");
        CacheTools.LoadPlayer(Auth.UserId);
        Account.LoadUserData(ServerCopy());
        Profile.Login(player);
    }

    /// <summary>The login screen lets nobody in without it: the player tries again.</summary>
    protected static Json ServerCopy()
    {
        const int Tries = 10;
        for (var tries = 0; tries < Tries; tries++)
        {
            var (copy, error) = Answer<(Json, string?)>(done =>
                Account.GetFullUserData((data, failure) => done((data, failure)))
            );
            if (error == "")
                return copy;
        }
        throw new InvalidOperationException("the servers do not send the profile");
    }
}

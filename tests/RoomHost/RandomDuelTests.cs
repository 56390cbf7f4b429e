namespace Hexmarch.Tests;

using global::Game.ClientServer;
using Hexmarch.Engine;
using Kiv.ClientServer;
using Kiv.Halvex.Network;

/// <summary>
/// Ranked duels side by side, while lines break, games die, and the server and its room host are away. Whoever comes back in time plays
/// on, and both players read the same result.
/// </summary>
public sealed class RandomDuelTests : NetworkTest
{
    private const int Duels = 40;

    /// <summary>Seconds for which something happens.</summary>
    private const int Troubles = 100;

    private readonly FastTime _time = new(speed: 5);
    private readonly RestlessServer _server;
    private readonly Line _line;
    private readonly Vorlan _host = new();
    private readonly List<DuelPlayer> _players = [];
    private DateTimeOffset _steppedAt;

    public RandomDuelTests()
    {
        var folder = Own(new DataFolder());
        _server = Own(new RestlessServer(new(folder.At("servers")) { Time = _time }));
        _line = Own(new Line(_server.Server.EndPoint.Port));
        HostSetUp.Begin(() => new ServerGameCore());
        AtEnd(Stage.End);
        AtEnd(ServiceRoomManager.Instance.Clear);
        AtEnd(() => _players.ForEach(player => player.Dispose()));
        ConnectHost();
        _steppedAt = _time.GetUtcNow();
        Pumps.Add(Step);
    }

    [LongFact]
    public void WhoeverComesBackInTimePlaysOnAndBothReadTheSameResult()
    {
        var seed = int.Parse(Environment.GetEnvironmentVariable("HEXMARCH_ROOMS") ?? "1");
        var random = new Random(seed);
        while (_players.Count < 2 * Duels)
        {
            DuelPlayer[] pair = [new(_server, _time), new(_server, _time)];
            _players.AddRange(pair);
            Until(() => pair.All(player => player.IsMatched));
        }
        Until(() => _players.TrueForAll(player => player.Frame > 0));
        var start = _time.GetUtcNow();
        var troubles = Enumerable
            .Range(0, Troubles)
            .SelectMany(second => _players.Where(_ => random.Next(40) == 0).Select(player => (second, player)))
            .ToList();
        foreach (var (second, player) in troubles)
        {
            Until(() => (_time.GetUtcNow() - start).TotalSeconds > second);
            if (second is 30)
                _server.StandStill(16);
            player.Trouble(random);
        }
        _line.Cut();
        var cutAt = _time.GetUtcNow();
        Until(() => (_time.GetUtcNow() - cutAt).TotalSeconds > 12);
        _line.Mend();
        var frames = _players.ConvertAll(player => player.Frame);
        Until(() => _players.Index().All(entry => entry.Item.Frame > frames[entry.Index] + 50));
        _players.Where((_, index) => index % 2 == 0).ToList().ForEach(player => player.GiveUp());
        Until(() => _players.TrueForAll(player => player.Result is not null || player.Error is not null));
        Assert.All(_players, player => Assert.Null(player.Error));
        Assert.All(_players.Chunk(2), pair => Assert.Equal(pair[0].Result, pair[1].Result));
    }

    private void ConnectHost()
    {
        _host.LocalTimestamp = () => _time.GetUtcNow().ToUnixTimeMilliseconds();
        _host.SetApp("hexmarch", "1", "");
        _host.SwitchConnect($"ws://127.0.0.1:{_line.Port}");
        var connection = new NetworkListener();
        connection.OnReconnectEvent += success => _ = success || _host.Reconnect();
        _host.listener = connection;
        connection.Add(_host);
        var proxy = ClientServerVorlanRoomService.Listener.Attach(_host, ServiceNumber.Rooms);
        proxy.Auth(_server.Server.Tokens.IssueHost(new("quarn", 1)));
        proxy.Join();
        AtEnd(_host.Close);
    }

    private void Step()
    {
        var now = _time.GetUtcNow();
        var seconds = (float)(now - _steppedAt).TotalSeconds;
        if (seconds < 0.02)
            return;
        _steppedAt = now;
        _host.Refresh();
        _host.ReadQueue();
        ClientServerVorlanRoomService.Tick();
        if (ClientServerVorlanRoomService.IsHeard)
            ServiceRoomManager.Instance.UpdateAll(seconds);
        _host.WriteQueue();
        if (_host.IsConnected && _host.LocalTimestamp() - _host.LastPingTimestamp > 1000)
            _host.Ping(false);
        _players.ForEach(player => player.Step(seconds));
    }
}

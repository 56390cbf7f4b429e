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
    private const int Troubles = 100,
        ServerHangsAt = 30,
        HostIsAwayAt = 60;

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
        _steppedAt = _time.GetUtcNow();
        Pumps.Add(Step);
        ConnectHost();
    }

    [LongFact]
    public void WhoeverComesBackInTimePlaysOnAndBothReadTheSameResult()
    {
        var random = new Random(int.Parse(Environment.GetEnvironmentVariable("HEXMARCH_ROOMS") ?? "1"));
        while (_players.Count < 2 * Duels)
        {
            DuelPlayer[] pair = [new(_server, _time), new(_server, _time)];
            _players.AddRange(pair);
            Until(() => pair.All(player => player.IsMatched || player.IsRefused));
            // On a busy machine a line may break before the match has begun. Then the other one plays against a computer.
            if (pair.Any(player => player.IsRefused))
            {
                _players.RemoveAll(pair.Contains);
                Array.ForEach(pair, player => player.Dispose());
            }
        }
        Until(() => _players.TrueForAll(player => player.Frame > 0));
        var start = _time.GetUtcNow();
        for (var second = 0; second < Troubles; second++)
        {
            Until(() => (_time.GetUtcNow() - start).TotalSeconds > second);
            foreach (var player in _players.Where(_ => random.Next(40) == 0))
                player.Trouble(random);
            if (second == ServerHangsAt)
                _server.StandStill(16);
            else if (second == HostIsAwayAt)
                _line.Cut();
            else if (second == HostIsAwayAt + 12)
                _line.Mend();
        }
        var frames = _players.ConvertAll(player => player.Frame);
        Until(() => _players.Index().All(entry => entry.Item.HasEnded || entry.Item.Frame > frames[entry.Index] + 50));
        Assert.All(_players, player => Assert.False(player.HasEnded, $"{player.Result}{player.Error}"));

        foreach (var pair in _players.Chunk(2))
            pair[random.Next(2)].GiveUp();
        Until(() => _players.TrueForAll(player => player.HasEnded));
        Assert.All(_players.Chunk(2), pair => Assert.Equal(pair[0].Result, pair[1].Result));
        Assert.All(_players, player => Assert.Null(player.Error));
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
        Until(() => _host.IsConnected && !proxy.waitAuth);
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

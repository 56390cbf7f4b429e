/*
 * Sends map operations, schedules and tasks through a real client connection to a scripted server
 * and compares what arrives there as text. Connect plays the server's side of the handshake until
 * the cooperation channel is open. The test then fires one request from each kind of builder,
 * collects messages until three requests are in, and RequestsIn unpacks them for the comparison.
 */
namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.MapData;
using static Hexmarch.Tests.OnlineShellTest;
using Client = Kiv.Halvex.Client;
using PacketType = Kiv.Halvex.Network.DataType;

public sealed class ExecutorTests : ShellTest
{
    private const byte Cooperation = 4;

    [Fact]
    public void OperationsSchedulesAndTasksReachTheGameServer()
    {
        using var server = new ScriptedServer();
        using var hub = new OnlineHub(server.Port);
        Connect(server);
        var map = new StandardExecutor { CurrentMapNoId = "m1" };
        var town = new BaseData(new(1), "ash");

        var check = map.C().And(new(1), "ash").Exist();
        map.O().From(town).Update(town).ClearEvent(2).Operate(map.Delay(1.5f), check);
        map.S().Bind(town, "tax", time: 50, param: ["p"], delay: 3).Query(new(1, 2, 3, null)).Schedule();
        map.T().One(4, new TaskDemo()).Callback(() => { }).Task(time: 9);

        List<string> requests = [];
        // One message is taken per poll. A message may hold several requests or none, so the wait
        // goes by the requests found.
        Until(() =>
        {
            if (server.Received.TryDequeue(out var message))
                requests.AddRange(RequestsIn(ScriptedServer.Decode(message)));
            return requests.Count == 3;
        });
        CooperateConnect.Disconnect();
        // The id of the callback is made at run time, so it is read from the static map and put
        // into the expected text. The map is cleared because it outlives the test.
        var taskId = Assert.Single(TaskBuilder.CallbackMap.Keys);
        TaskBuilder.CallbackMap.Clear();
        string[] expected =
        [
            "[3 m1 <[1 ash]> C0 <[[[[1 ash] [[1 '' 0 nil]]]]]> <[[2 <[nil [1 ash] [['' 0 2 36]] nil []]>]]> 1500 C0]",
            "[9 m1 C0 <[1 ash]> tax 6 50 <[1 2 3 nil]> [p] 3]",
            $"[13 m1 C0 4 9 C0 nil {taskId}]",
        ];
        Assert.Equal(expected, requests);
    }

    private static void Connect(ScriptedServer server)
    {
        Client.Connect();
        // The script must answer in step: the greeting goes out only after the client has spoken,
        // and the cooperation channel is accepted only once the root channel is connected.
        Until(() => !server.Received.IsEmpty);
        server.Send([0, 1, (byte)'S']);
        Until(() => Client.Connected);
        AuthConnect.App(null);
        Accept([]);
        Until(() => Client.Of(0).IsConnected);
        CooperateConnect.Connect(null, null, null, null);
        Accept([Cooperation]);
        Until(() => Client.Of(Cooperation).IsConnected);

        void Accept(byte[] path) =>
            server.Send(GameSession.PacketsCode, [new object?[] { PacketType.Connect, 0, path, null }]);
    }

    private static IEnumerable<string> RequestsIn(Frame frame)
    {
        // A frame with another code is treated as an empty list and yields no requests.
        var packets = Pack.Read(frame.Code == GameSession.PacketsCode ? frame.Body : Pack.Write([]));
        return Enumerable
            .Range(0, packets.Count)
            .Select(packets.List)
            .Where(packet => packet.Kind<PacketType>(0) == PacketType.Event && packet.Bytes(2) is [Cooperation])
            .Select(packet => RuleTests.Show(packet[3]));
    }
}

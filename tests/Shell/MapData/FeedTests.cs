/*
 * Follows a MapView while the shared map feeds it the nodes near the area it looks at. The
 * constructor places four nodes, connects, switches to the map, sets level and area and joins, so
 * every test starts with "farm mill" shown. Tests then move nodes or the area through Place and
 * LookAt, and Expect polls until the view shows the wanted ids from left to right.
 */
namespace Hexmarch.Tests;

using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.MapData;

/// <summary>A view of a shared map, fed by the development centre. Its blocks are 16 cells wide at level 1.</summary>
public sealed class FeedTests : OnlineShellTest
{
    private const string Map = "world";

    private readonly MapView _view = new();

    public FeedTests()
    {
        Place("mill", 3, 3);
        Place("farm", -5, 2);
        Place("mine", 20, 3);
        Place("fort", 40, 3);
        CooperateConnect.SetChess(_view);
        Assert.True(Answer<bool>(done => CooperateConnect.Connect(null, _view, null, done)));
        Assert.Equal(
            MapStatus.Success,
            Answer<MapStatus>(done => CooperateConnect.SwitchMap(Map, false, (status, _, _) => done(status)))
        );
        CooperateConnect.ChangeLevel(1);
        LookAt(0, 4);
        CooperateConnect.Join();
        Expect("farm mill");
    }

    [Fact]
    public void NodesComeGoAndChangePlacesAsTheAreaMoves()
    {
        // The area spans x from 13 to 19 and touches the blocks 0 to 15 and 16 to 31. That keeps
        // mill at 3, brings mine at 20 and drops farm at -5.
        LookAt(16, 4);
        Expect("mill mine");
        Place("mill", 25, 3);
        Expect("mine mill");
        Place("mine", 100, 3);
        Expect("mill");
        Place("farm", 1, 1);
        Expect("farm mill");
        // Now 30 to 36 is in view, so the blocks from 16 to 47 are fed: mill at 25 and fort at 40
        // are in, farm at 1 is out.
        LookAt(33, 4);
        Expect("mill fort");

        CooperateConnect.ChangeLevel(2);
        // At level 2 a block is 32 cells wide. The area from 31 to 37 reaches the blocks 0 to 31
        // and 32 to 63, which brings back farm at 1.
        LookAt(34, 4);
        Expect("farm mill fort");
        LookAt(110, 4);
        Expect("mine");
    }

    [Fact]
    public void AfterABrokenLineTheAreaIsFedAgain()
    {
        ConnectManager.SimulateDisconnect();
        // Waiting for the clearing matters: farm and mill can then be shown again only if the feed
        // creates them anew.
        Until(() => _view.Clears == 2);
        Place("mine", 5, 5);
        Expect("farm mill mine");
    }

    [Fact]
    public void AListenerThatThrowsCostsOneNode()
    {
        Place("cursed", 17, 3);
        Place("well", 30, 3);
        // The block from 16 to 31 holds cursed, mine and well; the listener throws for the first,
        // and the other two must still arrive.
        LookAt(24, 4);
        Expect("mine well");
        Errors.Expect("no model for cursed");
    }

    public override void Dispose()
    {
        // The connection and its level are static state, so they are put back before the base
        // class tears down the rest.
        CooperateConnect.Disconnect();
        CooperateConnect.ChangeLevel(0);
        base.Dispose();
    }

    private void Place(string id, int x, int y) => SharedMaps.Place(Map, id, type: 1, new(x, y));

    private void LookAt(int x, int y) => _view.ListenerNode(new(x, y), width: 6, height: 6);

    private void Expect(string fromLeftToRight) => Until(() => _view.Shown == fromLeftToRight, fromLeftToRight);

    private sealed class MapView() : Render(0, null), ChessDataListener
    {
        private readonly System.Collections.Concurrent.ConcurrentDictionary<object, Vector2Int> _nodes = [];

        public int Clears { get; private set; }
        public string Shown =>
            string.Join(' ', _nodes.ToArray().OrderBy(node => node.Value.X).Select(node => node.Key));

        public void OnCreateData(ChessSingleData data) =>
            _nodes[data.Id!] = data.Id is "cursed"
                ? throw new KeyNotFoundException("no model for cursed")
                : data.Data.Position;

        public void OnMoveData(MoveData data) => _nodes[data.Id!] = data.Position;

        public void OnDestroyData(DestroyData data) => _nodes.TryRemove(data.Id!, out _);

        public void OnUpdateData(UpdateData data) { }

        public void OnSingleNode(UpdateNode data) { }

        public void OnMessage(ReceiveMessage data) { }

        protected override void Clear()
        {
            _nodes.Clear();
            Clears++;
        }
    }
}

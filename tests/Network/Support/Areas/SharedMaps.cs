namespace Hexmarch.Tests;

using System.Text;
using Core;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;

/// <summary>
/// The feed of shared maps: a client hears of the nodes in the blocks that it has registered. No rules run here, so a
/// map holds only what the code that started the server has put on it.
/// </summary>
/// <param name="locked">Runs work under the centre's lock.</param>
internal sealed class SharedMaps(Action<Action> locked) : ICentreService
{
    /// <summary>Half the side of a block at level 1, in cells.</summary>
    public const byte BlockSize = 8;

    private const int MostBlocks = 64;

    private readonly Dictionary<string, Dictionary<string, Node>> _maps = [];
    private readonly Dictionary<CentreSession, Viewer> _viewers = [];

    /// <summary>Puts a node on a map, or moves it.</summary>
    public void Place(string map, string id, byte type, Vector2Int cell) =>
        locked(() =>
        {
            if (!_maps.TryGetValue(map, out var nodes))
                _maps[map] = nodes = [];
            var before = nodes.GetValueOrDefault(id);
            var now = nodes[id] = new(id, type, cell);
            foreach (var (session, viewer) in _viewers.Where(entry => entry.Value.Map == map))
            {
                if (before is not null && viewer.Sees(before))
                    Tell(session, [viewer.Sees(now) ? now.MovedFrom(before) : before.Destroyed()]);
                else if (viewer.Sees(now))
                    Tell(session, [now.Created()]);
            }
        });

    public void Receive(CentreSession sender, int what, byte[] body)
    {
        var fields = Pack.Read(body);
        var viewer = _viewers.GetValueOrDefault(sender) ?? new("", Level: 1, []);
        switch ((ChessEvent)what)
        {
            case ChessEvent.SwitchMap when fields.Id(0) is { Length: > 0 } map:
                _viewers[sender] = viewer with { Map = map, Blocks = [] };
                sender.Send(Service.MapNodes.Frame(ChessEvent.OnSwitchMap, Encoding.UTF8.GetBytes(map)));
                break;
            case ChessEvent.SwitchLevel:
                var level = (byte)fields.Number(0);
                Change(sender, viewer, viewer with { Level = level, Blocks = [] });
                sender.Send(Service.MapNodes.Frame(ChessEvent.OnSwitchLevel, [level]));
                break;
            case ChessEvent.Register when viewer.Blocks.Count < MostBlocks:
                Change(sender, viewer, viewer with { Blocks = [.. viewer.Blocks, Block()] });
                break;
            case ChessEvent.UnRegister:
                Change(sender, viewer, viewer with { Blocks = [.. viewer.Blocks.Except([Block()])] });
                break;
            default:
                throw new InvalidDataException($"map event {what} is refused");
        }

        Vector2Int Block() => SerializeByte.Byte2Vector(fields.Bytes(0));
    }

    public void Forget(IReadOnlyCollection<CentreSession> sessions)
    {
        foreach (var session in sessions)
            _viewers.Remove(session);
    }

    /// <summary>Drops the nodes that go out of sight, and delivers those that come into it.</summary>
    private void Change(CentreSession session, Viewer before, Viewer now)
    {
        _viewers[session] = now;
        if (!_maps.TryGetValue(now.Map, out var nodes))
            return;
        var changed = nodes.Values.Where(node => before.Sees(node) != now.Sees(node));
        Tell(session, [.. changed.Select(node => now.Sees(node) ? node.Created() : node.Destroyed())]);
    }

    private static void Tell(CentreSession session, object?[] notices)
    {
        if (notices.Length > 0)
            session.Send(Service.MapNodes.Frame(ChessEvent.OnNotice, Pack.Write(notices)));
    }

    private sealed record Viewer(string Map, byte Level, HashSet<Vector2Int> Blocks)
    {
        public bool Sees(Node node) => Blocks.Any(block => Holds(block.X, node.Cell.X) && Holds(block.Y, node.Cell.Y));

        private bool Holds(long centre, int cell) =>
            cell >= centre - Level * BlockSize && cell < centre + Level * BlockSize;
    }

    private sealed record Node(string Id, byte Type, Vector2Int Cell)
    {
        private const int Range = 0;

        private byte[] Position => SerializeByte.Vector2Byte(Cell);

        public object[] Created() =>
            Entry(
                ChessNotice.OnCreateData,
                [Type, Id, new object?[] { Range, Position, null, null, null, null, null, null }]
            );

        public object[] MovedFrom(Node before) =>
            Entry(ChessNotice.OnMoveData, [Range, Type, Id, null, before.Position, Position]);

        public object[] Destroyed() => Entry(ChessNotice.OnDestroyData, [Range, Type, Id, Position]);

        private static object[] Entry(ChessNotice notice, object?[] record) => [notice, Pack.Write(record)];
    }
}

namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>A graph node whose edges are added by hand. An edge costs its Manhattan distance.</summary>
public class LinkNode : Node
{
    public int _Status;
    public Vector2Int _Point;
    public readonly List<Edge> _Connections = [];

    public virtual List<Edge> Connections() => _Connections;

    public virtual Vector2Int Point() => _Point;

    public virtual int Status() => _Status;

    public virtual double Distance(Node end)
    {
        var (dx, dy) = ((double)_Point.X - end.Point().X, (double)_Point.Y - end.Point().Y);
        return Math.Sqrt(dx * dx + dy * dy);
    }

    public void ConnectedNode(LinkNode node, int cost, int status) => _Connections.Add(new(node, cost, status));

    /// <summary>
    /// One-way links to all of them, then the cheapest edges first. Links that are there already come twice.
    /// </summary>
    public void ConnectSimplex(IEnumerable<LinkNode> nodes, int status)
    {
        _Connections.AddRange(WaysTo(nodes, status));
        StableSort.Sort(_Connections, ByCost);
    }

    /// <summary>Links in both directions, where there are none yet.</summary>
    public void ConnectDuplex(IEnumerable<LinkNode> nodes, int status)
    {
        var ways = WaysTo(nodes, status);
        StableSort.Sort(ways, ByCost);
        foreach (var way in ways)
        {
            var node = (LinkNode)way.ConnectedNode;
            if (!LeadsTo(node))
                _Connections.Add(way);
            if (!node.LeadsTo(this))
                node._Connections.Add(way with { ConnectedNode = this });
        }
    }

    /// <summary>A link to the node in any case, and one back if there is none.</summary>
    public void ConnectDuplex(LinkNode node, int status)
    {
        var way = WayTo(node, status);
        _Connections.Add(way);
        if (!node.LeadsTo(this))
            node._Connections.Add(way with { ConnectedNode = this });
    }

    public void DisconnectSimplex(LinkNode node) =>
        _Connections.RemoveAll(way => ReferenceEquals(way.ConnectedNode, node));

    public void DisconnectDuplex(IEnumerable<LinkNode> nodes)
    {
        foreach (var node in nodes)
        {
            node.DisconnectSimplex(this);
            DisconnectSimplex(node);
        }
    }

    private static int ByCost(Edge a, Edge b) => a.Cost.CompareTo(b.Cost);

    private bool LeadsTo(LinkNode node) => _Connections.Exists(way => ReferenceEquals(way.ConnectedNode, node));

    private List<Edge> WaysTo(IEnumerable<LinkNode> nodes, int status) =>
        [.. from node in nodes where node._Point != _Point select WayTo(node, status)];

    private Edge WayTo(LinkNode node, int status) =>
        new(node, Math.Abs(_Point.X - node._Point.X) + Math.Abs(_Point.Y - node._Point.Y), status);
}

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
    /// Adds one-way edges to all of the nodes and sorts the edges by cost. Existing edges are duplicated.
    /// </summary>
    public void ConnectSimplex(IEnumerable<LinkNode> nodes, int status)
    {
        _Connections.AddRange(EdgesTo(nodes, status));
        StableSort.Sort(_Connections, ByCost);
    }

    /// <summary>Adds the missing edges in both directions.</summary>
    public void ConnectDuplex(IEnumerable<LinkNode> nodes, int status)
    {
        var edges = EdgesTo(nodes, status);
        StableSort.Sort(edges, ByCost);
        foreach (var edge in edges)
        {
            var node = (LinkNode)edge.ConnectedNode;
            if (!HasEdgeTo(node))
                _Connections.Add(edge);
            if (!node.HasEdgeTo(this))
                node._Connections.Add(edge with { ConnectedNode = this });
        }
    }

    /// <summary>Always adds an edge to the node, and one back if there is none.</summary>
    public void ConnectDuplex(LinkNode node, int status)
    {
        var edge = EdgeTo(node, status);
        _Connections.Add(edge);
        if (!node.HasEdgeTo(this))
            node._Connections.Add(edge with { ConnectedNode = this });
    }

    public void DisconnectSimplex(LinkNode node) =>
        _Connections.RemoveAll(edge => ReferenceEquals(edge.ConnectedNode, node));

    public void DisconnectDuplex(IEnumerable<LinkNode> nodes)
    {
        foreach (var node in nodes)
        {
            node.DisconnectSimplex(this);
            DisconnectSimplex(node);
        }
    }

    private static int ByCost(Edge a, Edge b) => a.Cost.CompareTo(b.Cost);

    private bool HasEdgeTo(LinkNode node) => _Connections.Exists(edge => ReferenceEquals(edge.ConnectedNode, node));

    private List<Edge> EdgesTo(IEnumerable<LinkNode> nodes, int status) =>
        [.. from node in nodes where node._Point != _Point select EdgeTo(node, status)];

    private Edge EdgeTo(LinkNode node, int status) =>
        new(node, Math.Abs(_Point.X - node._Point.X) + Math.Abs(_Point.Y - node._Point.Y), status);
}

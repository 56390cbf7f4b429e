namespace Kiv;

using System.Globalization;
using System.Text;
using Hexmarch;
using Kind = BuildWall.Kind;

// Every wall cell's shape and angle follow from its neighbours. The cells that hang together are put into the order of
// one chain, and each cell looks at the one before it and the one after it. What that chain leaves out branches off it, and
// the cell from which a branch starts shows a fork.
public sealed partial class MapWalls
{
    /// <summary>What <see cref="Bend"/> answers for a sharp corner and for no corner; 2 is a wide one.</summary>
    private const int SharpBend = 1,
        NoBend = 3;

    /// <summary>Derives all walls anew, so that a map looks the same before it is saved and after it is loaded.</summary>
    public void RebuildWalls()
    {
        var dump = LogTools.debug && LogTools.settings.info ? new WallDump() : null;
        var seen = new HashSet<Vector2Int>();
        foreach (var start in _walls.Keys.Where(cell => !seen.Contains(cell)))
        {
            var component = ComponentOf(start, seen);
            var (chain, isLoop) = OrderComponent(component);
            dump?.Chains.Add($"  分量({chain.Count}) loop={isLoop} 链: {string.Join(" → ", chain)}");

            var links = LinkComponent(component, chain, isLoop);
            foreach (var (cell, link) in links)
                OrientWall(cell, link, dump);
        }
        if (dump is not null && _walls.Count > 0)
            DumpWalls(dump);
    }

    private List<Vector2Int> WallNeighbors(Vector2Int cell) => [.. Around(cell).Where(IsWall)];

    private List<Vector2Int> ComponentOf(Vector2Int start, HashSet<Vector2Int> seen)
    {
        List<Vector2Int> component = [start];
        seen.Add(start);
        for (var i = 0; i < component.Count; i++)
            component.AddRange(WallNeighbors(component[i]).Where(seen.Add));
        return component;
    }

    /// <summary>Walks from an end, or clockwise round a ring. At a fork it takes one branch.</summary>
    private (List<Vector2Int> Chain, bool IsLoop) OrderComponent(List<Vector2Int> component)
    {
        if (component.Count < 2)
            return (component, false);
        var end = component.FindIndex(cell => WallNeighbors(cell).Count == 1);
        var chain = Walk(component[Math.Max(0, end)], visited: []);
        // A thick wall has no end either, but its walk need not come back.
        var isLoop = end < 0 && DirIndex(chain[^1], chain[0]) >= 0;
        if (isLoop && chain.Count > 2 && !IsClockwise(chain))
            chain.Reverse();
        return (chain, isLoop);
    }

    private List<Vector2Int> Walk(Vector2Int start, HashSet<Vector2Int> visited)
    {
        List<Vector2Int> chain = [start];
        visited.Add(start);
        while (WallNeighbors(chain[^1]).FindAll(cell => !visited.Contains(cell)) is { Count: > 0 } candidates)
        {
            var next = candidates
                .OrderByDescending(cell => WereDrawnInTurn(chain[^1], cell))
                .ThenBy(cell => WallNeighbors(cell).Count(visited.Contains))
                .ThenBy(cell => WallNeighbors(cell).Count)
                .First();
            chain.Add(next);
            visited.Add(next);
        }
        return chain;
    }

    /// <summary>A wall keeps the course of its stroke, also when another one is drawn beside it.</summary>
    private bool WereDrawnInTurn(Vector2Int a, Vector2Int b) => Math.Abs(_walls.IndexOf(a) - _walls.IndexOf(b)) == 1;

    /// <summary>Links every cell of a component to those that its wall runs to, so that no gap is left.</summary>
    private OrderedDictionary<Vector2Int, Link> LinkComponent(
        List<Vector2Int> component,
        List<Vector2Int> chain,
        bool isLoop
    )
    {
        var links = new OrderedDictionary<Vector2Int, Link>();
        var visited = chain.ToHashSet();
        AddChain(chain, before: isLoop ? chain[^1] : null, after: isLoop ? chain[0] : null);
        // A stroke is followed to both of its ends before the next one is joined.
        var followed = 0;
        var joined = 0;
        while (links.Count < component.Count)
        {
            var isFollowing = followed < links.Count;
            var root = links.GetAt(isFollowing ? followed : joined).Key;
            var starts = WallNeighbors(root)
                .FindAll(cell => !visited.Contains(cell) && (!isFollowing || WereDrawnInTurn(root, cell)));
            // A gate has no fork, so its branch starts from the wall beside it.
            if (IsGate(root))
                starts.RemoveAll(cell => WallNeighbors(cell).Any(wall => visited.Contains(wall) && !IsGate(wall)));
            if (starts is [var start, ..])
            {
                links[root].Branches.Add(start);
                AddChain(Walk(start, visited), before: root, after: null);
            }
            else if (isFollowing)
            {
                followed++;
            }
            else
            {
                joined++;
            }
        }
        foreach (var (cell, link) in links.Where(pair => pair.Value is { Previous: not null, Next: null }))
            JoinEnd(cell, link, links);
        return links;

        void AddChain(List<Vector2Int> cells, Vector2Int? before, Vector2Int? after)
        {
            for (var i = 0; i < cells.Count; i++)
            {
                links[cells[i]] = new()
                {
                    Previous = i > 0 ? cells[i - 1] : before,
                    Next = i + 1 < cells.Count ? cells[i + 1] : after,
                };
            }
        }
    }

    /// <summary>A chain that ends at a wall joins it, as straight ahead as it can.</summary>
    private void JoinEnd(Vector2Int end, Link link, OrderedDictionary<Vector2Int, Link> links)
    {
        var previous = link.Previous!.Value;
        var ahead = WallNeighbors(end).FindAll(cell => Bend(previous, end, cell) > SharpBend && !IsGate(cell));
        if (link.Branches.Count > 0 || ahead.Count == 0)
            return;
        var met = ahead.MaxBy(cell => Bend(previous, end, cell));
        link.Next = met;
        links[met].Branches.Add(end);
    }

    private static bool IsClockwise(List<Vector2Int> chain)
    {
        var area = 0f;
        for (var i = 0; i < chain.Count; i++)
        {
            var a = Cells.Centre(chain[i]);
            var b = Cells.Centre(chain[(i + 1) % chain.Count]);
            area += a.X * b.Z - a.Z * b.X;
        }
        return area < 0;
    }

    private void OrientWall(Vector2Int cell, Link link, WallDump? dump)
    {
        List<Vector2Int> arms = [.. new[] { link.Previous, link.Next }.OfType<Vector2Int>(), .. link.Branches];
        if (arms.Count > 2 && !IsGate(cell))
        {
            dump?.Decisions[cell] = $"Fork nbs={string.Join(',', arms)}";
            (draft.ItemAt(cell) as BuildWall)?.ShowFork(arms.Select(arm => WAngle(cell, arm)));
            return;
        }

        // A branch at the end of a chain continues it.
        var previous = link.Previous ?? (link.Branches.Count > 0 ? link.Branches[0] : null);
        var next = link.Next ?? (link.Branches.Count > 0 ? link.Branches[0] : null);
        // The only corner gate is an outer one, and an inner corner is that from the other side.
        if (IsGate(cell) && previous is { } back && next is { } ahead && KindOf(back, cell, ahead) == Kind.LargeInner)
            (previous, next) = (next, previous);

        var (kind, angle) = (previous, next) switch
        {
            ({ } before, { } after) => (KindOf(before, cell, after), WAngle(cell, after)),
            ({ } before, null) => (Kind.Straight, WAngle(before, cell)),
            (null, { } after) => (Kind.Straight, WAngle(cell, after)),
            _ => (Kind.Straight, 0),
        };
        dump?.Decisions[cell] =
            $"{kind} ang={angle} gate={IsGate(cell)} flip={_walls[cell]} "
            + $"prev={previous?.ToString() ?? "-"} next={next?.ToString() ?? "-"} {Describe(previous, cell, next)}";
        Show(cell, kind, angle);
    }

    private void Show(Vector2Int cell, Kind kind, int angle)
    {
        (draft.ItemAt(cell) as BuildWall)?.Show(kind, angle, IsGate(cell));
        if (IsGate(cell))
            UpdateGateElement(cell, kind);
    }

    private Kind KindOf(Vector2Int previous, Vector2Int cell, Vector2Int next) =>
        (Bend(previous, cell, next), IsInner(previous, cell, next)) switch
        {
            (NoBend, _) => Kind.Straight,
            (SharpBend, true) => Kind.SmallInner,
            (SharpBend, false) => Kind.SmallOuter,
            (_, true) => Kind.LargeInner,
            (_, false) => Kind.LargeOuter,
        };

    /// <summary>How many sides of the cell lie between the two that the wall passes through.</summary>
    private static int Bend(Vector2Int previous, Vector2Int cell, Vector2Int next)
    {
        var back = DirIndex(cell, previous);
        var ahead = DirIndex(cell, next);
        if (back < 0 || ahead < 0)
            return NoBend;
        var apart = Math.Abs(back - ahead);
        return Math.Min(apart, WallDirs.Length - apart);
    }

    private bool IsInner(Vector2Int previous, Vector2Int cell, Vector2Int next) =>
        Cross(previous, cell, next) > 0 != _walls[cell];

    /// <summary>Above 0 where the wall turns left.</summary>
    private static float Cross(Vector2Int previous, Vector2Int cell, Vector2Int next)
    {
        var from = Cells.Centre(cell) - Cells.Centre(previous);
        var to = Cells.Centre(next) - Cells.Centre(cell);
        return from.X * to.Z - from.Z * to.X;
    }

    private static int WAngle(Vector2Int from, Vector2Int to)
    {
        var step = Cells.Centre(to) - Cells.Centre(from);
        return (int)MathF.Round(MathF.Atan2(step.X, step.Z) * Vectors.ToDegrees);
    }

    /// <summary>Why the cell has its shape, for the debug log.</summary>
    private string Describe(Vector2Int? previous, Vector2Int cell, Vector2Int? next)
    {
        if (previous is not { } before)
            return next is null ? "孤立" : "起点端头";
        if (next is not { } after)
            return "末端端头";
        var bend = Bend(before, cell, after);
        if (bend == NoBend)
            return "ring=3(直)";
        var sides = $"di={DirIndex(cell, before)} dj={DirIndex(cell, after)}";
        var cross = Cross(before, cell, after).ToString("0.###", CultureInfo.InvariantCulture);
        return $"ring={bend} {sides} cross={cross} inner={IsInner(before, cell, after)}";
    }

    private void DumpWalls(WallDump dump)
    {
        var text = new StringBuilder($"[CastleWallDump] ===== 城墙数据 ({_walls.Count} 格) =====\n");
        text.Append($"gates({_gates.Count}): {string.Join(' ', _gates)}\n");
        text.Append($"连通分量排链:\n{string.Join('\n', dump.Chains)}\n");
        text.Append("逐格(coord | nbs | gate | flip | 决策):\n");
        foreach (var (cell, flip) in _walls)
        {
            var near = WallNeighbors(cell);
            text.Append($"  {cell} | nbs[{near.Count}]={string.Join(',', near)} | gate={IsGate(cell)} | flip={flip}");
            text.Append($" | {dump.Decisions[cell]}\n");
        }
        LogTools.Info(text.Append("[CastleWallDump] ===== end =====").ToString());
    }

    /// <summary>The cells before and after a cell in its chain, and those of other chains that meet it.</summary>
    private sealed class Link
    {
        public readonly List<Vector2Int> Branches = [];
        public Vector2Int? Previous,
            Next;
    }

    /// <summary>What a derivation decided, for the debug log.</summary>
    private sealed class WallDump
    {
        public readonly List<string> Chains = [];
        public readonly Dictionary<Vector2Int, string> Decisions = [];
    }
}

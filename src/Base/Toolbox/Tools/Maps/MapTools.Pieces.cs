/*
 * Offers two ways to build a map. Random2 drops each piece at a random spot and pulls it to its
 * nearest neighbour. Random grows a connected map: GenerateMap adds neighbours as pending blocks,
 * LinkMap tries to place one together with the next neighbour, and Attach places those left over.
 * MapIndex is a struct, so a changed piece must be written back, but its link list is shared by
 * the copies. Both ways freeze the group with Switch first, because Size and Find read the array
 * it fills.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>Assembles a map from prefabricated pieces, side by side or joined at their corners.</summary>
public static partial class MapTools
{
    private const int AllQuadrants = Quadrant.LT | Quadrant.RT | Quadrant.LB | Quadrant.RB;

    /// <summary>Places pieces at random positions and moves each until it touches its nearest neighbour.</summary>
    public static MapIndex[] Random2(MapGroup group, int number, SeededRandom random)
    {
        group.Switch();
        var r = new MapIndex[number];
        for (var i = 0; i < number; i++)
            GenerateMap2(group, random, i % 4, r, i);
        return r;
    }

    public static void GenerateMap2(MapGroup group, SeededRandom random, int quadrant, MapIndex[] r, int index)
    {
        // The order of the draws is part of the result: index, x, z, then angle. Another order
        // gives another map for the same seed.
        var piece = new MapIndex { Index = random.Next(group.Size()) };
        if (index > 0)
        {
            float x = random.Next(100);
            float z = random.Next(100);
            piece.Position = new(
                quadrant is Quadrant.RT or Quadrant.RB ? -x : x,
                0,
                quadrant is Quadrant.LB or Quadrant.RB ? -z : z
            );
        }
        SetRotation(ref piece, random.Next(360));
        group.Find(piece.Index, out var unit);
        piece.node = WorldCorners(unit, piece);
        // Stored already here because FindLatest reads the position from the array.
        r[index] = piece;
        if (index == 0)
            return;

        FindLatest(r, index, out var latest);
        // Each try moves the piece's corner nearest the neighbour's position onto the neighbour's
        // corner nearest the piece. It stops when a corner lies inside the neighbour, or after
        // five tries.
        for (var tries = 0; tries < 5 && !Collide(piece, latest); tries++)
        {
            FindLatestPoint(latest.Position, piece.node, out var own);
            FindLatestPoint(piece.Position, latest.node, out var other);
            piece.Position += other - own;
            piece.node = Array.ConvertAll(piece.node, node => node + (other - own));
        }
        PlatformLog.Info($"P:{piece.Position}, R:{piece.Angle}");
        r[index] = piece;
    }

    /// <summary>
    /// Builds connected pieces: each in turn gets a neighbour at a free corner in every quadrant. Returns fewer pieces
    /// than requested when no free corner is left.
    /// </summary>
    public static MapIndex[] Random(MapGroup group, int number, SeededRandom random)
    {
        group.Switch();
        var pieces = new List<MapIndex>(number);
        var pending = new List<MapBlock>();
        var placed = 0;
        // Index -1 makes the first piece and its neighbours; index 0 then visits the same piece
        // again.
        for (var index = -1; pieces.Count < number && index < pieces.Count; index++)
        {
            GenerateMap(group, random, AllQuadrants, pieces, index, number, pending);
            // Neighbours are worked out only from placed pieces. With placed at 5, indexes 0 to 3
            // go on collecting, and index 4 places the pending ones before index 5 is read.
            // Reaching number also leads on to the placing, so no piece stays pending.
            if (index + 1 < placed && pieces.Count < number)
                continue;
            foreach (var block in pending)
                Attach(group, pieces, block, random.Next(360));
            pending.Clear();
            placed = pieces.Count;
        }
        return [.. pieces];
    }

    /// <summary>
    /// Adds the neighbours of a piece and returns the number of pieces added. A negative index creates the first piece.
    /// </summary>
    public static int GenerateMap(
        MapGroup group,
        SeededRandom random,
        int quadrant,
        List<MapIndex> r,
        int index,
        int number,
        List<MapBlock> blocks
    )
    {
        var before = r.Count;
        if (index < 0)
        {
            var first = new MapIndex { Index = random.Next(group.Size()) };
            SetRotation(ref first, random.Next(360));
            group.Find(first.Index, out var firstUnit);
            first.node = WorldCorners(firstUnit, first);
            r.Add(first);
            index = 0;
        }
        var piece = r[index];
        group.Find(piece.Index, out var unit);
        for (var j = 0; j < unit.node.Length && r.Count < number; j++)
        {
            if (piece.link.Contains(j))
                continue;
            // Rotated but not shifted, so the quadrant is seen from the piece's own position.
            var corner = Vector3.Transform(unit.node[j], piece.Rotation);
            var side = UpdateQuadrant(quadrant, corner);
            if (side == 0)
                continue;
            // At most one neighbour per quadrant in a call: 15 without bit 4 leaves 11.
            quadrant &= ~side;
            // piece is a copy, but its link list is the stored one, so this needs no write-back.
            piece.link.Add(j);

            var neighbour = new MapIndex { Index = random.Next(group.Size()) };
            // Added before it is placed, so that LinkMap and the block can refer to it by index.
            r.Add(neighbour);
            var place = piece.Position + corner;
            // Only the newest pending block is tried. On failure it stays in the list and the
            // neighbour becomes a block of its own.
            if (blocks.Count > 0 && LinkMap(group, r, blocks[^1], r.Count - 1, (byte)side, place))
            {
                blocks.RemoveAt(blocks.Count - 1);
                continue;
            }
            group.Find(neighbour.Index, out var next);
            var link = random.Next(next.node.Length);
            var source = random.Next(next.node.Length);
            blocks.Add(MakeBlock(place, link, source, r.Count - 1, Distance(next.node[link], next.node[source])));
        }
        return r.Count - before;
    }

    /// <summary>Attaches a piece at a position so that it also joins the pending piece, and places both.</summary>
    public static bool LinkMap(MapGroup group, List<MapIndex> r, MapBlock block, int current, byte side, Vector3 place)
    {
        group.Find(r[current].Index, out var unit);
        // Nothing has changed yet when this fails, so the caller can still queue the piece.
        var reach = CanLink(block, unit, out var link, out var target);
        if (reach <= 0)
            return false;

        group.Find(r[block.index].Index, out var pending);
        // Where the source corner lies without rotation: parent link x 10, link corner x 1 and
        // source corner x 4 give x 13, a radius of 3. The angle below is measured from there to
        // the meeting point.
        var source = block.parentLink - pending.node[block.linkIndex] + pending.node[block.sourceIndex];
        var meeting = Insect(side, block.parentLink, Distance(block.parentLink, source), place, reach);

        Attach(group, r, block, Angle(block.parentLink, source, meeting));
        r[block.index].link.Add(block.sourceIndex);

        var piece = r[current];
        Transform(
            ref piece,
            place,
            unit.node[link],
            Angle(place, place - unit.node[link] + unit.node[target], meeting)
        );
        piece.node = WorldCorners(unit, piece);
        // Both corners are taken now, so GenerateMap gives them no further neighbour.
        piece.link.AddRange([link, target]);
        r[current] = piece;
        return true;
    }

    /// <summary>
    /// Finds two corners of the piece whose distance fits the pending piece. Returns that distance, or 0.
    /// </summary>
    public static float CanLink(in MapBlock first, in MapUnit second, out int link, out int target)
    {
        for (link = 0; link < second.node.Length; link++)
        {
            for (target = 1; target < second.node.Length; target++)
            {
                var distance = Distance(second.node[link], second.node[target]);
                if (link != target && distance > first.min && distance < first.max)
                    return distance;
            }
        }
        link = target = -1;
        return 0;
    }

    /// <summary>
    /// Accepts half to one and a half times the distance: 10 gives 5 to 15, both exclusive. When
    /// both corners are the same the distance is 0, and CanLink finds no fit.
    /// </summary>
    public static MapBlock MakeBlock(Vector3 tNode, int linkIndex, int sourceIndex, int index, float distance) =>
        new()
        {
            index = index,
            parentLink = tNode,
            linkIndex = linkIndex,
            sourceIndex = sourceIndex,
            min = 0.5f * distance,
            max = 1.5f * distance,
        };

    /// <summary>Rotates the piece and moves its corner onto the parent link.</summary>
    public static void Transform(ref MapIndex mapIndex, Vector3 parentLink, Vector3 link, float angle)
    {
        // The position depends on the rotation, so the rotation is set first.
        SetRotation(ref mapIndex, angle);
        mapIndex.Position = parentLink - Vector3.Transform(link, mapIndex.Rotation);
    }

    private static void Attach(MapGroup group, List<MapIndex> r, MapBlock block, float angle)
    {
        var piece = r[block.index];
        group.Find(piece.Index, out var unit);
        Transform(ref piece, block.parentLink, unit.node[block.linkIndex], angle);
        piece.node = WorldCorners(unit, piece);
        piece.link.Add(block.linkIndex);
        r[block.index] = piece;
    }

    private static void SetRotation(ref MapIndex piece, float angle)
    {
        piece.Angle = angle;
        piece.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, angle * Vectors.ToRadians);
    }

    /// <summary>
    /// Has to run again after a change of rotation or position, since node holds computed corners.
    /// </summary>
    private static Vector3[] WorldCorners(MapUnit unit, MapIndex piece) =>
        Array.ConvertAll(unit.node, node => Vector3.Transform(node, piece.Rotation) + piece.Position);
}

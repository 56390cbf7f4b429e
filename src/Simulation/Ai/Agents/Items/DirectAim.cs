namespace Game.AiScript;

using Core;
using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Turns "this, against that building" into what a command says: the building itself, or a free place on the road to
/// it.
/// </summary>
public static class DirectAim
{
    /// <summary>None where it may not be used against this building, or where no road leads there.</summary>
    public static (byte DataType, object Place)? At(Core core, GamePlayer player, DirectDefine direct, GameBuild target)
    {
        var usage = AiDirectUsageTools.Classify(direct);
        return AiDirectUsageTools.GetDataType(usage) switch
        {
            DefineType.BuildByte when direct.Means(player, target) => (DefineType.BuildByte, target.GetId()),
            DefineType.NodeByte
                when direct.ValidIdentity(player, target)
                    && FindRoadPositionForArea(core, player, target, usage, direct) is { } cell => (
                DefineType.NodeByte,
                SerializeByte.Vector2Byte(cell)
            ),
            _ => null,
        };
    }

    /// <summary>
    /// A free cell on the road between the seat and a building (or, for the seat, its neighbour): near the enemy for
    /// what hurts, near home for what helps.
    /// </summary>
    private static Vector2Int? FindRoadPositionForArea(
        Core core,
        GamePlayer player,
        GameBuild target,
        DirectUsage usage,
        DirectDefine direct
    )
    {
        if (
            player.baseBuild is not { } seat
            || core.GetModule<RoadModule>() is not { } roads
            || core.GetModule<GameLogicModule>() is not { } logic
        )
        {
            return null;
        }

        if (target == seat && seat.Builds is [var neighbour, ..])
            target = neighbour;
        var way = roads.GetRoad(roads.FindPath(seat.GetPosition(), target.GetPosition()));
        if (AiDirectUsageTools.IsEnemyOriented(usage))
            Array.Reverse(way);
        var taken = logic.BuildList.Select(build => build.GetPosition()).ToHashSet();
        foreach (var cell in way)
        {
            if (
                !taken.Contains(cell)
                && logic.BuildList.MinBy(build => HexCube.Distance(build.GetPosition(), cell)) is { } nearest
                && direct.ValidIdentity(player, nearest)
            )
            {
                return cell;
            }
        }

        return null;
    }
}

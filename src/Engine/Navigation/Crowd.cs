namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>All agents that are shown: it keeps them out of each other's way.</summary>
internal static class Crowd
{
    /// <summary>Agents look this many seconds ahead.</summary>
    private const float Foresight = 1.5f;

    /// <summary>How an agent tries to get round others: parts of its speed, and angles from its direction.</summary>
    private static readonly float[] Paces = [1, 0.6f, 0.2f];
    private static readonly float[] Turns = [0, 0.3f, -0.3f, 0.6f, -0.6f, 1, -1, 1.5f, -1.5f];

    private static readonly List<CrowdAgent> Agents = [];

    public static void Add(CrowdAgent agent) => Agents.Add(agent);

    public static void Remove(CrowdAgent agent) => Agents.Remove(agent);

    /// <summary>
    /// The direction nearest to the wanted one in which the agent runs into nobody soon, shorter where it must slow
    /// down. Two that meet both keep to their right.
    /// </summary>
    public static Vector3 Steer(CrowdAgent agent, Vector3 direction)
    {
        CrowdAgent[] others = [.. Neighbours(agent, agent.speed * Foresight)];
        if (others.Length == 0)
            return direction;
        var best = Vector3.Zero;
        var leastCost = float.MaxValue;
        foreach (var pace in Paces)
        {
            foreach (var turn in Turns)
            {
                var step = Vector3.Transform(direction, Quaternion.CreateFromAxisAngle(Vector3.UnitY, turn)) * pace;
                var cost = Vector3.Distance(step, direction) + (turn < 0 ? 0.1f : 0);
                foreach (var other in others)
                    cost += 2 * (1 - TimeToMeet(agent, other, step * agent.speed) / Foresight);
                if (cost >= leastCost)
                    continue;
                leastCost = cost;
                best = step;
            }
        }
        return best;
    }

    /// <summary>Moves a place out of all others, and tells who stands there.</summary>
    public static Vector3 KeepApart(CrowdAgent agent, Vector3 at, out CrowdAgent? standing)
    {
        standing = null;
        foreach (var other in Neighbours(agent, 0))
        {
            var offset = (at - other.SceneObject.Position) with { Y = 0 };
            var overlap = agent.radius + other.radius - offset.Length();
            if (overlap <= 0)
                continue;
            var away = offset.Normalised();
            if (away == Vector3.Zero)
                away = Vector3.Transform(Vector3.UnitX, agent.SceneObject.Rotation);
            at += away * overlap;
            if (other.IsStopped)
                standing = other;
        }
        return at;
    }

    private static IEnumerable<CrowdAgent> Neighbours(CrowdAgent agent, float gap)
    {
        var position = agent.SceneObject.Position;
        foreach (var other in Agents)
        {
            var offset = other.SceneObject.Position - position;
            var near = gap + agent.radius + other.radius;
            var isSameStorey = MathF.Abs(offset.Y) < agent.height;
            if (other != agent && isSameStorey && (offset with { Y = 0 }).LengthSquared() < near * near)
                yield return other;
        }
    }

    /// <summary>Seconds until an agent at this velocity would touch the other one, if that one makes room as well.</summary>
    private static float TimeToMeet(CrowdAgent agent, CrowdAgent other, Vector3 velocity)
    {
        var offset = (other.SceneObject.Position - agent.SceneObject.Position) with { Y = 0 };
        var approach = other.IsStopped ? velocity : 2 * velocity - agent.Velocity - other.Velocity;
        var closing = Vector3.Dot(offset, approach);
        if (closing <= 0)
            return Foresight;
        var gap = offset.LengthSquared() - MathF.Pow(agent.radius + other.radius, 2);
        if (gap <= 0)
            return 0;
        var square = approach.LengthSquared();
        var root = closing * closing - square * gap;
        return root < 0 ? Foresight : MathF.Min(Foresight, (closing - MathF.Sqrt(root)) / square);
    }
}

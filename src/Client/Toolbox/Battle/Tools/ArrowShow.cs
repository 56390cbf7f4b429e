namespace Game.Scripts;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv;

/// <summary>An arched line between two points, and an arrow that can be thrown along it.</summary>
public class ArrowShow : Component
{
    private const float LookAhead = 0.1f;

    public Ribbon lineRenderer = null!;
    public SceneObject arrow = null!;

    /// <summary>World units a second, and the longest flight in seconds.</summary>
    public float speed = 10,
        totalTimeMax = 1;

    /// <summary>The rise of the line's control point, and what <see cref="Set"/> leaves free at each end.</summary>
    public float height = 1,
        offset;
    public float gravity = -9.8f;

    /// <summary>How steeply a line on a flat map swings out: the tangent of its first angle.</summary>
    public float arg = 4;

    private Vector3 start,
        end;
    private Entity entity;
    private float time,
        totalTime;

    /// <summary>The arrow is in the air.</summary>
    public bool ing { get; private set; }

    public void SetPositions(Vector3 a, Vector3 b)
    {
        start = a;
        end = b;
        Create();
    }

    public void Set(Vector3 s, Vector3 e)
    {
        var gap = (e - s).Normalised() * offset;
        start = s + gap;
        end = e - gap;
    }

    public void Create() => lineRenderer.SetPoints(Lines.Arch(start, end, height).AsSpan());

    /// <summary>The control point of the line's arch between two points.</summary>
    public Vector3 GetThreePoint(Vector3 a, Vector3 b) => (a + b) / 2 + Vector3.UnitY * height;

    /// <summary>The control point of a line on a flat map, which swings out to one side.</summary>
    public Vector2 GetThreePoint(Vector2 a, Vector2 b)
    {
        var length = Vector2.Distance(a, b);
        return GetThreePoint(a, b, length, length / arg);
    }

    /// <summary>The third corner of a triangle that has a right angle there.</summary>
    public static Vector2 GetThreePoint(Vector2 a, Vector2 b, float sideAtB, float sideAtA) =>
        GetThreePoint(a, b, sideAtB, sideAtA, MathF.Sqrt((sideAtB * sideAtB) + (sideAtA * sideAtA)));

    /// <summary>The third corner of a triangle that stands on a and b, from the lengths of its three sides.</summary>
    public static Vector2 GetThreePoint(Vector2 a, Vector2 b, float sideAtB, float sideAtA, float between)
    {
        if (sideAtA * between == 0)
            return a;
        var squares = (sideAtA * sideAtA) + (between * between) - (sideAtB * sideAtB);
        // Sides that cannot meet lie on the line from a to b.
        var cos = Math.Clamp(squares / (2 * sideAtA * between), -1, 1);
        var sin = MathF.Sqrt(1 - (cos * cos));
        var way = (b - a).Normalised();
        return a + sideAtA * new Vector2((way.X * cos) + (way.Y * sin), (way.Y * cos) - (way.X * sin));
    }

    public void ChangeColor(Colour colour) => lineRenderer.SetColour(colour);

    /// <summary>Throws the arrow.</summary>
    public void Make()
    {
        var world = ObjectService.EntityWorld;
        if (entity == Entity.Null)
            entity = world.Create();
        time = 0;
        totalTime = Math.Min(totalTimeMax, Vector3.Distance(start, end) / speed);
        arrow.Position = start;
        if (totalTime == 0)
            return;

        var direction = (end - start).Normalised();
        var launch = Ballistics.GetAngleAndForceWithTime(start, end - direction, totalTime);
        world.Set(entity, new Placement(start, 0, Quaternion.Identity));
        world.Set(entity, new NextTranslation(start));
        world.Set(entity, new CastThrowTrailData(0, start, direction, launch[1], launch[0], gravity, LookAhead));
        ing = true;
    }

    public void End()
    {
        if (ing)
            ObjectService.EntityWorld.Remove<CastThrowTrailData>(entity);
        ing = false;
    }

    protected override void EachLateFrame()
    {
        if (!ing || !ObjectService.EntityWorld.TryGet(entity, out Placement placement))
            return;
        arrow.Position = placement.Position;
        arrow.Rotation = placement.Rotation;
        time += Stage.Clock.Delta;
        if (time >= totalTime)
            End();
    }

    protected override void WhenDestroyed() => Stage.World?.Destroy(entity);
}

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

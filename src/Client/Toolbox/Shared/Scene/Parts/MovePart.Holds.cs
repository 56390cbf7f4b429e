namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Entities;

/// <summary>What else moves or pins the element: tweens, freezes, holds, vehicles, obstacles and corrections.</summary>
public partial class MovePart
{
    /// <summary>The longest and the shortest time over which a correction is spread, in seconds.</summary>
    private const float MaxAmendTime = 1;
    private const float MinAmendTime = 0.2f;

    /// <summary>Tweens the element to a point; it does not walk meanwhile.</summary>
    public void MoveTo(Vector3 point, EaseType easeType, float time)
    {
        World.Set(
            Body,
            new AnimationData
            {
                to = 1,
                time = time,
                easeType = easeType,
            }
        );
        World.Set(Body, new AnimationTranslationData(_self.GetPosition(), point));
        if (time > 0)
            Frozen(time);
    }

    /// <summary>
    /// Ends by itself only in a world that runs <see cref="MoveSystemLater"/>; else with <see cref="Resume"/>.
    /// </summary>
    public void Frozen(float time) => World.Set(Body, new ActionFrozenData(World.Clock.ExactTime + time));

    public void Hold() => World.Set(Body, new ActionHoldData(auto: false));

    public void Pass() => World.Remove<ActionHoldData>(Body);

    /// <summary>Attaches the element to a vehicle; null detaches it.</summary>
    public void SetVehicle(EngineObject? vehicle)
    {
        if (vehicle is null)
            World.Remove<MoveVehicleData>(Body);
        else
            World.Set(Body, new MoveVehicleData(vehicle.GetEntity(), vehicle.GetRadius()));
    }

    public void AddDynamicBlocks(EngineObject obstacle, byte type, bool close) =>
        World.Set(obstacle.GetEntity(), new MoveHoldData(close, type, obstacle.GetRadius()));

    /// <summary>The caller destroys the obstacle's entity when it is no longer needed.</summary>
    public Entity AddStaticBlocks(Vector3 point, byte type, float size, bool close)
    {
        var obstacle = World.Create();
        World.Set(obstacle, new MoveHoldData(close, type, size));
        World.Set(obstacle, new Placement(point, 0, default));
        return obstacle;
    }

    /// <summary>Records a correction of the position. The larger it is, the longer it is spread.</summary>
    public void Amend(Vector3 currentPosition, Vector3 position)
    {
        var offset = position - currentPosition;
        if (offset == Vector3.Zero)
            return;
        var eased = MathTools.easeInExpo(MaxAmendTime, MinAmendTime, 1 / offset.Length());
        // Below one unit the curve runs on into negative times.
        var time = Math.Max(eased, MinAmendTime);
        World.Set(Body, new MoveAmendData(offset, time, time, MaxAmendTime, MinAmendTime));
    }
}

namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>
/// Gives the element on the same scene object one ability, such as moving or aiming. The element finds the part, hands
/// itself to the part's own Init, and drives it.
/// </summary>
public class BasePart : Component
{
    protected static EntityWorld World => ObjectService.EntityWorld;

    public virtual void Init() { }

    public virtual void Destroy() { }

    /// <summary>Asks <see cref="MoveSystem"/> to turn an entity.</summary>
    protected static void WriteLook(Entity entity, LookStatus status, in LookData look)
    {
        World.Set(entity, new LookStatusData(status));
        World.Set(entity, look);
    }
}

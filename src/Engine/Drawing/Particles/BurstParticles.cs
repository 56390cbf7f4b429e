namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// Particles that wait until they are played and then come once. Unless the template says more, it is one particle
/// that stands still: a flash, a ring.
/// </summary>
public sealed class BurstParticles : Particles
{
    public BurstParticles()
    {
        PlaysAtOnce = false;
        IsLooping = false;
        Rate = 0;
        Duration = 0;
        Burst = 1;
        Speed = Vector2.Zero;
    }
}

namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Rendering;

/// <summary>
/// A particle system: emits small puffs or sparks along its object's up direction. Playing, stopping, pausing and
/// clearing go for all particles below the object as well, so that an effect is one thing to its caller.
/// </summary>
public sealed class Particles : Component, IDynamicGeometry
{
    private static readonly Material Puff = new()
    {
        Name = "puff",
        Shader = "puff",
        Blend = BlendMode.Fade,
        Queue = 3200,
    };

    private readonly List<Particle> _alive = [];
    private float _time;
    private float _owed;
    private bool _isPaused;

    /// <summary>Each second, and all at once at the start.</summary>
    public float Rate = 10;
    public int Burst;

    /// <summary>Seconds of one round; then it ends or begins anew.</summary>
    public float Duration = 1;
    public bool IsLooping = true;
    public bool PlaysAtOnce = true;

    /// <summary>Smallest and largest value: each particle gets one in between.</summary>
    public Vector2 Life = new(1, 1),
        Speed = new(1, 1),
        Size = new(0.1f, 0.1f);

    /// <summary>Its size at the end, as a part of that at the start.</summary>
    public float Growth = 1;

    /// <summary>
    /// Half the angle of the cone into which they fly, and the radius of the disc from which they start.
    /// </summary>
    public float Spread = 20,
        Radius;

    /// <summary>Downward pull, and the part of its speed that a particle loses each second.</summary>
    public float Gravity,
        Drag;

    public Colour StartColour = Colour.White;

    /// <summary>What the colour has been multiplied by at the end of a life.</summary>
    public Colour Fading = new(1, 1, 1, 0);

    /// <summary>1: they shine, and add to what lies behind them.</summary>
    public float Glow;

    /// <summary>They stay where their object goes.</summary>
    public bool MovesAlong;

    [Saved]
    public Material SharedMaterial { get; set; } = Puff;
    Material IDynamicGeometry.Material => SharedMaterial;

    public bool IsPlaying { get; private set; }

    private struct Particle
    {
        public Vector3 Place;
        public Vector3 Way;
        public float Age;
        public float Life;
        public float Size;
        public Colour Colour;
    }

    public void Play() =>
        ForAll(static one =>
        {
            if (!one.IsPlaying)
            {
                one._time = 0;
                one._owed = one.Burst;
            }
            one.IsPlaying = true;
            one._isPaused = false;
        });

    /// <summary>No new ones come; those in the air live on.</summary>
    public void Stop() => ForAll(static one => one.IsPlaying = false);

    public void Pause() => ForAll(static one => one._isPaused = true);

    public void Clear() => ForAll(static one => one._alive.Clear());

    private void ForAll(Action<Particles> call)
    {
        foreach (var one in SceneObject.FindAll<Particles>())
            call(one);
    }

    protected override void WhenShown()
    {
        DynamicGeometryList.Add(this);
        if (PlaysAtOnce && !IsPlaying)
        {
            IsPlaying = true;
            _time = 0;
            _owed = Burst;
        }
    }

    protected override void WhenHidden()
    {
        DynamicGeometryList.Remove(this);
        _alive.Clear();
        IsPlaying = false;
    }

    protected override void EachFrame()
    {
        var seconds = _isPaused ? 0 : Stage.Clock.Delta;
        if (seconds == 0)
            return;
        Move(seconds);
        if (!IsPlaying)
            return;

        _time += seconds;
        _owed += Rate * seconds;
        for (; _owed >= 1; _owed--)
            _alive.Add(Make());
        if (_time < Duration)
            return;
        _time = 0;
        if (IsLooping)
            _owed += Burst;
        else
            IsPlaying = false;
    }

    private void Move(float seconds)
    {
        var slower = MathF.Max(0, 1 - Drag * seconds);
        for (var i = _alive.Count - 1; i >= 0; i--)
        {
            var particle = _alive[i];
            particle.Age += seconds;
            if (particle.Age >= particle.Life)
            {
                _alive[i] = _alive[^1];
                _alive.RemoveAt(_alive.Count - 1);
                continue;
            }
            particle.Way = particle.Way * slower - Vector3.UnitY * Gravity * seconds;
            particle.Place += particle.Way * seconds;
            _alive[i] = particle;
        }
    }

    private Particle Make()
    {
        var random = Random.Shared;
        var (sine, cosine) = MathF.SinCos(random.NextSingle() * MathF.Tau);
        var (out_, up) = MathF.SinCos(random.NextSingle() * Spread * Vectors.ToRadians);
        var start = new Vector3(sine, 0, cosine) * Radius * MathF.Sqrt(random.NextSingle());
        var way = new Vector3(sine * out_, up, cosine * out_) * Between(Speed);
        return new()
        {
            Place = MovesAlong ? start : SceneObject.ToWorld(start),
            Way = MovesAlong ? way : Vector3.Transform(way, SceneObject.Rotation),
            Life = Between(Life),
            Size = Between(Size) * SceneObject.Scale.X,
            Colour = StartColour,
        };

        float Between(Vector2 range) => range.X + (range.Y - range.X) * random.NextSingle();
    }

    void IDynamicGeometry.Write(QuadWriter pen, in CameraView sight)
    {
        pen.Glow = Glow;
        foreach (ref readonly var particle in System.Runtime.InteropServices.CollectionsMarshal.AsSpan(_alive))
        {
            var part = particle.Age / particle.Life;
            var size = particle.Size * (1 + (Growth - 1) * part) / 2;
            var colour = Vertex.Pack(particle.Colour * Colour.Lerp(Colour.White, Fading, part));
            var place = MovesAlong ? SceneObject.ToWorld(particle.Place) : particle.Place;
            Vector3 right = sight.Right * size;
            Vector3 up = sight.Up * size;
            pen.Quad(
                place - right - up,
                place - right + up,
                place + right + up,
                place + right - up,
                colour,
                colour,
                0,
                1
            );
        }
        pen.Glow = 0;
    }
}

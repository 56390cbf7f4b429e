namespace Hexmarch.Engine;

using System.Numerics;
using System.Runtime.CompilerServices;
using Hexmarch.Engine.Rendering;

/// <summary>A particle's orientation.</summary>
public enum ParticleFacing
{
    Camera,

    /// <summary>It lies flat, like a shock wave.</summary>
    Ground,

    /// <summary>Its top points the way it flies, like a spark or an arrow.</summary>
    Motion,
}

/// <summary>
/// A particle system: emits small puffs or sparks along its object's up direction. Playing, stopping, pausing and
/// clearing go for all particles below the object as well, so that an effect is one thing to its caller.
/// </summary>
public class Particles : Component, IDynamicGeometry
{
    private static readonly Material Puff = new()
    {
        Name = "puff",
        Shader = "puff",
        Blend = BlendMode.Fade,
        Queue = 3200,
    };

    /// <summary>One material for each picture, so that all particles that show it are one draw call.</summary>
    private static readonly ConditionalWeakTable<Texture, Material> SpriteMaterials = [];

    private readonly List<Particle> _alive = [];
    private float _time;
    private float _dueParticles;
    private bool _isPaused;

    /// <summary>The emission rate per second, and the burst at the start.</summary>
    public float Rate = 10;
    public int Burst;

    /// <summary>The length of one cycle in seconds; then it ends or loops.</summary>
    public float Duration = 1;

    /// <summary>Seconds that each particle waits unseen at its place before its life begins.</summary>
    public float Delay;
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

    /// <summary>Half the angle of an inner cone that they leave empty; near 90 they fly along the ground.</summary>
    public float InnerSpread;

    /// <summary>They start on the edge of the disc.</summary>
    public bool IsRing;

    /// <summary>Degrees a second at which they circle their object. Needs <see cref="MovesAlong"/>.</summary>
    public float Swirl;

    public ParticleFacing Facing;

    /// <summary>
    /// They are drawn this much nearer to the camera, so that a blast is not hidden in the building it hits.
    /// </summary>
    public float DepthOffset;

    /// <summary>A particle's height as a multiple of its width.</summary>
    public float Stretch = 1;

    /// <summary>Degrees a second at which each turns about itself, beginning at a random angle.</summary>
    public float Spin;

    /// <summary>Gravity, and drag: the fraction of its speed that a particle loses each second.</summary>
    public float Gravity,
        Drag;

    public Colour StartColour = Colour.White;

    /// <summary>What the colour has been multiplied by at the end of a life.</summary>
    public Colour Fading = new(1, 1, 1, 0);

    /// <summary>The part of its life in which a particle appears.</summary>
    public float FadeIn;

    /// <summary>The part of its life after which its colour begins to fade.</summary>
    public float Hold;

    /// <summary>1 blends them additively.</summary>
    public float Glow;

    /// <summary>They move with their object (local space).</summary>
    public bool MovesAlong;

    [Saved]
    public Material SharedMaterial { get; set; } = Puff;
    Material IDynamicGeometry.Material => SharedMaterial;

    /// <summary>A picture to show, tinted, in place of the round puff.</summary>
    [Saved]
    public Texture? Sprite
    {
        get => SharedMaterial.Texture;
        set
        {
            if (value != Sprite)
                SharedMaterial = value is null ? Puff : SpriteMaterials.GetValue(value, MakeSpriteMaterial);
        }
    }

    public bool IsPlaying { get; private set; }

    private struct Particle
    {
        public Vector3 Place;
        public Vector3 Way;
        public float Age;
        public float Life;
        public float Size;
        public float Angle;
        public Colour Colour;
    }

    public void Play() =>
        ForAll(static one =>
        {
            if (!one.IsPlaying)
                one.Restart();
            one._isPaused = false;
        });

    /// <summary>Stops emitting; live particles finish their life.</summary>
    public void Stop() => ForAll(static one => one.IsPlaying = false);

    public void Pause() => ForAll(static one => one._isPaused = true);

    public void Clear() => ForAll(static one => one._alive.Clear());

    private void ForAll(Action<Particles> call) => ForAll(SceneObject, call);

    private static void ForAll(SceneObject obj, Action<Particles> call)
    {
        foreach (var component in obj.Components)
        {
            if (component is Particles one)
                call(one);
        }
        foreach (var child in obj.Children)
            ForAll(child, call);
    }

    private static Material MakeSpriteMaterial(Texture sprite) =>
        new()
        {
            Name = "particle",
            Shader = "plain",
            Blend = BlendMode.Fade,
            Queue = Puff.Queue + 1,
            Texture = sprite,
        };

    private void Restart()
    {
        IsPlaying = true;
        _time = 0;
        _dueParticles = Burst;
    }

    protected override void WhenShown()
    {
        DynamicGeometryList.Add(this);
        if (PlaysAtOnce && !IsPlaying)
            Restart();
    }

    protected override void WhenHidden()
    {
        DynamicGeometryList.Remove(this);
        _alive.Clear();
        IsPlaying = false;
        _isPaused = false;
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
        _dueParticles += Rate * seconds;
        for (; _dueParticles >= 1; _dueParticles--)
            _alive.Add(Make());
        if (_time < Duration)
            return;
        _time = 0;
        if (IsLooping)
            _dueParticles += Burst;
        else
            IsPlaying = false;
    }

    private void Move(float seconds)
    {
        if (_alive.Count == 0)
            return;
        var slower = MathF.Max(0, 1 - Drag * seconds);
        var swirl = Quaternion.CreateFromAxisAngle(Vector3.UnitY, Swirl * Vectors.ToRadians * seconds);
        for (var i = _alive.Count - 1; i >= 0; i--)
        {
            var particle = _alive[i];
            particle.Age += seconds;
            if (particle.Age < 0)
            {
                _alive[i] = particle;
                continue;
            }
            if (particle.Age >= particle.Life)
            {
                _alive[i] = _alive[^1];
                _alive.RemoveAt(_alive.Count - 1);
                continue;
            }
            particle.Way = particle.Way * slower - Vector3.UnitY * Gravity * seconds;
            particle.Place += particle.Way * seconds;
            particle.Angle += Spin * Vectors.ToRadians * seconds;
            if (Swirl != 0)
                particle.Place = Vector3.Transform(particle.Place, swirl);
            _alive[i] = particle;
        }
    }

    private Particle Make()
    {
        var random = Random.Shared;
        var (sine, cosine) = MathF.SinCos(random.NextSingle() * MathF.Tau);
        var (out_, up) = MathF.SinCos(Between(new(InnerSpread, Spread)) * Vectors.ToRadians);
        var start = new Vector3(sine, 0, cosine) * Radius * (IsRing ? 1 : MathF.Sqrt(random.NextSingle()));
        var way = new Vector3(sine * out_, up, cosine * out_) * Between(Speed);
        return new()
        {
            Place = MovesAlong ? start : SceneObject.ToWorld(start),
            Way = MovesAlong ? way : Vector3.Transform(way, SceneObject.Rotation),
            Age = -Delay,
            Life = Between(Life),
            Size = Between(Size) * SceneObject.Scale.X,
            Angle = Spin == 0 ? 0 : random.NextSingle() * MathF.Tau,
            Colour = StartColour,
        };

        float Between(Vector2 range) => range.X + (range.Y - range.X) * random.NextSingle();
    }

    void IDynamicGeometry.Write(QuadWriter pen, in CameraView sight)
    {
        pen.Glow = Glow;
        foreach (ref readonly var particle in System.Runtime.InteropServices.CollectionsMarshal.AsSpan(_alive))
        {
            if (particle.Age < 0)
                continue;
            var part = particle.Age / particle.Life;
            var size = particle.Size * (1 + (Growth - 1) * part) / 2;
            var colour = Vertex.Pack(ColourAt(particle.Colour, part));
            var place = MovesAlong ? SceneObject.ToWorld(particle.Place) : particle.Place;
            place += (sight.Eye - place).Normalised() * DepthOffset;
            var (right, up) = Axes(particle, place, sight);
            right *= size;
            // The rows of a picture run downwards.
            up *= Sprite is null ? size * Stretch : -size * Stretch;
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

    private Colour ColourAt(Colour start, float part)
    {
        var faded = part <= Hold ? 0 : (part - Hold) / (1 - Hold);
        var colour = start * Colour.Lerp(Colour.White, Fading, faded);
        return part < FadeIn ? colour.WithAlpha(colour.A * part / FadeIn) : colour;
    }

    private (Vector3 Right, Vector3 Up) Axes(in Particle particle, Vector3 place, in CameraView sight)
    {
        if (Facing == ParticleFacing.Motion)
        {
            var way = MovesAlong ? Vector3.Transform(particle.Way, SceneObject.Rotation) : particle.Way;
            return (Vector3.Cross(way, place - sight.Eye).Normalised(), way.Normalised());
        }
        var (right, up) = Facing == ParticleFacing.Ground ? (Vector3.UnitX, Vector3.UnitZ) : (sight.Right, sight.Up);
        var (sine, cosine) = MathF.SinCos(particle.Angle);
        return (right * cosine + up * sine, up * cosine - right * sine);
    }
}

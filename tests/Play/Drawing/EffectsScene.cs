namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Everything that is no solid thing: borders of two territories, a road preview that runs to its arrow, a building
/// with name, health bar and marker, smoke, an explosion, a flying shot with its trail, a beam; and a figure that
/// walks.
/// </summary>
public class EffectsScene : TestScene
{
    private static readonly Colour Red = new(0.9f, 0.3f, 0.22f);
    private static readonly Colour Blue = new(0.25f, 0.5f, 0.95f);
    private static readonly Colour Gold = new(1, 0.8f, 0.25f);

    private Camera _camera = null!;
    private SceneObject _shot = null!;

    protected override void Build()
    {
        SmallMap.Build();
        Border(new(-3, 0), Red);
        Border(new(3, 0), Blue);
        Road();
        House();
        Smoke(new(3, 0.7f, 0.4f));
        Explosion(new(-3.4f, 0.1f, -1));
        Beam(new(0.4f, 0.6f, 2.4f), new(3, 0.8f, 0));

        _shot = SmallMap.Thing("shot", new Ball { Radius = 0.06f, Paint = new(Gold, new(Glow: 1)) });
        var trail = _shot.Add<Trail>();
        trail.Colour = Gold;
        trail.Width = 0.1f;
        trail.Glow = 0.6f;
        Walker(new(0, 0, -2.2f));
        _camera = SmallMap.Eye(new(0, 5.4f, -6.4f), 42);
    }

    private static void Border(Vector2Int middle, Colour colour)
    {
        var centre = HexCube.FromOffset(middle).ToPosition();
        // Face down, so that its fading side is the inner one.
        var border = new SceneObject("border") { LocalAngles = new(-90, 0, 0) }.Add<Ribbon>();
        border.SetPoints(Enumerable.Range(0, 6).Select(i => centre + Around(i * 60, 2.2f) + Vector3.UnitY * 0.02f));
        border.IsLoop = true;
        border.Width = 0.5f;
        border.Material.Colour = colour;
        border.Material.SecondColour = colour;
        border.Material.SetNumber("inwards", 1);
    }

    private static void Road()
    {
        var road = Lying("road").Add<Ribbon>();
        road.SetPoints(
            new(-2.6f, 0.03f, -0.4f),
            new(-1.5f, 0.03f, -1.2f),
            new(0, 0.03f, -1.3f),
            new(1.4f, 0.03f, -0.9f),
            new(2.3f, 0.03f, -0.2f)
        );
        road.Width = 0.22f;
        road.Material.SetNumber("arrows", 2.2f);
        road.Material.SetNumber("speed", 2);
    }

    private static SceneObject Lying(string name) => new(name) { LocalAngles = new(90, 0, 0) };

    private static Vector3 Around(float angle, float radius) =>
        new(MathF.Sin(angle * Vectors.ToRadians) * radius, 0, MathF.Cos(angle * Vectors.ToRadians) * radius);

    private static void House()
    {
        var house = SmallMap.House(new(-3, 0, 0.6f), Red);
        var sign = new SceneObject("sign", house) { LocalPosition = new(0, 1.35f, 0) };
        sign.Add<FaceCamera>();
        var name = new SceneObject("name", sign) { LocalPosition = new(0, 0.17f, 0), LocalScale = new(0.34f) };
        name.Add<WorldText>().Text = "磨坊 12";
        Bar(sign, "back", new(0, 0, 0), new(0.9f, 0.1f, 1), Colour.Black.WithAlpha(0.6f));
        Bar(sign, "health", new(-0.13f, 0, -0.01f), new(0.6f, 0.06f, 1), new(0.45f, 0.9f, 0.35f));

        var marker = Lying("marker");
        marker.LocalPosition = new(-3, 0.04f, 0.6f);
        marker.LocalScale = new(1.5f);
        var sprite = marker.Add<SpriteRenderer>();
        sprite.Sprite = Ring();
        sprite.Colour = Red.WithAlpha(0.9f);
    }

    private static void Bar(SceneObject sign, string name, Vector3 at, Vector3 size, Colour colour) =>
        new SceneObject(name, sign) { LocalPosition = at, LocalScale = size }
            .Add<SpriteRenderer>()
            .Colour = colour;

    private static Picture Ring()
    {
        const int Size = 128;
        var ring = new Picture(Size, Size);
        for (var i = 0; i < Size * Size; i++)
        {
            var out_ = new Vector2(i % Size - Size / 2f + 0.5f, i / Size - Size / 2f + 0.5f).Length() / (Size / 2f);
            ring.Pixels.AsSpan(i * 4, 3).Fill(255);
            ring.Pixels[i * 4 + 3] = (byte)(255 * Math.Clamp(1 - MathF.Abs(out_ - 0.88f) * 12, 0, 1));
        }
        return ring;
    }

    private static void Smoke(Vector3 at)
    {
        SmallMap.House(at with { Y = 0 }, Blue);
        var smoke = new SceneObject("smoke") { LocalPosition = at }.Add<Particles>();
        smoke.Rate = 7;
        smoke.Life = new(1.6f, 2.4f);
        smoke.Speed = new(0.35f, 0.5f);
        smoke.Size = new(0.16f, 0.24f);
        smoke.Growth = 2.6f;
        smoke.Spread = 14;
        smoke.StartColour = new(0.92f, 0.9f, 0.88f, 0.75f);
    }

    private static void Explosion(Vector3 at)
    {
        var explosion = new SceneObject("explosion") { LocalPosition = at };
        var fire = explosion.Add<Particles>();
        fire.Rate = 0;
        fire.Burst = 26;
        fire.Life = new(0.3f, 0.6f);
        fire.Speed = new(0.6f, 2.2f);
        fire.Size = new(0.25f, 0.5f);
        fire.Spread = 90;
        fire.Drag = 3;
        fire.Glow = 0.8f;
        fire.StartColour = new(1, 0.62f, 0.2f);
        fire.Fading = new(0.9f, 0.25f, 0.1f, 0);
        fire.Duration = 1.2f;
        var stones = new SceneObject("stones", explosion).Add<Particles>();
        stones.Rate = 0;
        stones.Burst = 14;
        stones.Life = new(0.6f, 0.9f);
        stones.Speed = new(1.5f, 3);
        stones.Size = new(0.05f, 0.1f);
        stones.Spread = 55;
        stones.Gravity = 6;
        stones.StartColour = new(0.3f, 0.25f, 0.22f);
        stones.Duration = 1.2f;
    }

    private static void Beam(Vector3 from, Vector3 to)
    {
        var beam = new SceneObject("beam") { LocalAngles = new(45, 0, 0) }.Add<Ribbon>();
        beam.SetPoints(from, to);
        beam.Width = 0.09f;
        beam.Material.Colour = new(0.6f, 1, 0.95f);
        beam.Material.SecondColour = new(0.3f, 0.8f, 1);
    }

    private static void Walker(Vector3 at)
    {
        var skin = Paint.Of(new(0.95f, 0.78f, 0.62f));
        var cloth = Paint.Of(new(0.35f, 0.3f, 0.4f));
        var walker = SmallMap.Thing(
            "walker",
            new Box
            {
                Size = new(0.1f, 0.26f, 0.12f),
                Position = new(-0.08f, 0, 0),
                Part = Part.LeftLeg,
                Paint = cloth,
            },
            new Box
            {
                Size = new(0.1f, 0.26f, 0.12f),
                Position = new(0.08f, 0, 0),
                Part = Part.RightLeg,
                Paint = cloth,
            },
            new Box
            {
                Size = new(0.3f, 0.32f, 0.2f),
                Position = new(0, 0.26f, 0),
                Part = Part.Body,
                Paint = Paint.Owner,
            },
            new Ball
            {
                Radius = 0.13f,
                Position = new(0, 0.7f, 0),
                Part = Part.Head,
                Paint = skin,
            }
        );
        walker.Position = at;
        walker.Get<Model>()!.Material = new() { Colour = Gold };
        var player = walker.Add<AnimationPlayer>();
        PartMotion Leg(Part part, float swing) =>
            new()
            {
                Part = part,
                Joint = new(0, 0.26f, 0),
                TurnX = new(new(0, swing), new(0.5f, -swing), new(1, swing)),
            };
        player.Motions =
        [
            new() { Name = "Idle", Length = 2 },
            new()
            {
                Name = "Walk",
                Length = 0.7f,
                Moves = [Leg(Part.LeftLeg, 35), Leg(Part.RightLeg, -35)],
            },
        ];
        player.Play("Walk");
    }

    protected override void Frame(float seconds)
    {
        var time = Stage.Clock.Time;
        var part = time % 1.5f / 1.5f;
        if (_shot.Exists())
        {
            if (part < 0.02f)
                _shot.Get<Trail>()!.Clear();
            _shot.Position =
                Vector3.Lerp(new(-3, 0.7f, 0), new(3, 0.7f, 0.4f), part) + Vector3.UnitY * 4 * part * (1 - part) * 1.4f;
        }
        base.Frame(seconds);
    }

    [Fact]
    public void BordersSignsAndEffectsAreSeenWhereTheyBelong()
    {
        Open();
        Run(seconds: 2.2f);
        var seen = Screenshot("all");
        Run(seconds: 0.4f);
        Screenshot("later");

        // The health bar: green where there is health, dark where it is lost.
        Vector2 On(Vector3 place) => _camera.ToScreen(place).AsVector2();
        Assert.True(Seen.IsLike(seen.At(On(new(-3.2f, 1.35f, 0.6f))), new(0.45f, 0.9f, 0.35f)));
        Assert.True(seen.At(On(new(-2.62f, 1.35f, 0.6f))).G < 0.5f);
        Assert.True(seen.At(On(HexCube.FromOffset(new(3, 0)).ToPosition() + Around(30, 1.9f))).B > 0.6f);
    }
}

/*
 * Checks the static helpers of ModelTools and EngineTools: copying and tinting scene objects,
 * listing renderers, building meshes, converting colours, testing shapes and painting cells into a
 * picture. xUnit makes a new instance for each test, so the constructor's Stage.Begin and
 * Dispose's Stage.End enclose every one of them. The geometry tests compare against results worked
 * out by hand, mostly at or just beyond an edge.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

public sealed class SceneHelperTests : IDisposable
{
    public SceneHelperTests() => Stage.Begin();

    public void Dispose() => Stage.End();

    [Fact]
    public void CopiesAreNamedPlacedAndColouredByThemselves()
    {
        var tower = new SceneObject("Tower");
        tower.Add<MeshRenderer>().Materials = [new Material { Name = "stone", Colour = Colour.White }];
        var parent = new SceneObject("map");
        var copy = ModelTools.Create(tower, parent);
        Assert.Equal(["Tower", "gate"], [copy.Name, ModelTools.Create(tower, parent, "gate").Name]);
        Assert.Equal(new(1, 0, 2), ModelTools.Create(tower, parent, new(1, 0, 2), Quaternion.Identity).Position);

        // The colour brings its own alpha of 0.2, which ChangeAlpha then replaces by 0.5 while the
        // red stays.
        ModelTools.ChangeColor(copy, new(1, 0, 0, 0.2f));
        ModelTools.ChangeAlpha(copy, 0.5f);
        ModelTools.ChangeRenderMode(copy, BlendMode.Fade);
        // The cast value 9 must leave the mode at Fade.
        ModelTools.ChangeRenderMode(copy, (BlendMode)9);
        Assert.Equal(
            (new Colour(1, 0, 0, 0.5f), BlendMode.Fade),
            (ModelTools.GetMaterial(copy).Colour, ModelTools.GetMaterial(copy).Blend)
        );
        // The template is still white, so the copy was tinted on a material of its own.
        Assert.Equal(Colour.White, tower.Get<MeshRenderer>()!.Materials[0]!.Colour);

        ModelTools.RotateAngle(copy, 90);
        for (var i = 0; i < 3; i++)
        {
            Stage.Clock.Advance(0.5f);
            // At 60 degrees a second, half a second adds 30: 90, 120, 150, and the third step
            // lands on 180.
            ModelTools.RotateAngle(copy, 180, 60);
        }
        Assert.Equal(180, copy.Angles.Y, 0.01f);
    }

    [Fact]
    public void GroupsFiguresAndSingleThingsAreToldApart()
    {
        var house = Shown("house", null);
        Shown("shadow", house);
        var wing = Shown("wing", house);
        Shown("window", wing);
        // Neither the inactive ruin nor the rubble below it may appear in either list.
        Shown("ruin", house, below: "rubble").Active = false;
        var guard = Shown("guard", house);
        // The AnimationPlayer moves guard to the skin list and takes the renderer of its child arm
        // along; the first list then holds neither.
        guard.Add<AnimationPlayer>();
        Shown("arm", guard);
        Assert.Equal(["house", "wing"], ModelTools.GetRenderers(house).Select(one => one.SceneObject.Name));
        Assert.Equal(["guard", "arm"], ModelTools.GetSkinRenderers(house).Select(one => one.SceneObject.Name));

        static SceneObject Shown(string name, SceneObject? parent, string? below = null)
        {
            var made = new SceneObject(name, parent);
            // Each object gets a renderer, so a name that is missing from a list was filtered out
            // and not just empty.
            made.Add<MeshRenderer>();
            if (below is not null)
                Shown(below, made);
            return made;
        }
    }

    [Fact]
    public void ABoxIsSeenFromOutside()
    {
        var box = ModelTools.CreateMesh(2, 4, 6);
        // Six faces with four corners of their own make 24 positions; two triangles a face make 6
        // * 2 * 3 = 36 indices.
        Assert.Equal((24, 36), (box.Positions.Count, box.Triangles.Count));
        // Half holds half the size in x, y, z order, so of the arguments 2, 4, 6 the second is the
        // depth and the third the height.
        Assert.Equal(new Vector3(1, 3, 2), box.Bounds.Half);
        for (var i = 0; i < 36; i += 3)
        {
            var a = box.Positions[box.Triangles[i]];
            var b = box.Positions[box.Triangles[i + 1]];
            var c = box.Positions[box.Triangles[i + 2]];
            // Clockwise corners of a left-handed space: the face's normal points away from the middle.
            Assert.True(Vector3.Dot(Vector3.Cross(b - a, c - a), a) > 0);
        }
        Assert.Equal(0, ModelTools.gridMesh.Bounds.Half.Y);
    }

    [Fact]
    public void ColoursTurnIntoHueAndBack()
    {
        foreach (
            var rgb in new Vector3[]
            {
                new(1, 0, 0),
                new(0, 1, 0),
                new(0.2f, 0.4f, 0.9f),
                new(0.9f, 0.3f, 0.8f),
                new(0.5f),
                default,
            }
        )
        {
            // Grey and black have no hue of their own, yet they must come back too; IsNear allows
            // for rounding.
            Assert.True(ModelTools.HSVToRGB(ModelTools.RGBToHSV(rgb)).IsNear(rgb), $"{rgb}");
        }

        Assert.Equal(new(0, 1, 1), ModelTools.RGBToHSV(new(1, 0, 0)));
        // Hue is counted in degrees, so 120 is pure green.
        Assert.Equal(new(0, 1, 0), ModelTools.HSVToRGB(new(120, 1, 1)));
    }

    [Fact]
    public void ShapesMeetAtTheirEdgesToo()
    {
        Vector3 origin = default;
        // A box of size 2 reaches 1 from its centre: x = 1 still counts as inside, 1.01 does not.
        Assert.True(
            EngineTools.Point2Box(new(1, 0.5f, 0), origin, 2) && !EngineTools.Point2Box(new(1.01f, 0, 0), origin, 2)
        );
        // The box point nearest to (2, 2, 0) is (1, 1, 0), about 1.41 away and within the radius
        // of 1.5. From (2, 2, 2) it is (1, 1, 1), about 1.73 away.
        Assert.True(
            EngineTools.Sphere2Box(new(2, 2, 0), 1.5f, origin, 2)
                && !EngineTools.Sphere2Box(new(2, 2, 2), 1.5f, origin, 2)
        );
        // The negative width makes the second rectangle span x from 2 to 4, so it meets the first
        // only at the corner (2, 2), and that counts as an overlap.
        Assert.True(
            EngineTools.Overlaps(new(0, 0, 2, 2), new(4, 2, -2, 5))
                && !EngineTools.Overlaps(new(0, 0, 2, 2), new(3, 0, 2, 2))
        );
        Assert.Equal(
            [false, true],
            [EngineTools.AllowRange(origin, new(2.004f, 0, 0), 2), EngineTools.AllowRange(origin, new(1.99f, 0, 0), 2)]
        );

        Vector2[] roof = [new(0, 0), new(4, 0), new(2, 3)];
        // At height 1 the roof's left edge lies at x = 2/3, so (0, 1) is outside although it is
        // within the bounding box.
        Assert.Equal(
            [true, false, false],
            new Vector2[] { new(2, 1), new(0, 1), new(2, 4) }.Select(p => EngineTools.IsPointInPolygon(roof, p))
        );
        Assert.True(EngineTools.IsInPlane([new(0, 0, 0), new(4, 0, 0), new(2, 0, 3)], new(2, 0, 1)));
        // The ray falls 10 at 5 a step, so it hits after two steps, having moved 2 * 2 = 4 along
        // z.
        Assert.Equal(new(3, 0, 4), EngineTools.RayToPlane(new(3, 10, 0), new(0, -5, 2), Vector3.UnitY, new(3, 0, 0)));
        // Each line is given by two points and has no ends: the crossing (2, 0, 2) lies beyond the
        // first line's second point.
        Assert.Equal(new(2, 0, 2), EngineTools.LineToLine(origin, new(1, 0, 1), new(2, 0, 0), new(2, 0, 9)));
        // These lines are parallel, and the answer is then the zero vector.
        Assert.Equal(origin, EngineTools.LineToLine(origin, new(1, 0, 1), new(1, 0, 0), new(2, 0, 1)));
        Assert.True(EngineTools.IsOk(new(1), 100) && !EngineTools.IsOk(new(1), 0));
    }

    [Fact]
    public void CellsBecomeAPictureThatStandsUpright()
    {
        Picture? picture = null;
        EngineTools.DataToTexture(
            2,
            2,
            [
                [10, 20],
                [30, 40],
            ],
            ref picture,
            3
        );
        Assert.Equal((6, 6), (picture!.Width, picture.Height));
        // The outer index of the data goes along the picture's first coordinate, the inner one
        // runs down from the top of the second. With 3 pixels a cell, data[0][0] = 10 is found at
        // [0, 5], data[0][1] = 20 at [2, 0] and data[1][0] = 30 at [3, 4]. The value travels in
        // the alpha channel as a fraction of 255.
        Assert.Equal(
            [10, 20, 30],
            new[] { picture[0, 5], picture[2, 0], picture[3, 4] }.Select(pixel => (int)MathF.Round(pixel.A * 255))
        );
        var kept = picture;
        EngineTools.DataToTexture(
            2,
            2,
            [
                [1, 2],
                [3, 4],
            ],
            ref picture,
            3
        );
        // A picture that already has the right size is painted again instead of being replaced.
        Assert.Same(kept, picture);
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Makes scene objects from templates, and colours and turns them.</summary>
public static partial class ModelTools
{
    /// <summary>A flat square of size 1 on the ground.</summary>
    public static readonly Mesh gridMesh = CreateMesh(1, 1, 0);

    public static SceneObject Create(string name) => new(name);

    /// <summary>The copy gets exactly the template's name, which pools use as their key.</summary>
    public static SceneObject Create(SceneObject template) => template.Clone();

    public static SceneObject Create(SceneObject template, SceneObject? parent, string? name = null)
    {
        var copy = template.Clone(parent);
        if (name is not null)
            copy.Name = name;
        return copy;
    }

    public static SceneObject Create(SceneObject template, Vector3 position, Quaternion rotation) =>
        template.Clone(position, rotation);

    public static SceneObject Create(
        SceneObject template,
        SceneObject? parent,
        Vector3 position,
        Quaternion rotation
    ) => template.Clone(position, rotation, parent);

    public static void InitTrasform(SceneObject t)
    {
        t.LocalPosition = Vector3.Zero;
        t.LocalRotation = Quaternion.Identity;
    }

    public static void CopyTrasform(SceneObject t, SceneObject f)
    {
        t.LocalPosition = f.LocalPosition;
        t.LocalRotation = f.LocalRotation;
    }

    /// <summary>Turns towards the heading, with a limit in degrees a second.</summary>
    public static void RotateAngle(SceneObject obj, float angle, float speed) =>
        obj.Rotation = Vectors.RotateTowards(
            obj.Rotation,
            Quaternion.CreateFromYawPitchRoll(angle * Vectors.ToRadians, 0, 0),
            speed * Stage.Clock.Delta
        );

    public static void RotateAngle(SceneObject obj, float angle) => obj.Angles = obj.Angles with { Y = angle };

    /// <summary>
    /// The mesh renderers of the object and its groups. Single children are skipped: shadows, marks and signs keep
    /// their own materials. Animated figures are found by <see cref="GetSkinRenderers"/>.
    /// </summary>
    public static List<MeshRenderer> GetRenderers(SceneObject obj) =>
        Collect(obj, isFigure: false, child => child.Children.Count > 0);

    /// <summary>The renderers of the object's animated figures.</summary>
    public static List<MeshRenderer> GetSkinRenderers(SceneObject obj) => Collect(obj, isFigure: true, _ => true);

    public static Colour RandomColor() =>
        new(Random.Shared.Next(100) / 100f, Random.Shared.Next(100) / 100f, Random.Shared.Next(100) / 100f, 0);

    /// <summary>The object's own copy of its material.</summary>
    public static Material GetMaterial(SceneObject obj) => Renderer(obj).Material;

    public static void ChangeMaterial(SceneObject obj, Material material) => Renderer(obj).Material = material;

    public static void ChangeColor(SceneObject obj, Colour colour) =>
        GetMaterial(obj).Colour = colour.WithAlpha(GetMaterial(obj).Colour.A);

    public static void ChangeAlpha(SceneObject obj, float alpha) => ChangeAlpha(GetMaterial(obj), alpha);

    public static void ChangeAlpha(Material material, float alpha) =>
        material.Colour = material.Colour.WithAlpha(alpha);

    public static void Change(SceneObject obj, string key, Colour colour) => GetMaterial(obj).SetColour(key, colour);

    public static void ChangeRenderMode(SceneObject obj, BlendMode blendMode) =>
        ChangeRenderMode(GetMaterial(obj), blendMode);

    /// <summary>Moves the material to the draw order of its new mode.</summary>
    public static void ChangeRenderMode(Material material, BlendMode blendMode)
    {
        if (!Enum.IsDefined(blendMode))
            return;
        material.Blend = blendMode;
        material.Queue = -1;
    }

    /// <summary>A box around the origin.</summary>
    public static Mesh CreateMesh(float length, float width, float height)
    {
        var half = new Vector3(length, height, width) / 2;
        var mesh = new Mesh();
        // Each face is given by two edges; seen from outside, its corners run clockwise.
        AddFace(-Vector3.UnitZ, Vector3.UnitY, Vector3.UnitX);
        AddFace(Vector3.UnitZ, Vector3.UnitY, -Vector3.UnitX);
        AddFace(-Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ);
        AddFace(Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ);
        AddFace(Vector3.UnitY, Vector3.UnitZ, Vector3.UnitX);
        AddFace(-Vector3.UnitY, Vector3.UnitZ, -Vector3.UnitX);
        mesh.Changed();
        return mesh;

        void AddFace(Vector3 outwards, Vector3 up, Vector3 right)
        {
            var first = mesh.Positions.Count;
            mesh.Positions.AddRange([
                (outwards - right - up) * half,
                (outwards - right + up) * half,
                (outwards + right - up) * half,
                (outwards + right + up) * half,
            ]);
            mesh.Triangles.AddRange([first, first + 1, first + 2, first + 3, first + 2, first + 1]);
        }
    }

    /// <summary>Hue in degrees, saturation, value. Grey has the hue 0.</summary>
    public static Vector3 RGBToHSV(Vector3 rgb)
    {
        var r = rgb.X;
        var g = rgb.Y;
        var b = rgb.Z;
        var max = Math.Max(r, Math.Max(g, b));
        var range = max - Math.Min(r, Math.Min(g, b));
        if (range == 0)
            return new(0, 0, max);
        var sector = (g - b) / range;
        if (b == max)
            sector = (r - g) / range + 4;
        else if (g == max)
            sector = (b - r) / range + 2;
        var hue = 60 * sector;
        return new(hue < 0 ? hue + 360 : hue, range / max, max);
    }

    public static Vector3 HSVToRGB(Vector3 hsv)
    {
        var s = hsv.Y;
        var v = hsv.Z;
        var sixth = (int)(hsv.X / 60);
        var f = hsv.X / 60 - sixth;
        var p = v * (1 - s);
        var q = v * (1 - s * f);
        var t = v * (1 - s * (1 - f));
        return sixth switch
        {
            0 => new(v, t, p),
            1 => new(q, v, p),
            2 => new(p, v, t),
            3 => new(p, q, v),
            4 => new(t, p, v),
            _ => new(v, p, q),
        };
    }

    private static MeshRenderer Renderer(SceneObject obj) =>
        obj.Get<MeshRenderer>() ?? throw new InvalidOperationException($"\"{obj.Path}\" shows no mesh");

    private static List<MeshRenderer> Collect(SceneObject obj, bool isFigure, Func<SceneObject, bool> takes)
    {
        var found = new List<MeshRenderer>();
        if (obj.Get<MeshRenderer>() is { } own && obj.FindAbove<AnimationPlayer>() is not null == isFigure)
            found.Add(own);
        foreach (var child in obj.Children)
        {
            if (child.Active && takes(child))
                found.AddRange(Collect(child, isFigure, takes));
        }

        return found;
    }
}

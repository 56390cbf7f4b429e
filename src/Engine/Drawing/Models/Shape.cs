namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A flat-shaded primitive from which models are built.</summary>
[Saved]
public abstract class Shape
{
    public Vector3 Position;
    public Vector3 Angles;
    public Vector3 Scale = Vector3.One;
    public Paint Paint = Paint.White;

    /// <summary>The animated part of the figure that it belongs to.</summary>
    public Part Part;

    /// <summary>Repeats it this many times in a circle around the model's centre.</summary>
    public int Around = 1;

    /// <summary>Adds a mirrored copy on the other side of the model's centre.</summary>
    public bool IsTwin;

    /// <summary>Its sides are laid in so many rows, each a little darker below: shingles, planks, stones.</summary>
    public int Rows = 1;

    /// <summary>From 0 to 1: how much of a ramp's top is lit like the level ground around it.</summary>
    public float Level;

    protected abstract void Build(Faces faces);

    /// <summary>What its faces are painted with.</summary>
    private protected virtual Paint FacePaint => Paint;

    /// <summary>The level direction of a heading in degrees: 0 is away from the viewer, 90 to the right.</summary>
    private protected static Vector3 Heading(float degrees)
    {
        var (x, z) = MathF.SinCos(degrees * Vectors.ToRadians);
        return new(x, 0, z);
    }

    /// <summary>
    /// From a round body's middle outwards: so far around it, beginning at the viewer's side, and so far up.
    /// </summary>
    private protected static Vector3 Outwards(float around, float up = 0)
    {
        var (sine, cosine) = MathF.SinCos(around);
        var (height, reach) = MathF.SinCos(up);
        return new(sine * reach, height, -cosine * reach);
    }

    /// <summary>Adds the body as it stands in its model.</summary>
    public void AddTo(Mesh model)
    {
        var mesh = new Mesh();
        Build(new(mesh, FacePaint with { Traits = FacePaint.Traits with { Part = Part } }, Rows));
        for (var i = 0; Level > 0 && i < mesh.Normals.Count; i++)
        {
            if (mesh.Normals[i].Y > 0.5f)
                mesh.Normals[i] = Vector3.Lerp(mesh.Normals[i], Vector3.UnitY, Level).Normalised();
        }

        for (var i = 0; i < Around; i++)
        {
            var turn = Matrix4x4.CreateRotationY(i * MathF.Tau / Around);
            model.Append(mesh, Place(1) * turn);
            if (IsTwin)
                model.Append(mesh, Place(-1) * turn);
        }

        Matrix4x4 Place(int side)
        {
            var placement =
                Matrix4x4.CreateScale(Scale)
                * Matrix4x4.CreateFromQuaternion(
                    EulerAngles.ToRotation(new(Angles.X, Angles.Y * side, Angles.Z * side))
                );
            placement.Translation = Position * new Vector3(side, 1, 1);
            return placement;
        }
    }
}

/// <summary>Collects faces, which wind clockwise as seen from the front.</summary>
public sealed class Faces(Mesh mesh, Paint paint, int rows = 1)
{
    /// <summary>How dark the lower edge of a row is.</summary>
    private const float RowShade = 0.82f;

    /// <summary>A side from its foot to its head, laid in rows.</summary>
    public void AddSide(Vector3 foot, Vector3 head, Vector3 nextHead, Vector3 nextFoot)
    {
        if (rows == 1)
        {
            Add(foot, head, nextHead, nextFoot);
            return;
        }
        var below = paint with { Colour = paint.Colour.Lit(RowShade) };
        for (var row = 0; row < rows; row++)
        {
            float low = row / (float)rows;
            float high = (row + 1f) / rows;
            Add(
                [
                    Vector3.Lerp(foot, head, low),
                    Vector3.Lerp(foot, head, high),
                    Vector3.Lerp(nextFoot, nextHead, high),
                    Vector3.Lerp(nextFoot, nextHead, low),
                ],
                [1, 0, 0, 1],
                below
            );
        }
    }

    /// <summary>A flat convex polygon.</summary>
    public void Add(params ReadOnlySpan<Vector3> corners)
    {
        var normal = Vector3.Zero;
        for (var i = 2; i < corners.Length; i++)
            normal += Vector3.Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
        if (normal == Vector3.Zero)
            return;
        normal = Vector3.Normalize(normal);

        var first = mesh.Positions.Count;
        foreach (var corner in corners)
            Corner(corner, normal);
        for (var i = 2; i < corners.Length; i++)
            mesh.Triangles.AddRange([first, first + i - 1, first + i]);
    }

    /// <summary>A face that blends into another paint, with a weight from 0 to 1 for each corner.</summary>
    public void Add(ReadOnlySpan<Vector3> corners, ReadOnlySpan<float> parts, Paint into)
    {
        var first = mesh.Traits.Count;
        Add(corners);
        for (var i = first; i < mesh.Traits.Count; i++)
        {
            var part = parts[i - first];
            mesh.Colours[i] = Colour.Lerp(paint.Colour, into.Colour, part);
            mesh.Traits[i] = paint.Traits with
            {
                Wind = Mix(paint.Traits.Wind, into.Traits.Wind),
                Glow = Mix(paint.Traits.Glow, into.Traits.Glow),
            };

            float Mix(float mine, float theirs) => mine + (theirs - mine) * part;
        }
    }

    /// <summary>A smooth-shaded face: each corner has its own normal.</summary>
    public void AddRound(ReadOnlySpan<Vector3> corners, ReadOnlySpan<Vector3> normals)
    {
        var first = mesh.Positions.Count;
        for (var i = 0; i < corners.Length; i++)
            Corner(corners[i], normals[i]);
        for (var i = 2; i < corners.Length; i++)
            mesh.Triangles.AddRange([first, first + i - 1, first + i]);
    }

    private void Corner(Vector3 position, Vector3 normal)
    {
        mesh.Positions.Add(position);
        mesh.Normals.Add(normal);
        mesh.Colours.Add(paint.Colour);
        mesh.Traits.Add(paint.Traits);
    }
}

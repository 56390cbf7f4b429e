namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// Smooths the normals of its object's mesh when the object is created: vertices at one position share their normals
/// where the faces meet at less than the angle. Other objects with the same mesh are not affected.
/// </summary>
public class SmoothNormalBaker : Component
{
    public float smoothAngle = 180;

    protected override void WhenCreated()
    {
        if (SceneObject.Get<MeshRenderer>() is { Mesh: { } shared } holder)
        {
            holder.Mesh = shared.Copy();
            Bake(holder.Mesh, smoothAngle);
        }
    }

    public static void Bake(Mesh? mesh, float smoothAngle)
    {
        if (mesh is null)
            return;
        if (mesh.Normals.Count == 0)
            mesh.RecalculateNormals();

        var threshold = MathF.Cos(smoothAngle * Vectors.ToRadians);
        var before = mesh.Normals.ToArray();
        foreach (var corners in Enumerable.Range(0, mesh.Positions.Count).GroupBy(i => HashPosition(mesh.Positions[i])))
        {
            var together = corners.ToArray();
            if (together.Length < 2)
                continue;
            foreach (var i in together)
            {
                var sum = before[i];
                foreach (var j in together)
                {
                    if (j != i && Vector3.Dot(before[i], before[j]) >= threshold)
                        sum += before[j];
                }

                mesh.Normals[i] = sum.Normalised();
            }
        }
        mesh.Changed();
    }

    /// <summary>A key that is equal for positions that agree to a thousandth.</summary>
    public static long HashPosition(Vector3 v)
    {
        static long Thousandths(float part) => (int)MathF.Round(part * 1000);
        return (Thousandths(v.X) & 0xFFFFFF) << 40 | (Thousandths(v.Y) & 0xFFFFF) << 20 | Thousandths(v.Z) & 0xFFFFF;
    }
}

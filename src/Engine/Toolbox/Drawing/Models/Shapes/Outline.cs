namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>An extruded polygon. Its points are x and z, clockwise as seen from above.</summary>
public sealed class Outline : Shape
{
    public List<Vector2> Points = [];
    public float Height = 1;

    protected override void Build(Faces faces)
    {
        var up = Vector3.UnitY * Height;
        var foot = Points.Select(point => new Vector3(point.X, 0, point.Y)).ToArray();
        for (var i = 0; i < foot.Length; i++)
        {
            var next = foot[(i + 1) % foot.Length];
            faces.Add(next, next + up, foot[i] + up, foot[i]);
        }
        faces.Add([.. foot.Select(corner => corner + up)]);
        Array.Reverse(foot);
        faces.Add(foot);
    }
}

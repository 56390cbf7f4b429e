/*
 * Builds small meshes by hand and turns them into ground to walk on. Box and Ramp give sources,
 * and Show bakes these into a navigation mesh and puts it in place. The caller disposes what Show
 * returns.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Simple models for navigation meshes.</summary>
public static class Floors
{
    /// <summary>A box from one corner to the opposite one; without a height, a floor.</summary>
    public static NavigationSource Box(Vector3 low, Vector3 high, int area = 0)
    {
        var mesh = new Mesh();
        // The bits of i choose the corner: 6 is binary 110, so low X, high Y and high Z.
        for (var i = 0; i < 8; i++)
        {
            mesh.Positions.Add(
                new((i & 1) == 0 ? low.X : high.X, (i & 2) == 0 ? low.Y : high.Y, (i & 4) == 0 ? low.Z : high.Z)
            );
        }
        // In this order the triangles face upwards.
        AddSide(2, 6, 7, 3); // the top
        // Without a height the bottom would lie in the top, facing down.
        if (low.Y != high.Y)
        {
            AddSide(0, 1, 5, 4);
            AddSide(0, 2, 3, 1);
            AddSide(4, 5, 7, 6);
            AddSide(0, 4, 6, 2);
            AddSide(1, 3, 7, 5);
        }
        mesh.Changed();
        return new(mesh, Matrix4x4.Identity, area);

        void AddSide(int a, int b, int c, int d) => mesh.Triangles.AddRange([a, b, c, a, c, d]);
    }

    /// <summary>A ramp that rises along +x.</summary>
    public static NavigationSource Ramp(Vector3 low, Vector3 high)
    {
        var mesh = new Mesh();
        mesh.Positions.AddRange([low, low with { Z = high.Z }, high, high with { Z = low.Z }]);
        mesh.Triangles.AddRange([0, 1, 2, 0, 2, 3]);
        mesh.Changed();
        return new(mesh, Matrix4x4.Identity, 0);
    }

    public static IDisposable Show(NavigationSettings settings, params NavigationSource[] sources) =>
        Show(settings, Matrix4x4.Identity, sources);

    /// <summary>
    /// Result waits until the mesh is built.
    /// </summary>
    public static IDisposable Show(NavigationSettings settings, Matrix4x4 place, params NavigationSource[] sources) =>
        Ground.Show(NavigationMesh.Build(sources, settings, place).Result, place);
}

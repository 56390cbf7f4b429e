namespace Hexmarch.Engine.Rendering;

using System.Numerics;

/// <summary>
/// The sun's view for the shadow map: the ground that the main camera looks at, and all that could cast a shadow on it.
/// </summary>
internal readonly struct ShadowView
{
    private const float Smallest = 5;
    private const float Largest = 42;
    private const float Above = 30;

    /// <summary>The shadow map's resolution, which is the difference between medium and high quality.</summary>
    public static int Texels => Display.Quality > 1 ? 2048 : 1024;

    public readonly Matrix4x4 ToScreen;

    /// <summary>
    /// The texel size of the shadow map, the depth bias as a part of its depth range, and the normal offset against
    /// shadow acne.
    /// </summary>
    public readonly Vector3 Texel;

    public ShadowView(Vector3 direction, Camera camera)
    {
        var (centre, radius) = Ground(camera);
        var turn = Quaternion.Conjugate(Vectors.LookRotation(direction));
        var middle = Vector3.Transform(centre, turn);

        // Snapped to whole texels, or the edges of all shadows would crawl while the camera moves.
        var texel = 2 * radius / Texels;
        middle.X = MathF.Floor(middle.X / texel) * texel;
        middle.Y = MathF.Floor(middle.Y / texel) * texel;

        var depth = 2 * (radius + Above);
        var view = Matrix4x4.CreateFromQuaternion(turn);
        view.Translation = new(-middle.X, -middle.Y, depth / 2 - middle.Z);
        ToScreen =
            view * Matrix4x4.CreateScale(1 / radius, 1 / radius, 2 / depth) * Matrix4x4.CreateTranslation(0, 0, -1);
        Texel = new(1f / Texels, 0.03f / depth, 0.01f + 2 * texel);
    }

    /// <summary>A circle around the ground that the camera sees, up to the shadow distance.</summary>
    private static (Vector3 Centre, float Radius) Ground(Camera camera)
    {
        var (width, height) = camera.PixelSize;
        var middle = Meet(camera, new(width / 2f, height / 2f));
        var radius = 0f;
        foreach (var corner in (ReadOnlySpan<Vector2>)[new(0, 0), new(width, 0), new(0, height), new(width, height)])
            radius = Math.Max(radius, (Meet(camera, corner) - middle).Length());
        // A low camera sees far, but only near shadows need sharp edges.
        var near = (middle - camera.SceneObject.Position).Length() * 1.1f + 3;
        return (middle, Math.Clamp(MathF.Min(radius, near), Smallest, Largest));
    }

    private static Vector3 Meet(Camera camera, Vector2 point)
    {
        var ray = camera.ToRay(point);
        var ground = ray.MeetsGround() ?? ray.At(Largest);
        var way = ground - ray.Origin;
        return way.Length() <= Largest * 2 ? ground : ray.Origin + way.Normalised() * Largest * 2;
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Places covers, the decorations that lie on the ground.</summary>
public sealed class CoverService : GameService
{
    public static CoverService single { get; } = new();

    public void OnInit() { }

    public void OnUpdate() { }

    public void OnDestroy() { }

    /// <summary>
    /// The template's name is the cover's with a capital first letter. The angle is a heading in degrees.
    /// </summary>
    public SceneObject? MakeCover(string name, Vector3 position, float angle, float size)
    {
        if (name.Length == 0)
            return null;
        if (ObjectService.single.MakeCover(char.ToUpperInvariant(name[0]) + name[1..]) is not { } cover)
            return null;
        cover.Position = position;
        cover.Angles = new(0, angle, 0);
        cover.LocalScale = new(size);
        cover.Active = true;
        return cover;
    }

    public void DestroyCover(SceneObject obj) => ObjectService.single.DestroyObj(obj);
}

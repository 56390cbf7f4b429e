/*
 * Declares the copying of scene objects; calling it throws NotImplementedException.
 */
namespace Hexmarch;

internal static class Copying
{
    public static SceneObject Copy(SceneObject original) => throw new NotImplementedException();
}

namespace Hexmarch;

/// <summary>A picture that a camera paints anew in every frame: a minimap, a portrait, a magnifier.</summary>
public sealed class CameraPicture(int width, int height) : Texture
{
    public override int Width => width;
    public override int Height => height;

    /// <summary>Takes another size with the next frame.</summary>
    public void Resize(int newWidth, int newHeight) => (width, height) = (Math.Max(1, newWidth), Math.Max(1, newHeight));
}

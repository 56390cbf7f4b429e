/*
 * Uploads a texture's pixels in the constructor and owns the OpenGL texture until Dispose; Version
 * tells which state of the source was loaded.
 */
namespace Hexmarch.Engine.Rendering;

using Raylib_cs;
using Texture = Hexmarch.Engine.Texture;

/// <summary>A texture in GPU memory, with mipmaps.</summary>
internal sealed unsafe class GpuTexture : IDisposable
{
    /// <summary>Outlines are sharp up to this many pixels.</summary>
    private const int IconSize = 256;

    public GpuTexture(Texture texture)
    {
        Version = texture.Version;
        // An icon becomes 256 pixels wide with its proportions kept: 64 by 32 gives 256 by 128.
        // Math.Max avoids a division by zero.
        var width = texture is Icon ? IconSize : texture.Width;
        var picture =
            texture as Picture ?? texture.ToPicture(width, width * texture.Height / Math.Max(1, texture.Width));
        fixed (byte* pixels = picture.Pixels)
            Id = Rlgl.LoadTexture(pixels, picture.Width, picture.Height, PixelFormat.UncompressedR8G8B8A8, 1);
        var copies = 0;
        // The minifying filter set below reads mipmaps, so they have to exist.
        Rlgl.GenTextureMipmaps(Id, picture.Width, picture.Height, PixelFormat.UncompressedR8G8B8A8, &copies);
        Rlgl.TextureParameters(Id, Rlgl.TEXTURE_MIN_FILTER, Rlgl.TEXTURE_FILTER_MIP_LINEAR);
        Rlgl.TextureParameters(Id, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
    }

    public uint Id { get; }
    public int Version { get; }

    public void Dispose() => Rlgl.UnloadTexture(Id);
}

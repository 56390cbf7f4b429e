/*
 * Creates a framebuffer with a depth texture and, if wanted, a colour texture, and frees them
 * again. The constructor binds the buffer while it attaches the textures and unbinds it at the
 * end; Colour is null for a target of depths alone.
 */
namespace Hexmarch.Rendering;

using Raylib_cs;

/// <summary>A camera's picture or the sun's depths: what can be painted into.</summary>
internal sealed class GpuTarget : IDisposable
{
    public readonly uint Buffer, Depth;
    public readonly uint? Colour;
    public readonly int Width, Height;

    public unsafe GpuTarget(int width, int height, bool withColour = true)
    {
        (Width, Height) = (width, height);
        Buffer = Rlgl.LoadFramebuffer();
        Rlgl.EnableFramebuffer(Buffer);
        if (withColour)
        {
            Colour = Rlgl.LoadTexture(null, width, height, PixelFormat.UncompressedR8G8B8A8, 1);
            Rlgl.TextureParameters(Colour.Value, Rlgl.TEXTURE_MIN_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
            Rlgl.TextureParameters(Colour.Value, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
            Rlgl.FramebufferAttach(Buffer, Colour.Value, FramebufferAttachType.ColorChannel0, FramebufferAttachTextureType.Texture2D, 0);
        }
        else Rlgl.ActiveDrawBuffers(0);
        // False asks for a texture instead of a renderbuffer, so that shaders can read the depths.
        Depth = Rlgl.LoadTextureDepth(width, height, false);
        Rlgl.FramebufferAttach(Buffer, Depth, FramebufferAttachType.Depth, FramebufferAttachTextureType.Texture2D, 0);
        Rlgl.DisableFramebuffer();
    }

    /// <summary>
    /// The colour texture is not freed with the framebuffer and has to be unloaded by itself.
    /// </summary>
    public void Dispose()
    {
        if (Colour is { } colour) Rlgl.UnloadTexture(colour);
        // Takes its depths along.
        Rlgl.UnloadFramebuffer(Buffer);
    }
}

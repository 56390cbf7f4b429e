namespace Hexmarch.Engine.Rendering;

using Raylib_cs;

/// <summary>A framebuffer: a camera's render texture or, with depth only, the shadow map.</summary>
internal sealed unsafe class GpuTarget : IDisposable
{
    private readonly uint _buffer;

    public GpuTarget(int width, int height, bool withColour = true)
    {
        Width = width;
        Height = height;
        _buffer = Rlgl.LoadFramebuffer();
        Rlgl.EnableFramebuffer(_buffer);
        if (withColour)
        {
            Colour = Rlgl.LoadTexture(null, width, height, PixelFormat.UncompressedR8G8B8A8, 1);
            Rlgl.TextureParameters(Colour, Rlgl.TEXTURE_MIN_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
            Rlgl.TextureParameters(Colour, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
            Rlgl.TextureParameters(Colour, Rlgl.TEXTURE_WRAP_S, Rlgl.TEXTURE_WRAP_CLAMP);
            Rlgl.TextureParameters(Colour, Rlgl.TEXTURE_WRAP_T, Rlgl.TEXTURE_WRAP_CLAMP);
            Rlgl.FramebufferAttach(
                _buffer,
                Colour,
                FramebufferAttachType.ColorChannel0,
                FramebufferAttachTextureType.Texture2D,
                0
            );
        }
        Depth = Rlgl.LoadTextureDepth(width, height, false);
        Rlgl.FramebufferAttach(_buffer, Depth, FramebufferAttachType.Depth, FramebufferAttachTextureType.Texture2D, 0);
        Rlgl.DisableFramebuffer();
    }

    public int Width { get; }
    public int Height { get; }
    public uint Colour { get; }
    public uint Depth { get; }

    public void Begin()
    {
        Rlgl.EnableFramebuffer(_buffer);
        Rlgl.Viewport(0, 0, Width, Height);
    }

    public void Dispose()
    {
        if (Colour != 0)
            Rlgl.UnloadTexture(Colour);
        // This frees its depth attachment too.
        Rlgl.UnloadFramebuffer(_buffer);
    }
}

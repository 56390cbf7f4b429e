namespace Hexmarch.Engine.Rendering;

using Raylib_cs;

/// <summary>
/// A framebuffer: a camera's render texture or, with depth only, the shadow map. With samples, cameras draw into a second
/// one, whose edges are smooth, and <see cref="Resolve"/> brings the picture over.
/// </summary>
internal sealed unsafe class GpuTarget : IDisposable
{
    private readonly uint _buffer;
    private readonly MultisampledBuffer? _smooth;

    public GpuTarget(int width, int height, bool withColour = true, int samples = 0)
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
        else
        {
            // Up to OpenGL 4.0 a framebuffer is incomplete as long as it names a colour buffer that it does not have.
            const uint None = 0;
            ((delegate* unmanaged<uint, void>)NativeWindow.GlFunction("glDrawBuffer"))(None);
            ((delegate* unmanaged<uint, void>)NativeWindow.GlFunction("glReadBuffer"))(None);
        }
        if (samples > 0)
            _smooth = new(width, height, samples);
        Rlgl.DisableFramebuffer();
    }

    public int Width { get; }
    public int Height { get; }
    public uint Colour { get; }

    /// <summary>0 before a camera has drawn into it.</summary>
    public uint Depth { get; private set; }

    public void Begin()
    {
        Rlgl.EnableFramebuffer(_buffer);
        Rlgl.Viewport(0, 0, Width, Height);
    }

    /// <summary>For a camera. What a full-screen shader fills has no depth, which would take as much memory as its colours.</summary>
    public void BeginWithDepth()
    {
        if (Depth == 0)
        {
            Depth = Rlgl.LoadTextureDepth(Width, Height, false);
            _smooth?.FitDepth(Depth);
            const FramebufferAttachTextureType Texture = FramebufferAttachTextureType.Texture2D;
            Rlgl.FramebufferAttach(_buffer, Depth, FramebufferAttachType.Depth, Texture, 0);
        }
        Begin();
        _smooth?.Begin();
    }

    public void Resolve() => _smooth?.CopyInto(_buffer);

    public void Dispose()
    {
        _smooth?.Dispose();
        if (Colour != 0)
            Rlgl.UnloadTexture(Colour);
        // This frees its depth attachment too.
        Rlgl.UnloadFramebuffer(_buffer);
    }
}

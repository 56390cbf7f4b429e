/*
 * Holds multisampled colour and depth renderbuffers, which GpuTarget draws into and then resolves
 * into its own framebuffer. The constructor creates both; FitDepth gives the target's depth
 * texture the matching format before the first drawing, Begin binds the buffer, and CopyInto
 * brings colours and depth over. Both sides must agree in size and depth format for that copy to
 * work.
 */
namespace Hexmarch.Engine.Rendering;

using Raylib_cs;

/// <summary>A framebuffer with several samples for each pixel, which no shader can read before they are averaged.</summary>
internal sealed unsafe class MultisampledBuffer : IDisposable
{
    private const uint Renderbuffer = 0x8D41;
    private const uint ReadFramebuffer = 0x8CA8;
    private const uint DrawFramebuffer = 0x8CA9;
    private const uint Rgba8 = 0x8058;
    private const uint Depth = 0x1902;
    private const uint Depth24 = 0x81A6;
    private const uint WholeNumbers = 0x1405;
    private const uint Texture = 0x0DE1;
    private const uint ColourAndDepth = 0x4000 | 0x100;
    private const uint Nearest = 0x2600;

    private readonly int _width;
    private readonly int _height;
    private readonly uint _buffer = Rlgl.LoadFramebuffer();
    private readonly uint _colour;

    public MultisampledBuffer(int width, int height, int samples)
    {
        // Attach reads both sizes, so they are set before it is called.
        _width = width;
        _height = height;
        Rlgl.EnableFramebuffer(_buffer);
        _colour = Attach(Rgba8, samples, FramebufferAttachType.ColorChannel0);
        // Only the colour renderbuffer's name is kept, because Dispose has to delete that one
        // itself.
        Attach(Depth24, samples, FramebufferAttachType.Depth);
    }

    public void Begin() => Rlgl.EnableFramebuffer(_buffer);

    /// <summary>Depth is only copied between equal formats, and drivers choose different ones for a texture without one.</summary>
    public void FitDepth(uint texture)
    {
        ((delegate* unmanaged<uint, uint, void>)NativeWindow.GlFunction("glBindTexture"))(Texture, texture);
        var reserve = (delegate* unmanaged<uint, int, uint, int, int, int, uint, uint, void*, void>)
            NativeWindow.GlFunction("glTexImage2D");
        // Null data reserves storage without filling it; size and format match the depth
        // renderbuffer from Attach.
        reserve(Texture, 0, Depth24, _width, _height, 0, Depth, WholeNumbers, null);
        ((delegate* unmanaged<uint, uint, void>)NativeWindow.GlFunction("glBindTexture"))(Texture, 0);
    }

    public void CopyInto(uint buffer)
    {
        Rlgl.BindFramebuffer(ReadFramebuffer, _buffer);
        Rlgl.BindFramebuffer(DrawFramebuffer, buffer);
        var copy = (delegate* unmanaged<int, int, int, int, int, int, int, int, uint, uint, void>)
            NativeWindow.GlFunction("glBlitFramebuffer");
        // A multisampled blit needs rectangles of equal size, and one that includes depth needs
        // the nearest filter.
        copy(0, 0, _width, _height, 0, 0, _width, _height, ColourAndDepth, Nearest);
    }

    public void Dispose()
    {
        // This frees its depth too.
        Rlgl.UnloadFramebuffer(_buffer);
        // A pointer to a readonly field would need pinning, so a local copy supplies the address.
        var colour = _colour;
        ((delegate* unmanaged<int, uint*, void>)NativeWindow.GlFunction("glDeleteRenderbuffers"))(1, &colour);
    }

    /// <summary>
    /// Returns the new renderbuffer's name. It has to be bound before its storage can be reserved,
    /// and both attachments need the same sample count for the framebuffer to be complete.
    /// </summary>
    private uint Attach(uint format, int samples, FramebufferAttachType place)
    {
        uint store;
        ((delegate* unmanaged<int, uint*, void>)NativeWindow.GlFunction("glGenRenderbuffers"))(1, &store);
        ((delegate* unmanaged<uint, uint, void>)NativeWindow.GlFunction("glBindRenderbuffer"))(Renderbuffer, store);
        var reserve = (delegate* unmanaged<uint, int, uint, int, int, void>)
            NativeWindow.GlFunction("glRenderbufferStorageMultisample");
        reserve(Renderbuffer, samples, format, _width, _height);
        Rlgl.FramebufferAttach(_buffer, store, place, FramebufferAttachTextureType.Renderbuffer, 0);
        return store;
    }
}

namespace Hexmarch.Engine.Rendering;

using Raylib_cs;

/// <summary>
/// The switches of the graphics card. Three of us draw with it and each believes that it alone sets them: the renderer, Skia
/// and raylib, which expects to find them as it left them.
/// </summary>
internal static class GlState
{
    public static void GiveBack()
    {
        for (var slot = 3; slot >= 0; slot--)
        {
            Rlgl.ActiveTextureSlot(slot);
            Rlgl.DisableTexture();
        }
        Rlgl.DisableVertexArray();
        Rlgl.DisableVertexBuffer();
        Rlgl.DisableVertexBufferElement();
        Rlgl.DisableShader();
        Rlgl.DisableFramebuffer();
        Rlgl.Viewport(0, 0, GameWindow.Size.X, GameWindow.Size.Y);
        Rlgl.DisableScissorTest();
        Rlgl.DisableDepthTest();
        Rlgl.EnableDepthMask();
        Rlgl.EnableColorBlend();
        // It sets only what it believes to be different.
        Rlgl.SetBlendMode(Raylib_cs.BlendMode.Additive);
        Rlgl.SetBlendMode(Raylib_cs.BlendMode.Alpha);
        Rlgl.EnableBackfaceCulling();
        Rlgl.SetCullFace(1);
    }
}

namespace Hexmarch.Engine.Rendering;

using Raylib_cs;

/// <summary>
/// Restores the OpenGL state. The renderer, Skia and rlgl share one context, and rlgl expects the state as it left it.
/// </summary>
internal static class GlState
{
    public static void Restore()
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
        // rlgl sets the blend mode only when it differs from its cached one.
        Rlgl.SetBlendMode(Raylib_cs.BlendMode.Additive);
        Rlgl.SetBlendMode(Raylib_cs.BlendMode.Alpha);
        Rlgl.EnableBackfaceCulling();
        Rlgl.SetCullFace(1);
    }
}

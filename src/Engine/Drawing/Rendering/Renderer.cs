namespace Hexmarch.Engine.Rendering;

using System.Numerics;
using System.Runtime.InteropServices;
using Rlgl = Raylib_cs.Rlgl;

/// <summary>
/// Draws the scene for all cameras: builds the draw list, uploads it to the GPU at once, and issues one draw call for
/// each batch.
/// </summary>
internal static class Renderer
{
    /// <summary>The draw list of the last frame.</summary>
    public static DrawList DrawList { get; } = new();

    private static readonly List<Camera> Cameras = [];
    private static double _evictedAt;
    private static readonly GpuResourceCache<Mesh, GpuMesh> Meshes = new(
        mesh => new(mesh),
        (mesh, loaded) => mesh.Version != loaded.Version
    );
    private static readonly GpuResourceCache<Texture, GpuTexture> Textures = new(
        texture => new(texture),
        (texture, loaded) => texture.Version != loaded.Version
    );
    private static readonly GpuResourceCache<CameraPicture, GpuTarget> Targets = new(
        picture => picture.MakeTarget(),
        (picture, made) => (picture.Width, picture.Height) != (made.Width, made.Height)
    );

    private static GpuTarget? _sunDepth;
    private static GpuTarget? _window;
    private static GpuTriangles? _triangles;
    private static uint _noArray;
    private static (uint Id, int Rows) _motions;
    private static ShadowView? _sun;
    private static int _passNumber;

    public static void Draw()
    {
        if (!GameWindow.IsOpen)
            return;
        BuildDrawList();
        DrawPasses();
        if (_window is { } smaller)
        {
            smaller.Resolve();
            Rlgl.DisableFramebuffer();
            Rlgl.Viewport(0, 0, GameWindow.Size.X, GameWindow.Size.Y);
            if (DepthOfField.Current is { } effect)
                StretchWithBlur(smaller, effect);
            else
                Stretch("stretch", smaller.Colour, fromTop: false);
        }
        GlState.Restore();
        EvictWhenDue();
    }

    /// <summary>Most meshes and textures end with their scene. Those that the next one shares are uploaded again.</summary>
    public static void ReleaseScene()
    {
        Batches.Tidy();
        Meshes.EvictAll();
        Textures.EvictAll();
        Targets.EvictAll();
        WindowPainter.Context?.PurgeUnlockedResources(scratchResourcesOnly: false);
    }

    /// <summary>By the clock, not by frames: a slow machine must not hold on to its memory for longer.</summary>
    private static void EvictWhenDue()
    {
        const double Seconds = 10;
        const int UnusedMilliseconds = 1000;
        // A new stage begins at 0.
        if (Math.Abs(Stage.Clock.RealTime - _evictedAt) < Seconds)
            return;
        _evictedAt = Stage.Clock.RealTime;
        Batches.Tidy();
        Meshes.Tidy();
        Textures.Tidy();
        Targets.Tidy();
        // Skia's cache has no smaller limit of its own: a page that needs more would make its textures anew in every frame.
        WindowPainter.Context?.PurgeUnusedResources(UnusedMilliseconds);
        // Software GL keeps everything in our heap, also 1 MB for each program. Elsewhere this would cost milliseconds for
        // little.
        if (NativeWindow.IsSoftwareGl)
        {
            ShaderProgram.Tidy();
            Memory.TrimNativeHeap();
        }
    }

    /// <summary>Draws for one camera outside the frame's drawing. The shadow map is made for this camera.</summary>
    public static void DrawAlone(Camera camera)
    {
        if (!GameWindow.IsOpen)
            return;
        DrawList.Begin();
        AddShadowPass(camera);
        AddPass(camera);
        DrawPasses();
        GlState.Restore();
    }

    /// <summary>Culls the scene and builds this frame's draw list. No GPU calls.</summary>
    public static void BuildDrawList()
    {
        DrawList.Begin();
        AddShadowPass(Camera.Main);

        Cameras.Clear();
        Cameras.AddRange(Camera.Shown);
        // Render textures first: the window may show them.
        Cameras.Sort(
            static (a, b) =>
                (a.Target, b.Target) switch
                {
                    (null, not null) => 1,
                    (not null, null) => -1,
                    _ => a.Depth - b.Depth,
                }
        );
        foreach (var camera in Cameras)
            AddPass(camera);
    }

    private static void AddShadowPass(Camera? camera)
    {
        _sun = null;
        if (Display.Quality > 0 && Daylight.Current is { CastsShadows: true } day && camera is { SeesShadows: true })
        {
            var sun = new ShadowView(day.Direction, camera);
            _sun = sun;
            DrawList.Add(null, new(default, default, default, sun.ToScreen, new(sun.ToScreen), camera.Sees));
        }
    }

    private static void AddPass(Camera camera)
    {
        var toScreen = camera.View * camera.Projection;
        var place = camera.SceneObject;
        DrawList.Add(camera, new(place.Position, place.Right, place.Up, toScreen, new(toScreen), camera.Sees));
    }

    private static void DrawPasses()
    {
        DrawList.Instances.Send();
        DrawList.Triangles.Send();

        // Done here, since it flushes rlgl's own batch and unbinds our shader program.
        Rlgl.SetBlendMode(Raylib_cs.BlendMode.Alpha);
        Rlgl.SetBlendMode(Raylib_cs.BlendMode.AlphaPremultiply);
        if (_motions.Rows != PoseTexture.Rows.Count)
            _motions = (LoadMotions(_motions.Id), PoseTexture.Rows.Count);
        PrepareWindow();
        foreach (var pass in DrawList.Passes)
            Draw(pass);
    }

    /// <summary>Drops all GPU resources before the OpenGL context is destroyed.</summary>
    public static void ReleaseAll()
    {
        Meshes.Forget();
        Textures.Forget();
        Targets.Forget();
        ShaderProgram.Forget();
        DrawList.Instances.Forget();
        DrawList.Triangles.Forget();
        _sunDepth = null;
        _window = null;
        _triangles = null;
        _noArray = 0;
        _motions = default;
    }

    /// <summary>Uploads the pose texture after a new animation was baked into it.</summary>
    private static unsafe uint LoadMotions(uint former)
    {
        if (former != 0)
            Rlgl.UnloadTexture(former);
        fixed (Vector4* rows = CollectionsMarshal.AsSpan(PoseTexture.Rows))
        {
            return Rlgl.LoadTexture(
                rows,
                PoseTexture.Width,
                PoseTexture.Rows.Count / PoseTexture.Width,
                Raylib_cs.PixelFormat.UncompressedR32G32B32A32,
                1
            );
        }
    }

    private static void Draw(in RenderPass pass)
    {
        _passNumber++;
        Begin(pass);
        // Our space is left-handed, so OpenGL's back faces are our front faces.
        Rlgl.SetCullFace(0);
        for (var i = pass.FirstCall; i < pass.FirstCall + pass.Calls; i++)
            Draw(DrawList.Calls[i], pass);
        pass.Camera?.Target?.Changed();
    }

    private static void Begin(in RenderPass pass)
    {
        Rlgl.EnableDepthMask();
        if (pass.Camera is not { } camera)
        {
            if (_sunDepth?.Width != ShadowView.Texels)
            {
                _sunDepth?.Dispose();
                _sunDepth = new(ShadowView.Texels, ShadowView.Texels, withColour: false);
            }
            _sunDepth.BeginWithDepth();
            Rlgl.ClearScreenBuffers();
            return;
        }

        var (width, height) = camera.PixelSize;
        if (camera.Target is { } picture)
        {
            Targets.Get(picture).BeginWithDepth();
        }
        else if (_window is { } smaller)
        {
            smaller.BeginWithDepth();
        }
        else
        {
            Rlgl.DisableFramebuffer();
            Rlgl.Viewport(0, 0, width, height);
        }

        var colour = camera.Background;
        Rlgl.ClearColor(
            Colour.ToByte(colour.R * colour.A),
            Colour.ToByte(colour.G * colour.A),
            Colour.ToByte(colour.B * colour.A),
            Colour.ToByte(colour.A)
        );
        if (camera.Backdrop == Backdrop.Nothing)
            Rlgl.ColorMask(false, false, false, false);
        Rlgl.ClearScreenBuffers();
        Rlgl.ColorMask(true, true, true, true);
        if (camera.Backdrop == Backdrop.Sky)
            DrawSky(pass);
    }

    /// <summary>
    /// With a render scale other than 1 the cameras draw into an offscreen target, which is then stretched over the
    /// window.
    /// </summary>
    private static void PrepareWindow()
    {
        var scale = Display.RenderScale;
        var width = (int)(GameWindow.Size.X * scale);
        var height = (int)(GameWindow.Size.Y * scale);
        var isOffscreen = scale != 1 || DepthOfField.Current is not null;
        if (_window is not null && (!isOffscreen || (_window.Width, _window.Height) != (width, height)))
        {
            _window.Dispose();
            _window = null;
        }
        if (isOffscreen)
            _window ??= new(Math.Max(1, width), Math.Max(1, height), samples: NativeWindow.Samples);
    }

    /// <summary>Stretches a texture over the current render target.</summary>
    private static void Stretch(string shader, uint picture, bool fromTop, Material? through = null)
    {
        var program = ShaderProgram.Find(shader);
        program.Use();
        program.Set("picture", 0, picture);
        program.Set("hasPicture", fromTop ? 1 : -1);
        program.Set(through?.Numbers);
        var slot = 1;
        foreach (var (name, texture) in through?.Textures ?? [])
            program.Set(name, slot++, IdOf(texture));
        CoverAll();
    }

    private static void StretchWithBlur(GpuTarget world, DepthOfField effect)
    {
        var camera = Camera.Main!;
        Matrix4x4.Invert(camera.View * camera.Projection, out var fromScreen);
        var program = ShaderProgram.Find("focus");
        program.Use();
        program.Set("depth", 1, world.Depth);
        program.Set("fromScreen", fromScreen);
        program.Set("eye", camera.SceneObject.Position);
        program.Set("focus", new Vector3(effect.FocusDistance, effect.Range, effect.Blur));
        Stretch("focus", world.Colour, fromTop: false);
    }

    public static void Copy(Texture from, CameraPicture into, Material? through)
    {
        Rlgl.DrawRenderBatchActive();
        // A render texture that was never drawn is created here: creating one unbinds the current framebuffer.
        var picture = IdOf(from);
        foreach (var texture in (IEnumerable<Texture>?)through?.Textures.Values ?? [])
            IdOf(texture);
        Targets.Get(into).Begin();
        Stretch(through?.Shader ?? "stretch", picture, from is not CameraPicture, through);
        GlState.Restore();
    }

    public static void Fill(CameraPicture into, Material material)
    {
        Rlgl.DrawRenderBatchActive();
        Targets.Get(into).Begin();
        var program = ShaderProgram.Find(material.Shader);
        program.Use();
        program.Set("time", (float)Stage.Clock.RealTime);
        program.Set("size", new Vector2(into.Width, into.Height));
        program.Set("colour", material.Colour.ToVector());
        program.Set("secondColour", material.SecondColour.ToVector());
        program.Set(material.Numbers);
        CoverAll();
        GlState.Restore();
    }

    private static void DrawSky(in RenderPass pass)
    {
        var sky = Use("sky", ShaderFeatures.None, pass);
        Matrix4x4.Invert(pass.CameraView.ToScreen, out var fromScreen);
        sky.Set("fromScreen", fromScreen);
        CoverAll();
    }

    /// <summary>Draws a full-screen triangle with the current shader program.</summary>
    private static void CoverAll()
    {
        Rlgl.DisableColorBlend();
        Rlgl.DisableDepthTest();
        Rlgl.DisableBackfaceCulling();
        if (_noArray == 0)
            _noArray = Rlgl.LoadVertexArray();
        Rlgl.EnableVertexArray(_noArray);
        Rlgl.DrawVertexArray(0, 3);
    }

    private static void Draw(in DrawCall call, in RenderPass pass)
    {
        var isSolid = call.RenderState.Blend <= BlendMode.Cutout;
        if (call.RenderState.Order >= Material.OverlayQueue)
            Rlgl.DisableDepthTest();
        else
            Rlgl.EnableDepthTest();
        if (isSolid)
        {
            Rlgl.DisableColorBlend();
            Rlgl.EnableDepthMask();
            Rlgl.EnableBackfaceCulling();
        }
        else
        {
            Rlgl.EnableColorBlend();
            Rlgl.DisableDepthMask();
            Rlgl.DisableBackfaceCulling();
        }

        if (call.Mesh is null)
        {
            Use(call.RenderState, ShaderFeatures.None, pass);
            (_triangles ??= new()).Draw(DrawList.Triangles.Id, DrawList.Instances.Id, call.First, call.Count);
            return;
        }
        var mesh = Meshes.Get(call.Mesh);
        foreach (var part in mesh.Parts)
        {
            Use(call.RenderState, part.Features, pass);
            mesh.Draw(part, DrawList.Instances.Id, call.First, call.Count);
        }
    }

    /// <summary>Binds the variant of a material's shader that has just what the material, the mesh and the pass need.</summary>
    private static void Use(in RenderState state, ShaderFeatures features, in RenderPass pass)
    {
        if (pass.Camera is null)
        {
            Use("depth", ShaderFeatures.None, pass);
            return;
        }
        if (state.Texture is not null)
            features |= ShaderFeatures.Picture;
        if (state.Blend == BlendMode.Cutout)
            features |= ShaderFeatures.Cutout;
        if (_sun is not null && pass.Camera == Camera.Main)
            features |= ShaderFeatures.Shadows;
        if (GroundFog.IsSeenBy(pass.Camera))
            features |= ShaderFeatures.Fog;

        var program = Use(state.Shader, features, pass);
        program.Set(state.ShaderUniforms?.Values);
        if (state.Texture is not { } texture)
            return;
        program.Set("hasPicture", texture is CameraPicture ? -1 : 1);
        program.Set("picture", 0, IdOf(texture));
    }

    /// <summary>Binds a shader program. Its camera and light uniforms are set once a pass.</summary>
    private static ShaderProgram Use(string name, ShaderFeatures features, in RenderPass pass)
    {
        var program = ShaderProgram.Find(name, features);
        program.Use();
        if (program.RenderPass == _passNumber)
            return program;
        program.RenderPass = _passNumber;

        program.Set("toScreen", pass.CameraView.ToScreen);
        program.Set("eye", pass.CameraView.Eye);
        program.Set("time", (float)Stage.Clock.ExactTime);
        Daylight.Current.Tell(program);
        if (features.HasFlag(ShaderFeatures.Fog))
            GroundFog.Tell(program);
        program.Set("motions", 3, _motions.Id);
        if (features.HasFlag(ShaderFeatures.Shadows) && _sun is { } sun)
        {
            program.Set("toSun", sun.ToScreen);
            program.Set("sunTexel", sun.Texel);
            program.Set("sunDepth", 1, _sunDepth!.Depth);
        }
        return program;
    }

    public static uint IdOf(Texture texture) =>
        texture is CameraPicture picture ? Targets.Get(picture).Colour : Textures.Get(texture).Id;

    public static void Release(CameraPicture picture) => Targets.Evict(picture);

    public static unsafe Picture Read(CameraPicture picture)
    {
        var width = picture.Width;
        var height = picture.Height;
        var pixels = (byte*)
            Rlgl.ReadTexturePixels(IdOf(picture), width, height, Raylib_cs.PixelFormat.UncompressedR8G8B8A8);
        try
        {
            // OpenGL's rows begin at the bottom.
            var copy = new Picture(width, height);
            for (var y = 0; y < height; y++)
            {
                new ReadOnlySpan<byte>(pixels + (height - 1 - y) * width * 4, width * 4).CopyTo(
                    copy.Pixels.AsSpan(y * width * 4)
                );
            }

            return copy;
        }
        finally
        {
            Raylib_cs.Raylib.MemFree(pixels);
        }
    }
}

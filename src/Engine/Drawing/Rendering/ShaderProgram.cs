/*
 * Compiles GPU programs from embedded GLSL sources and keeps one for each pair of shader name and
 * feature flags. Find returns the cached program or builds it on the spot, which needs a current
 * OpenGL context. Use must then bind it before any Set, because OpenGL writes uniforms to the
 * bound program. The Set overloads get locations from Place and skip uniforms that the program
 * lacks.
 */
namespace Hexmarch.Engine.Rendering;

using System.Numerics;
using System.Text;
using Raylib_cs;

/// <summary>A GPU shader program, linked from the files in <c>Drawing/Shaders</c>.</summary>
internal sealed unsafe class ShaderProgram
{
    private static readonly Dictionary<(string Name, ShaderFeatures Features), ShaderProgram> Known = [];

    private readonly uint _id;
    /// <summary>
    /// Uniform locations by name, with -1 for those the program lacks, so that these too are looked
    /// up just once.
    /// </summary>
    private readonly Dictionary<string, int> _places = [];
    private readonly HashSet<string> _numbers = [];
    private bool _isUsed;

    /// <summary>Full-screen shaders, which stand alone.</summary>
    private static readonly string[] Flat =
    [
        "stretch",
        "blur",
        "clear",
        "paint",
        "merge",
        "heat",
        "straight",
        "hexes",
        "focus",
    ];

    private ShaderProgram(string name, ShaderFeatures features)
    {
        var isFlat = Flat.Contains(name);
        var spatialShader = name is "sky" ? "sky.vert" : "world.vert";
        var corners = Text(features, isFlat ? "stretch.vert" : spatialShader);
        // Flat shaders, "sky" and "depth" go without the lighting code. For the others light.glsl
        // comes first, since GLSL needs declarations ahead of their use.
        var dots =
            isFlat || name is "sky" or "depth"
                ? Text(features, $"{name}.frag")
                : Text(features, "light.glsl", $"{name}.frag");
        fixed (
            byte* vertex = corners,
                fragment = dots
        )
        {
            _id = Rlgl.LoadShaderCode((sbyte*)vertex, (sbyte*)fragment);
        }

        // rlgl answers a failed compile or link with its default program's id. Throwing here also
        // keeps the failure out of Known, as Find adds only after the constructor returns.
        if (_id == Rlgl.GetShaderIdDefault())
            throw new InvalidOperationException($"the shader \"{name}\" does not compile");
    }

    public static ShaderProgram Find(string name, ShaderFeatures features = ShaderFeatures.None)
    {
        if (!Known.TryGetValue((name, features), out var program))
            Known.Add((name, features), program = new(name, features));
        program._isUsed = true;
        return program;
    }

    /// <summary>Deletes the programs that have not been used since the last call.</summary>
    public static void Tidy()
    {
        foreach (var (key, program) in Known)
        {
            // A program found once since the last call is kept now and its flag cleared; if not
            // found again, it is deleted next time. Callers must therefore ask Find anew instead
            // of holding on to a program.
            if (!program._isUsed)
            {
                Rlgl.UnloadShaderProgram(program._id);
                Known.Remove(key);
            }
            program._isUsed = false;
        }
    }

    /// <summary>Drops all programs before the OpenGL context is destroyed.</summary>
    public static void Forget() => Known.Clear();

    /// <summary>The pass whose camera and light uniforms were set last.</summary>
    public int RenderPass;

    public void Use() => Rlgl.EnableShader(_id);

    public void Set(string name, float value) => Set(name, &value, ShaderUniformDataType.Float);

    public void Set(string name, Vector2 value) => Set(name, &value, ShaderUniformDataType.Vec2);

    public void Set(string name, Vector3 value) => Set(name, &value, ShaderUniformDataType.Vec3);

    public void Set(string name, Vector4 value) => Set(name, &value, ShaderUniformDataType.Vec4);

    public void Set(string name, in Matrix4x4 value)
    {
        // System.Numerics keeps the translation in the fourth row, raylib in the fourth column.
        if (Place(name) is >= 0 and var place)
            Rlgl.SetUniformMatrix(place, Matrix4x4.Transpose(value));
    }

    /// <summary>Sets a material's own uniforms. Those that only the previous material had are reset to 0.</summary>
    public void Set(Dictionary<string, float>? numbers)
    {
        // Uniforms keep their values between draws: after a material with "glow" at 0.5, a call
        // with null writes 0 to it here.
        foreach (var name in _numbers)
        {
            if (numbers?.ContainsKey(name) != true)
                Set(name, 0f);
        }

        if (numbers is null)
            return;
        foreach (var (name, value) in numbers)
        {
            Set(name, value);
            _numbers.Add(name);
        }
    }

    /// <summary>Binds a texture to a texture unit and sets the sampler uniform.</summary>
    public void Set(string name, int slot, uint texture)
    {
        // Without the sampler, the texture unit keeps what was bound to it.
        if (Place(name) < 0)
            return;
        Set(name, &slot, ShaderUniformDataType.Int);
        Rlgl.ActiveTextureSlot(slot);
        Rlgl.EnableTexture(texture);
    }

    private void Set(string name, void* value, ShaderUniformDataType type)
    {
        if (Place(name) is >= 0 and var place)
            Rlgl.SetUniform(place, value, (int)type, 1);
    }

    private int Place(string name)
    {
        if (_places.TryGetValue(name, out var place))
            return place;
        fixed (byte* text = Encoding.ASCII.GetBytes(name + '\0'))
            place = Rlgl.GetLocationUniform(_id, (sbyte*)text);
        _places.Add(name, place);
        return place;
    }

    private static byte[] Text(ShaderFeatures features, params string[] files)
    {
        // GLSL wants #version first, and macros must precede the code that tests them. Picture |
        // Fog defines PICTURE and FOG; None is 0 and never passes the test.
        var text = new StringBuilder("#version 330 core\n");
        foreach (var feature in Enum.GetValues<ShaderFeatures>())
        {
            if ((features & feature) != 0)
                text.AppendLine($"#define {feature.ToString().ToUpperInvariant()}");
        }
        foreach (var file in files.Prepend("common.glsl"))
        {
            using var stream =
                typeof(ShaderProgram).Assembly.GetManifestResourceStream($"Shaders/{file}")
                ?? throw new FileNotFoundException($"no shader file {file}");
            text.AppendLine(new StreamReader(stream).ReadToEnd());
        }
        // The closing NUL ends the C string that rlgl reads from a bare pointer.
        return Encoding.ASCII.GetBytes(text.Append('\0').ToString());
    }
}

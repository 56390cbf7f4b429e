namespace Hexmarch.Engine;

using Hexmarch.Engine.Rendering;

public enum BlendMode
{
    Opaque,
    Cutout,
    Fade,
    Transparent,
}

/// <summary>
/// How a surface looks. Objects with equal materials share one draw call, also when only the colour differs, so
/// colouring thousands of them one by one costs nothing extra.
/// </summary>
public sealed class Material : IShared
{
    /// <summary>
    /// Version counters over all materials, for colours and for everything else: while they are unchanged, no batch has
    /// to check its materials.
    /// </summary>
    internal static int Recolourings { get; private set; }
    internal static int Changes { get; private set; }

    /// <summary>From this <see cref="Queue"/> on, surfaces are drawn without the depth test: maps, arrows.</summary>
    public const int OverlayQueue = 4000;

    private string _shader = "lit";
    private BlendMode _blend;
    private Colour _colour = Colour.White;
    private Colour _secondColour = Colour.White;
    private Texture? _texture;
    private int _queue = -1;
    private ShaderUniforms? _forShader;

    /// <summary>The value of <see cref="Changes"/> after this material's last change.</summary>
    internal int LastChange { get; private set; }

    public string Name { get; set; } = "";

    /// <summary>The name of a program in <c>Drawing/Shaders</c>: lit, plain, ribbon, puff.</summary>
    public string Shader
    {
        get => _shader;
        set => Change(ref _shader, value);
    }
    public BlendMode Blend
    {
        get => _blend;
        set => Change(ref _blend, value);
    }
    public Colour Colour
    {
        get => _colour;
        set => Recolour(ref _colour, value);
    }

    /// <summary>The colour at the end of a ribbon; elsewhere unused.</summary>
    public Colour SecondColour
    {
        get => _secondColour;
        set => Recolour(ref _secondColour, value);
    }
    public Texture? Texture
    {
        get => _texture;
        set => Change(ref _texture, value);
    }

    /// <summary>The render queue: lower ones are drawn first; -1 takes the blend mode's default.</summary>
    public int Queue
    {
        get => _queue;
        set => Change(ref _queue, value);
    }

    internal int Order =>
        _queue >= 0
            ? _queue
            : _blend switch
            {
                BlendMode.Opaque => 2000,
                BlendMode.Cutout => 2450,
                _ => 3000,
            };

    /// <summary>Colours by name, with or without a leading underscore: "Color" and "Color2".</summary>
    public void SetColour(string name, Colour colour)
    {
        if (name.TrimStart('_') is "Color2")
            SecondColour = colour;
        else
            Colour = colour;
    }

    /// <summary>
    /// The material's float shader uniforms, by name. Replace the dictionary or use <see cref="SetNumber"/>.
    /// </summary>
    public Dictionary<string, float> Numbers
    {
        get => ForShader?.Values ?? [];
        set => Change(ref _forShader, value.Count > 0 ? new(value) : null);
    }

    internal ShaderUniforms? ForShader => _forShader;

    public void SetNumber(string name, float value) => Numbers = new(Numbers) { [name] = value };

    /// <summary>Further textures by uniform name, for shaders that combine several.</summary>
    public Dictionary<string, Texture> Textures { get; private init; } = [];

    public Material Copy() =>
        new()
        {
            Name = Name,
            Shader = Shader,
            Blend = Blend,
            Colour = Colour,
            SecondColour = SecondColour,
            Texture = Texture,
            Queue = Queue,
            Numbers = Numbers,
            Textures = new(Textures),
        };

    public override string ToString() => Name;

    private static void Recolour(ref Colour field, Colour value)
    {
        if (field == value)
            return;
        field = value;
        Recolourings++;
    }

    private void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        LastChange = ++Changes;
    }
}

namespace Hexmarch.Engine.Rendering;

/// <summary>
/// What a variant of a shader is compiled with; each is a macro in capitals. Software GL runs both sides of every branch
/// for every pixel, and a mere mention of <c>discard</c> costs it the early depth test.
/// </summary>
[Flags]
internal enum ShaderFeatures
{
    None = 0,
    Picture = 1,
    Cutout = 2,
    Shadows = 4,
    Fog = 8,
    Land = 16,
    Water = 32,
}

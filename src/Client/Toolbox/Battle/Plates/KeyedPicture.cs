namespace Game.Scripts.Panel;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>A picture that a sign or a marker shows for a key.</summary>
[Saved]
public sealed class KeyedPicture
{
    public string key = "";
    public Texture? sprite;
    public Colour colour = Colour.White;
}

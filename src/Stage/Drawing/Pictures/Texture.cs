namespace Hexmarch;

/// <summary>What can be laid on a surface: a <see cref="Picture"/> or what a camera sees.</summary>
public abstract class Texture
{
    public abstract int Width { get; }
    public abstract int Height { get; }

    /// <summary>Another number after every change of the content.</summary>
    public int Version { get; private set; }

    public void Changed() => Version++;
}

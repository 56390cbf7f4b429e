namespace Hexmarch;

/// <summary>
/// Something that many use and nobody copies: a resource that is loaded by name (a picture, a mesh, a sound, settings) or a
/// value that never changes.
/// </summary>
public interface IShared;

namespace Hexmarch;

/// <summary>
/// An asset that is shared and never cloned: a resource loaded by name (texture, mesh, sound, settings) or an immutable
/// value.
/// </summary>
public interface IShared;

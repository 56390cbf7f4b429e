namespace Kiv.Elements;

/// <summary>
/// An object on the map, as parts, skills, overlays and services use it. It has its own namespace because the UI
/// documents also have an Element class.
/// </summary>
public interface Element : RealObject, DefineObject, SelectObject
{
    /// <summary>Removes the element from play; it returns to the pool a moment later.</summary>
    void Recovery();
    void Show();
    void Hide();
    void Log(string key);
}

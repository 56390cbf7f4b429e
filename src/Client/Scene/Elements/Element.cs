namespace Kiv.Elements;

/// <summary>
/// A thing on the map as parts, skills, overlays and services see it. It has a namespace of its own because the
/// documents have an element too.
/// </summary>
public interface Element : RealObject, DefineObject, SelectObject
{
    /// <summary>Ends its life; it goes back to the pool a moment later.</summary>
    void Recovery();
    void Show();
    void Hide();
    void Log(string key);
}

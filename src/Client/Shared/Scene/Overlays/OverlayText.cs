namespace Kiv;

using System.Globalization;
using Hexmarch.Engine;

/// <summary>
/// A short-lived text on an <see cref="OverlayItem"/>, such as a number of losses. A subclass animates and closes it.
/// </summary>
public class OverlayText : Component
{
    public OverlayItem? item;

    /// <summary>The name of its template, by which it is pooled.</summary>
    public string type = "";

    public void Play(string text) => OnPlay(text);

    /// <summary>Plays the amount without its sign.</summary>
    public void Play(int value)
    {
        if (item is { show: true })
            OnPlay(Math.Abs((long)value).ToString(CultureInfo.InvariantCulture));
        else
            Close();
    }

    public void Play(IEnumerable<int> values)
    {
        foreach (var value in values)
            Play(value);
    }

    public void Close() => OverlayService.single.ReturnOverlayText(this);

    public virtual void OnPlay(string text) { }
}

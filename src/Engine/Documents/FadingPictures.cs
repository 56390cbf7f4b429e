namespace Hexmarch.Engine.Documents;

using System.Numerics;
using SkiaSharp;

/// <summary>
/// Pictures of elements whose opacity is changing. They are painted once and then only blended, so that a page that fades
/// in is not painted anew in every frame.
/// </summary>
internal sealed class FadingPictures
{
    private readonly Dictionary<Element, Entry> _entries = [];

    private sealed record Entry(SKImage Picture, SKRectI Place)
    {
        public bool IsUsed { get; set; }
    }

    public bool Has(Element element) => _entries.ContainsKey(element);

    /// <param name="place">the pixels of the screen that it covers; the picture may be larger</param>
    public void Add(Element element, SKImage picture, SKRectI place) => _entries.Add(element, new(picture, place));

    /// <summary>False when the element has no picture.</summary>
    public bool Show(Element element, SKCanvas canvas, Vector2 origin, SKPaint fade)
    {
        if (!_entries.TryGetValue(element, out var entry))
            return false;
        entry.IsUsed = true;
        var sampling = new SKSamplingOptions(SKFilterMode.Nearest);
        var (width, height) = (entry.Place.Width, entry.Place.Height);
        var target = SKRect.Create(entry.Place.Left + origin.X, entry.Place.Top + origin.Y, width, height);
        canvas.DrawImage(entry.Picture, SKRect.Create(width, height), target, sampling, fade);
        return true;
    }

    public void Forget(Element element)
    {
        if (_entries.Remove(element, out var entry))
            entry.Picture.Dispose();
    }

    /// <summary>Forgets those that were not shown since the last call: they have stopped fading.</summary>
    public void ForgetUnused()
    {
        foreach (var (element, entry) in _entries)
        {
            if (!entry.IsUsed)
                Forget(element);
            entry.IsUsed = false;
        }
    }

    public void Clear()
    {
        foreach (var entry in _entries.Values)
            entry.Picture.Dispose();
        _entries.Clear();
    }
}

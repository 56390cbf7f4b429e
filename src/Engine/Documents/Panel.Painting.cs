namespace Hexmarch.Engine.Documents;

using Hexmarch.Engine.Painting;
using SkiaSharp;

public sealed partial class Panel
{
    private readonly Painter _painter = new();
    private readonly List<Layer> _layers = [];

    /// <summary>Repaints the dirty rectangles and draws all documents on the canvas, lowest first.</summary>
    /// <param name="makeSurface">makes the pictures that are kept; without it they stay in memory</param>
    public void Paint(SKCanvas screen, Func<SKSizeI, SKSurface>? makeSurface = null)
    {
        // An interface below may have left the matrix of the last thing that it painted.
        screen.ResetMatrix();
        var size = new SKSizeI((int)_pixels.X, (int)_pixels.Y);
        for (var i = 0; i < Root.Parts.Count; i++)
            LayerOf(Root.Parts[i]).Refresh(_painter, size, _scale, makeSurface ?? InMemory);
        for (var i = 0; i < Root.Parts.Count; i++)
            LayerOf(Root.Parts[i]).Show(screen);
    }

    private static SKSurface InMemory(SKSizeI size) => SKSurface.Create(new SKImageInfo(size.Width, size.Height));

    /// <summary>Marks the area that a removed element covered as dirty.</summary>
    internal void Damage(Element element)
    {
        if (element.Parent == Root)
        {
            var at = _layers.FindIndex(layer => layer.Element == element);
            if (at < 0)
                return;
            _layers[at].Dispose();
            _layers.RemoveAt(at);
            return;
        }
        var top = element;
        while (top.Parent is { } parent && parent != Root)
            top = parent;
        var layer = LayerOf(top);
        layer.Damage(element.Reach);
        for (var above = element.Parent; above is not null; above = above.Parent)
            layer.ForgetFading(above);
    }

    private Layer LayerOf(Element top)
    {
        foreach (var layer in _layers)
        {
            if (layer.Element == top)
                return layer;
        }

        var made = new Layer(top);
        _layers.Add(made);
        return made;
    }

    /// <summary>Frees the cached surfaces. They are painted again when the panel is shown.</summary>
    internal void DropPictures()
    {
        foreach (var layer in _layers)
            layer.Dispose();
        _layers.Clear();
    }
}

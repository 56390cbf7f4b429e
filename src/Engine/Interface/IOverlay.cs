namespace Hexmarch.Engine;

using System.Numerics;
using SkiaSharp;

/// <summary>
/// A UI layer over the 3D view: a panel of documents or a canvas. Points are pixels from the bottom left.
/// </summary>
internal interface IOverlay
{
    /// <summary>Higher ones are drawn later and take the pointer first. Documents stand above all canvases.</summary>
    float Order { get; }

    /// <summary>Whether a press here would be taken.</summary>
    bool Takes(Vector2 point);

    /// <summary>
    /// Whether a press here would not reach the world below; a name plate over a building lets it through.
    /// </summary>
    bool KeepsFromWorld(Vector2 point);

    /// <summary>The control that a press here would reach, or the part of the screen that changes as a whole.</summary>
    object? ControlAt(Vector2 point) => this;

    /// <summary>A press begins here, at a point that the overlay takes.</summary>
    void Down(int pointer, Vector2 point, int button);
    void Move(int pointer, Vector2 point);
    void Up(int pointer, Vector2 point, int button);
    void Wheel(Vector2 point, Vector2 notches);

    /// <summary>Presses the topmost control that answers Escape or Enter and that the pointer could reach. False without one.</summary>
    bool Answer(Key key) => false;

    /// <summary>The mouse is over something else.</summary>
    void LeaveHover();

    /// <param name="makeSurface">makes pictures that are kept from frame to frame</param>
    void Paint(SKCanvas screen, Func<SKSizeI, SKSurface> makeSurface);

    /// <summary>Drops the cached surfaces when the window closes.</summary>
    void DropPictures();
}

namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A read-out of the device, the screen and the frame rate, for developers.</summary>
public class DeviceInfo : Component
{
    private const string Format =
        "device: {0}; platform: {1}; devicePlatform: {2}; canvas: {3}; screen: {4}; resolution: {5}; current: {6}; "
        + "camera: {7}; scaleCamera: {8}; Quality: {9}; FrameRate: {10}; FPS: {11}; CPU: {12}; GPU: {13};";

    public Text? text;
    public List<Camera> list = [];
    public Camera? current;

    /// <summary>The present camera while its object is active, else the first one of the list that is.</summary>
    public Camera? camera =>
        current?.SceneObject.Active == true ? current : current = list.Find(one => one.SceneObject.Active) ?? current;

    protected override void EachFrame()
    {
        var pixels = camera?.PixelSize ?? default;
        var scaled = new Vector2(pixels.X, pixels.Y) * Display.RenderScale;
        var framesPerSecond = Stage.Clock.RealDelta > 0 ? (int)(1 / Stage.Clock.RealDelta) : 0;
        text?.Content = NodeTexts.Format(
            Format,
            GameCenter.GetDevice(),
            GameCenter.GetPlatform(),
            GameCenter.GetDevicePlatform(),
            SystemInput.canvasSize,
            SystemInput.screenSize,
            SystemInput.resolution,
            Display.Resolution,
            pixels,
            scaled,
            Display.Quality,
            Display.FrameRate,
            framesPerSecond,
            (int)FrameTimes.Present.Processor,
            (int)FrameTimes.Present.Gpu
        );
    }
}

/*
 * Turns cell values into a coloured picture in eight queued steps, which the base class runs one
 * per late frame. The values are stretched to bytes and written to a texture, which then passes
 * through blur, heat colours and sharpening before it is shown.
 */
namespace Kiv;

using Hexmarch.Engine;

/// <summary>Shows how strong something is in each cell, from 0 to 100, in warmer and warmer colours.</summary>
public sealed class Heatmap : CellPicture<Heatmap.Status>
{
    public enum Status
    {
        None,
        Analysis,
        Handle,
        Make,
        Before,
        Blur,
        Heat,
        Clear,
        Result,
        Render,
    }

    /// <summary>
    /// Stretches 0 to 100 over the range of a byte; the cast drops the fraction, so 50 becomes 127.
    /// A value of 101 would give 257.55, more than a byte holds.
    /// </summary>
    private const double ToByte = 2.55;

    public Material heatmapMaterial = new() { Shader = "heat" };

    private Picture? _origin;

    /// <summary>It has only one pixel per cell.</summary>
    public Heatmap()
    {
        lowPixel = 1;
        // Even with 0 repeats the picture goes once through the blur material; only a radius of 0
        // or less, or a missing material, skips that.
        blurTimes = 0;
    }

    /// <summary>A finished picture needs nothing more.</summary>
    public void Handle(Texture texture) { }

    public byte[][] MockData(Texture texture) => MockData(texture, random => (byte)random.Next(byte.MaxValue));

    protected override IEnumerable<(Status, Action)> Steps(byte[][] data) =>
        [
            (
                Status.Analysis,
                () => data = Array.ConvertAll(data, column => Array.ConvertAll(column, value => (byte)(value * ToByte)))
            ),
            (Status.Handle, () => EngineTools.DataToTexture(mapResolution.X, mapResolution.Y, data, ref _origin, 1)),
            (
                Status.Make,
                () =>
                {
                    // The values go into target, not source, because Pass swaps the two before it
                    // paints and so reads what was last written to target.
                    Begin(_origin!.Width, _origin.Height);
                    target!.Copy(_origin);
                }
            ),
            (Status.Blur, () => Pass(OnBlurImage)),
            (Status.Heat, () => Pass((from, into) => into.Copy(from, heatmapMaterial))),
            (Status.Clear, () => Pass(OnClearImage)),
            (Status.Result, Finish),
            (Status.Render, Show),
        ];
}

/*
 * Turns a grid of side numbers into one coloured picture, as a queue of steps that the base class
 * runs one per late frame. Each side gets a mask, each mask is painted in its colour, and the
 * three are merged, blurred, sharpened and shown. Steps hand their results over through fields, so
 * their order matters. Mock takes a shorter path in a single call, on the same masks and pictures.
 */
namespace Kiv;

using Hexmarch.Engine;

/// <summary>Shows which of three sides holds each cell. The value of a cell is its side, from 1 to 3.</summary>
public sealed class Forcemap : CellPicture<Forcemap.Status>
{
    /// <summary>
    /// None stands first because the base class reports the default, 0, while its queue is empty.
    /// The names are not in working order: Make runs before Handle.
    /// </summary>
    public enum Status
    {
        None,
        Analysis,
        Handle,
        Make,
        MakeOther,
        Merge,
        Blur,
        Clear,
        Result,
        Render,
    }

    private const int Sides = 3;

    /// <summary>Pixels per cell on each axis.</summary>
    public int times = 4;

    /// <summary>Gives each side its colour.</summary>
    public Material? fource1 = Paint(0.89f, 0.34f, 0.3f),
        fource2 = Paint(0.25f, 0.53f, 0.85f),
        fource3 = Paint(0.94f, 0.73f, 0.22f);
    public Material mergeMaterial = new() { Shader = "merge" };

    private readonly Picture?[] _masks = new Picture?[Sides];
    private readonly CameraPicture?[] _painted = new CameraPicture?[Sides];

    private static Material Paint(float red, float green, float blue) =>
        new()
        {
            Shader = "paint",
            Numbers = new()
            {
                ["red"] = red,
                ["green"] = green,
                ["blue"] = blue,
            },
        };

    /// <summary>
    /// Only the list is built here; mapResolution, times and the materials are read when a step
    /// runs. Three sides make 13 steps: 1 analysis, 3 masks, 3 paintings and 6 for the whole
    /// picture.
    /// </summary>
    protected override IEnumerable<(Status, Action)> Steps(byte[][] data)
    {
        // Filled by the Analysis step; the Make steps index into it and would fail if they ran
        // first.
        byte[][][] held = [];
        return
        [
            (Status.Analysis, () => held = [.. Enumerable.Range(1, Sides).Select(side => HeldBy(side, data))]),
            .. EachSide(
                Status.Make,
                i => EngineTools.DataToTexture(mapResolution.X, mapResolution.Y, held[i], ref _masks[i], times)
            ),
            .. EachSide(Status.Handle, PaintSide),
            (Status.MakeOther, () => Begin(mapResolution.X * times, mapResolution.Y * times)),
            (Status.Merge, () => Pass(MergeSides)),
            (Status.Blur, () => Pass(OnBlurImage)),
            (Status.Clear, () => Pass(OnClearImage)),
            (Status.Result, Finish),
            (Status.Render, Show),
        ];

        static IEnumerable<(Status, Action)> EachSide(Status status, Action<int> work) =>
            Enumerable.Range(0, Sides).Select(i => (status, (Action)(() => work(i))));
    }

    /// <summary>
    /// For side 2 the column 1, 0, 2 becomes 0, 0, 255. A value outside 1 to 3 gives 0 in all three
    /// masks.
    /// </summary>
    private static byte[][] HeldBy(int side, byte[][] data) =>
        Array.ConvertAll(data, column => Array.ConvertAll(column, value => value == side ? byte.MaxValue : (byte)0));

    private void PaintSide(int i)
    {
        EngineTools.SetupRenderTexture(_masks[i]!.Width, _masks[i]!.Height, ref _painted[i]);
        _painted[i]!.Copy(
            _masks[i]!,
            i switch
            {
                0 => fource1,
                1 => fource2,
                _ => fource3,
            }
        );
    }

    /// <summary>
    /// In the queue, from is the still empty picture of Begin; the content comes from the painted
    /// pictures, so PaintSide must have run for every side.
    /// </summary>
    private void MergeSides(Texture from, CameraPicture into)
    {
        for (var i = 0; i < Sides; i++)
            mergeMaterial.Textures[$"_Tex{i + 1}"] = _painted[i]!;
        into.Copy(from, mergeMaterial);
    }

    /// <summary>
    /// Pictures over each other, the last one on top: each hides the ones below it wherever it shows anything.
    /// </summary>
    public Picture Merge(IReadOnlyList<Picture> textures)
    {
        var merged = new Picture(mapResolution.X, mapResolution.Y);
        foreach (var texture in textures)
        {
            for (var at = 0; at < merged.Pixels.Length; at += 4)
            {
                // The first picture is copied whole, clear pixels included. A later one replaces
                // all four bytes where its fourth is above 0, without blending, so even 1 hides
                // what lies below.
                if (texture == textures[0] || texture.Pixels[at + 3] > 0)
                    texture.Pixels.AsSpan(at, 4).CopyTo(merged.Pixels.AsSpan(at));
            }
        }

        return merged;
    }

    public static Picture ToTexture2D(CameraPicture renderTexture) =>
        EngineTools.RenderTextureToTexture2D(renderTexture);

    public static CameraPicture ToRenderTexture(Texture texture)
    {
        CameraPicture? made = null;
        EngineTools.ToRenderTexture(texture, ref made);
        return made!;
    }

    /// <summary>Cells that a side holds, scattered all over.</summary>
    public byte[][] MockData(Texture texture, int side) =>
        MockData(texture, random => random.Next(8) == side ? byte.MaxValue : (byte)0);

    /// <summary>Paints sample data at once, to preview the materials.</summary>
    public void Mock()
    {
        for (var i = 0; i < Sides; i++)
        {
            EngineTools.SetupTexture2D(mapResolution.X, mapResolution.Y, ref _masks[i]);
            // Each call starts a new generator from the same seed, so the sides see the same
            // draws: a draw of 2 marks a cell for side 2 only.
            EngineTools.DataToTexture(mapResolution.X, mapResolution.Y, MockData(_masks[i]!, i + 1), ref _masks[i], 1);
            PaintSide(i);
        }
        Begin(mapResolution.X * times, mapResolution.Y * times);
        var merged = new CameraPicture(target!.Width, target.Height);
        MergeSides(source!, merged);
        OnClearImage(merged, target);
        if (spriteRenderer is not null)
        {
            // With a size of 100 the scale is 10, so a target 200 wide gives 100 * 10 / 200 = 5.
            spriteRenderer.SceneObject.LocalScale = new(
                size.X * scale.X / target.Width,
                size.Y * scale.Y / target.Height,
                1
            );
        }
    }
}

namespace Kiv;

using Hexmarch;

/// <summary>Shows which of three sides holds each cell. The value of a cell is its side, from 1 to 3.</summary>
public sealed class Forcemap : CellPicture<Forcemap.Status>
{
    public enum Status { None, Analysis, Handle, Make, MakeOther, Merge, Blur, Clear, Result, Render }

    private const int Sides = 3;

    /// <summary>Pixels a cell, each way.</summary>
    public int times = 4;
    /// <summary>Gives each side its colour.</summary>
    public Material? fource1 = Paint(0.89f, 0.34f, 0.3f), fource2 = Paint(0.25f, 0.53f, 0.85f), fource3 = Paint(0.94f, 0.73f, 0.22f);
    public Material mergeMaterial = new() { Shader = "merge" };

    private readonly Picture?[] _masks = new Picture?[Sides];
    private readonly CameraPicture?[] _painted = new CameraPicture?[Sides];

    private static Material Paint(float red, float green, float blue) =>
        new() { Shader = "paint", Numbers = new() { ["red"] = red, ["green"] = green, ["blue"] = blue } };

    protected override Status First => Status.Analysis;

    protected override IEnumerator<Status> Make(byte[][] data)
    {
        var held = Enumerable.Range(1, Sides).Select(side => Array.ConvertAll(data, column => Array.ConvertAll(column, value => value == side ? byte.MaxValue : (byte)0))).ToList();
        yield return Status.Make;
        for (var i = 0; i < Sides; i++)
        {
            EngineTools.DataToTexture(mapResolution.X, mapResolution.Y, held[i], ref _masks[i], times);
            yield return i < Sides - 1 ? Status.Make : Status.Handle;
        }
        Material?[] colours = [fource1, fource2, fource3];
        for (var i = 0; i < Sides; i++)
        {
            EngineTools.SetupRenderTexture(_masks[i]!.Width, _masks[i]!.Height, ref _painted[i]);
            _painted[i]!.Copy(_masks[i]!, colours[i]);
            yield return i < Sides - 1 ? Status.Handle : Status.MakeOther;
        }
        Begin(mapResolution.X * times, mapResolution.Y * times);
        yield return Status.Merge;
        for (var i = 0; i < Sides; i++) mergeMaterial.Textures[$"_Tex{i + 1}"] = _painted[i]!;
        Pass((from, into) => into.Copy(from, mergeMaterial));
        yield return Status.Blur;
        Pass(OnBlurImage);
        yield return Status.Clear;
        Pass(OnClearImage);
        yield return Status.Result;
        Finish();
        yield return Status.Render;
        Show();
    }
}

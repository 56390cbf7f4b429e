namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Shows the values of all cells over the map as a blurred texture. The work is spread over several frames, one step
/// each.
/// </summary>
public abstract class CellPicture<TStatus> : Component
    where TStatus : struct, Enum
{
    /// <summary>Shows the finished picture.</summary>
    public MeshRendererBase? meshRenderer;

    /// <summary>The blur's downsampling, its number of passes and its radius.</summary>
    public int lowPixel = 2,
        blurTimes = 2;
    public float blurRadius = 1;

    /// <summary>The strength and the number of passes of the edge sharpening after it.</summary>
    public float clearSize = 2;
    public int clearTimes = 1;
    public Material? blurMaterial = new() { Shader = "blur" };
    public Material? clearMaterial = new() { Shader = "clear" };

    /// <summary>In seconds.</summary>
    public int refreshTime = 5;

    /// <summary>The seed of the sample data.</summary>
    public int randomValue = 1;

    /// <summary>Takes the size of the sample data.</summary>
    public SpriteRenderer? spriteRenderer;

    private static readonly Material Straight = new() { Shader = "straight" };

    protected CameraPicture? source;
    protected CameraPicture? target;
    private CameraPicture? _result;
    private Queue<(TStatus Status, Action Work)> _steps = [];
    private double? _time;

    /// <summary>Columns and rows.</summary>
    public Vector2Int mapResolution { get; set; }

    /// <summary>The next step; the default while there is nothing to do.</summary>
    public TStatus status => _steps.TryPeek(out var next) ? next.Status : default;
    public Vector2 size { get; private set; }
    public Vector2 scale { get; private set; }

    /// <summary>From the values to the picture on the map.</summary>
    protected abstract IEnumerable<(TStatus Status, Action Work)> Steps(byte[][] data);

    /// <summary>Sets the values, as columns of cells. Work in progress is cancelled.</summary>
    public void SetData(byte[][] data)
    {
        _time = Stage.Clock.RealTime;
        mapResolution = new(data.Length, data[0].Length);
        _steps = new(Steps(data));
    }

    public bool NeedRefresh() => _time is not { } last || Stage.Clock.RealTime > last + refreshTime;

    public void SetSize(float x, float y)
    {
        size = new(x, y);
        scale = new Vector2(x, y) * 0.1f;
    }

    protected override void EachLateFrame()
    {
        if (!_steps.TryDequeue(out var step))
            return;
        try
        {
            step.Work();
        }
        catch
        {
            // The later steps need what this one was to make.
            _steps.Clear();
            throw;
        }
    }

    /// <summary>Begins with an empty picture of this size.</summary>
    protected void Begin(int width, int height)
    {
        EngineTools.SetupRenderTexture(width, height, ref source);
        EngineTools.SetupRenderTexture(width, height, ref target);
    }

    /// <summary>Blits the current texture through a material.</summary>
    protected void Pass(Action<Texture, CameraPicture> paint)
    {
        (source, target) = (target, source);
        paint(source!, target!);
    }

    protected void Finish()
    {
        EngineTools.SetupRenderTexture(target!.Width, target.Height, ref _result);
        _result!.Copy(target, Straight);
    }

    protected void Show() => meshRenderer?.Material.Texture = _result;

    /// <summary>Sample data: columns of values, one for each pixel of a texture.</summary>
    protected byte[][] MockData(Texture texture, Func<SeededRandom, byte> draw)
    {
        var random = new SeededRandom(randomValue);
        return
        [
            .. Enumerable
                .Range(0, texture.Width)
                .Select(_ => Enumerable.Range(0, texture.Height).Select(_ => draw(random)).ToArray()),
        ];
    }

    public void OnBlurImage(Texture texture, CameraPicture renderTexture) =>
        Repeat(
            texture,
            renderTexture,
            blurMaterial,
            "_Radius",
            blurRadius,
            blurTimes,
            texture.Width / lowPixel,
            texture.Height / lowPixel
        );

    public void OnClearImage(Texture texture, CameraPicture renderTexture) =>
        Repeat(texture, renderTexture, clearMaterial, "_Size", clearSize, clearTimes, texture.Width, texture.Height);

    private static void Repeat(
        Texture texture,
        CameraPicture into,
        Material? through,
        string name,
        float strength,
        int times,
        int width,
        int height
    )
    {
        if (strength <= 0 || through is null)
        {
            into.Copy(texture);
            return;
        }
        through.SetNumber(name, strength);
        CameraPicture here = new(width, height);
        CameraPicture there = new(width, height);
        here.Copy(texture, through);
        for (var i = 0; i < times; i++)
        {
            (here, there) = (there, here);
            here.Copy(there, through);
        }
        into.Copy(here);
    }
}

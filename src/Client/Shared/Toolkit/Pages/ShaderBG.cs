namespace project.core.view.elements;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Hexmarch.Engine.Painting;

/// <summary>
/// The moving background of pages: a material's shader, drawn into a render target while the page is shown.
/// </summary>
public sealed class ShaderBG : Element
{
    public const string DefaultMaterial = "Material/Background";

    /// <summary>Backgrounds are soft, so a larger target would cost fill rate and show nothing more.</summary>
    private const int LongestSide = 960;

    private Material? _material;
    private CameraPicture? _rt;
    private TimedCall? _blitSchedule;

    public ShaderBG()
    {
        AddClass("shader-bg");
        this.CoverParent();
        Style.BackgroundSize = PictureFit.Cover;
        TakesPointer = false;
        On<Detached>(_ => Release());
    }

    public ShaderBG(string resourcePath)
        : this() => LoadMaterial(resourcePath);

    public ShaderBG(Material material)
        : this() => _material = material.Copy();

    public void LoadMaterial(string resourcePath) =>
        _material = BuiltIn.Load<Material>(resourcePath)?.Copy() ?? _material;

    public void SetColor(string name, Colour colour) => _material?.SetColour(name, colour);

    public void SetFloat(string name, float value) => _material?.SetNumber(name, value);

    public void Play()
    {
        if (_material is null || _blitSchedule is not null)
            return;
        // The renderer may have freed the target while the page was hidden: it must not be shown before it is drawn.
        Release();
        Redraw();
        _blitSchedule = Every(ViewTools.TickInterval, Redraw, after: 0);
    }

    public void Stop()
    {
        _blitSchedule?.Stop();
        _blitSchedule = null;
    }

    protected override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        LoadMaterial(attributes.Text("material-path", DefaultMaterial));
    }

    private void Redraw()
    {
        if (Width <= 1 || Height <= 1 || Panel is null || !Stage.IsSeen)
            return;
        var pixelsPerUnit = Math.Min(Panel.Scale, LongestSide / Math.Max(Width, Height));
        _rt ??= new CameraPicture(1, 1);
        _rt.Resize((int)MathF.Round(Width * pixelsPerUnit), (int)MathF.Round(Height * pixelsPerUnit));
        _rt.Fill(_material!);
        if (_material!.Blend == BlendMode.Opaque)
        {
            Backdrop = _rt;
            return;
        }
        // A translucent background must be repainted every frame, and so must everything above it.
        Style.BackgroundImage = _rt;
        Repaint();
    }

    // The renderer frees a render target that is no longer drawn.
    private void Release()
    {
        Stop();
        _rt = null;
        Backdrop = null;
        Style.BackgroundImage = null;
    }
}

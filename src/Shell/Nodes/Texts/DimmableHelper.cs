namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>A node whose graphic has a disabled look: a bool, or a flag of the bound object, switches it.</summary>
public abstract class DimmableHelper : NodeHelper
{
    public Colour disableColor = Colour.White.WithAlpha(0.4f);
    public Colour originColor = Colour.White;
    public SelectKey disabledKey = SelectKey.None;

    /// <summary>The node is disabled while the flag is false.</summary>
    public bool invert;

    public bool disabled { get; private set; }

    protected Text? Label => field ??= SceneObject.Get<Text>();

    public override void SetData(Json json)
    {
        if (!disabledKey.IsEmpty())
            BindData(Pick(disabledKey, json).Flag == invert);
        base.SetData(json);
    }

    public override void BindData(bool value)
    {
        if (value)
            Enabled();
        else
            Disabled();
    }

    public virtual void Enabled()
    {
        disabled = false;
        SetColor(originColor);
    }

    public virtual void Disabled()
    {
        disabled = true;
        SetColor(disableColor);
    }

    public void SetColor(Colour colour) => Graphic.ContentOf(SceneObject)?.Colour = colour;
}

namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>What the helpers share that put a picture on their node's image: a bool dims it, a number fills it.</summary>
public abstract class PictureHelper : DimmableHelper
{
    public Texture? disableSprite;
    public Texture? originSprite;

    /// <summary>The value is the node's own key.</summary>
    public bool bindKey;

    public override BindDataType bindDataType => BindDataType.String;

    public override void SetData(Json json)
    {
        base.SetData(json);
        if (bindKey)
            BindData(key);
    }

    public override void BindData(float value) => SceneObject.Get<Image>()?.FillAmount = value;

    public override void Enabled()
    {
        base.Enabled();
        if (originSprite is not null)
            ShowPicture(originSprite);
    }

    public override void Disabled()
    {
        base.Disabled();
        if (disableSprite is not null)
            ShowPicture(disableSprite);
    }

    protected void ShowPicture(Texture? picture)
    {
        if (SceneObject.Get<RawImage>() is { } raw)
            raw.Texture = picture;
        else
            SceneObject.Get<Image>()?.Sprite = picture;
    }
}

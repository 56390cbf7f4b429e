namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Canvases;

/// <summary>Shows the picture of the map whose file its value names. The widget "map-picture" is made of it.</summary>
public sealed class MapPictureHelper : NodeHelper
{
    private string _file = "";
    private bool _isDue;

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        var image = SceneObject.Get<Image>()!;
        if (value != _file)
        {
            // A reused row must not show another map while its own is loading.
            image.Sprite = null;
            _file = value;
        }
        // Asked with every refresh: the editor may have changed the file.
        _isDue = true;
    }

    /// <summary>A new row has no size before the canvas has been laid out, and the picture is decoded for its size.</summary>
    protected override void EachLateFrame()
    {
        if (!_isDue)
            return;
        var image = SceneObject.Get<Image>()!;
        var place = image.Rect.WorldPoint(Vector2.One) - image.Rect.WorldPoint(Vector2.Zero);
        if (place.X <= 0)
            return;
        _isDue = false;
        var file = _file;
        MapPictures.Request(
            file,
            place,
            picture =>
            {
                if (_file == file && !IsGone)
                    image.Sprite = picture;
            }
        );
    }
}

namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Canvases;

/// <summary>Shows the picture of the map whose file its value names. The widget "map-picture" is made of it.</summary>
public sealed class MapPictureHelper : NodeHelper
{
    private string _file = "";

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
        MapPictures.Request(
            value,
            image.Rect.WorldPoint(Vector2.One) - image.Rect.WorldPoint(Vector2.Zero),
            picture =>
            {
                if (_file == value && !IsGone)
                    image.Sprite = picture;
            }
        );
    }
}

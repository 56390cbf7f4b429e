namespace project.game.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>The picture of a map file, in a document. Until it is loaded, the element shows its own background.</summary>
public sealed class MapPicture : Element
{
    public MapPicture(string mapFile)
    {
        AddClass("map-picture");
        On<GeometryChanged>(_ =>
            MapPictures.Request(mapFile, Size * Panel!.Scale, picture => Style.BackgroundImage = picture)
        );
    }
}

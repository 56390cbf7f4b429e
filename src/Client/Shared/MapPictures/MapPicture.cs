namespace project.game.view;

using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>The picture of a map file, in a document. Until it is loaded, the element shows its own background.</summary>
public sealed class MapPicture : Element
{
    public MapPicture(string mapFile)
    {
        AddClass("map-picture");
        MapPictures.Request(mapFile, picture => Style.BackgroundImage = picture);
    }
}

/*
 * Lists colours in typed groups; ColorTools joins group type and item key, as in "Player-Player1".
 */
namespace Kiv;

using Hexmarch;

public sealed class ColorSettings
{
    public List<ColorGroup> ColorGroups = [];

    public struct ColorGroup()
    {
        public string type = "";
        public List<ColorItem> list = [];
    }

    public struct ColorItem()
    {
        public string key = "";
        public Colour value;
    }
}

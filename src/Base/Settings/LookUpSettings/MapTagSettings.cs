/*
 * Lists map tags, which MapTagTools finds by id and exports with id, label and show only.
 */
namespace Kiv;

using Hexmarch;

public sealed class MapTagSettings
{
    public List<TagItem> TagItems = [];

    public struct TagItem()
    {
        public string id = "";
        public string label = "";
        public bool show;
        public Colour color;
        public bool auto;
    }
}

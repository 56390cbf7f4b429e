namespace Kiv;

using Hexmarch;

public sealed class MaterialSettings
{
    public List<MaterialGroup> MaterialGroups = [];

    public struct MaterialGroup()
    {
        public string type = "";
        public List<MaterialItem> list = [];
    }

    /// <summary>Many keys share a material and differ in their colour.</summary>
    public struct MaterialItem()
    {
        public string key = "";
        public string value = "";
        public Colour? color;
    }
}

namespace Kiv;

/// <summary>What the settings page offers for the screen.</summary>
public sealed class ScreenSettings
{
    public List<Item> FullItems = [];
    public List<Item> SizeItems = [];
    public List<Item> QualityItems = [];
    public List<Item> ResolutionItems = [];
    public List<Item> FrameRateItems = [];

    public struct Item()
    {
        public string name = "";
        public int value;
    }
}

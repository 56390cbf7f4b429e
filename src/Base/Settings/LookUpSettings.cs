namespace Kiv;

using System.Numerics;
using Hexmarch;

// Tables that artists and designers fill: what a key looks like, sounds like or is called. Materials and sounds are
// named by their asset.

public sealed class BuffSettings
{
    public List<BuffItem> buffItems = [];

    public struct BuffItem()
    {
        public string key = "",
            type = "";
    }
}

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

public sealed class CountrySettings
{
    /// <summary>Names with commas between them.</summary>
    public string countrys = "";
}

/// <summary>Where the figures of a troop stand around its middle, for each number of figures.</summary>
public sealed class FormationSettings
{
    public List<FormationItem> formationItems = [];

    public struct FormationItem()
    {
        public string key = "";
        public List<Vector2> values = [];
    }
}

public sealed class MapTagSettings
{
    public List<TagItem> TagItems = [];

    public struct TagItem()
    {
        public string id = "",
            label = "";
        public bool show;
        public Colour color;
        public bool auto;
    }
}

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
        public string key = "",
            value = "";
        public Colour? color;
    }
}

public sealed class PaymentSettings
{
    public string DefaultChannel = "steam_pc";
    public List<CurrencyEntry> Currencies = [];

    public sealed class CurrencyEntry
    {
        public string Type = "user";
        public int Id;
        public string DisplayName = "";
        public bool IsPremium,
            NeedConfirm;
    }
}

public sealed class ReplaceSettings
{
    public List<ReplaceItem> replaceItems = [];

    public struct ReplaceItem()
    {
        public string key = "",
            value = "";
    }
}

/// <summary>What the settings page offers for the screen.</summary>
public sealed class ScreenSettings
{
    public List<Item> FullItems = [],
        SizeItems = [],
        QualityItems = [],
        ResolutionItems = [],
        FrameRateItems = [];

    public struct Item()
    {
        public string name = "";
        public int value;
    }
}

public sealed class SoundSettings
{
    public List<SoundItem> SoundItems = [];

    public struct SoundItem()
    {
        public SoundType key;
        public string value = "";
    }
}

public enum SoundType
{
    None,
    Click,
    Back,
    Switch,
    Select,
    Page,
    Show,
    Hide,
    Special,
    Finish,
    Event,
    Success,
    Fail,
    TimeOut,
    Start,
    LevelUp,
    Round,
    Clock,
    Cast,
    Ready,
    Reward,
    Hit,
    Boss,
    BuffGet,
    BuffImpact,
    Capture,
    Deploy,
    Upgrade,
    Warning,
    Coin,
}

public sealed class TipSettings
{
    public List<string> tipItems = [];
}

public sealed class UserCustomSettings
{
    public List<Item> customs = [];

    public struct Item()
    {
        public string name = "",
            key = "";
        public bool daily;
        public int value;
    }
}

/// <summary>The material of each kind of ground in each set of the terrain.</summary>
public sealed class TerrainCategorySettings
{
    public List<TerrainCategoryMaterial> materials = [];

    public sealed class TerrainCategoryMaterial
    {
        public string set = "",
            key = "",
            material = "";
    }
}

/// <summary>The kinds of road. Maps store a road by its place in this list, so entries are only ever added at the end.</summary>
public sealed class TerrainRoadTypeSettings
{
    public List<string> roads = [];
}

public sealed class AppNameSettings
{
    public List<AppNameSingle> targets = [];

    public sealed class AppNameSingle
    {
        public AppNameLanguage language;
        public string name = "";
    }

    public enum AppNameLanguage
    {
        English,
        China,
    }
}

namespace project.game.view;

using Game.Defines;
using Game.Managers;
using Game.Spaces;
using project.core.view;

// What the page offers: sections of cards, made from the tables.
public sealed partial class MapSelect
{
    public const string RandomNameKey = "MAP_RANDOM";
    public const string RandomIcon = "match";

    private const string LargestMap = "801";

    /// <summary>The ids of the match modes, in the order of their cards.</summary>
    public static readonly IReadOnlyList<int> Modes = [1, 4, 3];

    /// <param name="totalTrophy">none for a player without an account, to whom every mode is open</param>
    /// <param name="chosen">the id of the card that the Battle button plays now</param>
    /// <param name="openMaps">leads to where the player chooses the map and the opponents; gets the map that is chosen at first</param>
    public static List<SectionData> BuildMatchSections(
        bool editable,
        Func<int, int>? getMapTrophy,
        int? totalTrophy,
        int? chosen = null,
        Action<string>? openMaps = null
    )
    {
        var random = new MapCardData(Id: 0, RandomNameKey, RandomIcon)
        {
            Full = true,
            CenterLabel = true,
            IsChosen = chosen == 0,
        };
        var description = totalTrophy is null ? "MAP_MATCH_OFFLINE_DESC" : "MAP_MATCH_DESC";
        return [new(ViewTools.L("MAP_MATCH"), ViewTools.L(description), [random, .. Modes.Select(ModeCard)])];

        MapCardData ModeCard(int mode)
        {
            var key = $"MAP_MATCH_{mode}";
            var files = FilesOf(mode);
            var required = TrophyUnlock.GetRequire(TrophyUnlock.KindMatchMode, $"{mode}");
            return new(mode, key, Icon: $"match-{mode}")
            {
                Sub = ViewTools.L($"{key}_DESC"),
                Desc = ViewTools.L($"{key}_DETAIL"),
                ZipFiles = files,
                OpenMaps = openMaps,
                Editable = editable,
                Trophy = getMapTrophy?.Invoke(mode) ?? 0,
                // Whoever loses trophies afterwards goes on with the mode in use.
                Locked = totalTrophy < required && chosen != mode,
                LockRequireTrophy = required,
                IsChosen = chosen == mode,
            };
        }
    }

    /// <summary>The way to the maps for more sides than a match has.</summary>
    public static MapCardData LargeCard(Action open) =>
        new(Id: -2, "MAP_LARGE", Icon: "match-3")
        {
            Sub = ViewTools.L("MAP_LARGE_DESC"),
            MapFile = Game.Global.MatchMapWithId(LargestMap),
            Open = open,
        };

    public static SectionData BuildCastleSection()
    {
        var card = new MapCardData(Id: -1, "MAP_CASTLE", Icon: "castle")
        {
            Full = true,
            CenterLabel = true,
            MapFile = Game.Global.CastleMapWithId(CastleGameSpace.MyCastleId),
            IsCastle = true,
        };
        return new(card.Name, Desc: "", [card]);
    }

    /// <summary>The map file whose picture stands for a mode: its first, and for "any map" the last of all.</summary>
    public static string CoverFile(int mode)
    {
        var zipId = FilesOf(mode).FirstOrDefault() ?? Modes.SelectMany(FilesOf).LastOrDefault();
        return zipId is null ? "" : Game.Global.MatchMapWithId(zipId);
    }

    private static string[] FilesOf(int mode)
    {
        var files = GameCoreManager.single.GetMatchMap(mode)?.MapFiles ?? [];
        return [.. files.Select(file => file.Trim()).Where(file => file != "")];
    }

    /// <param name="Id">0 for any map, the id of a match mode, or below 0 for what leads elsewhere</param>
    /// <param name="Icon">a picture of Icons/Map</param>
    public sealed record MapCardData(int Id, string NameKey, string Icon)
    {
        public string Name { get; init; } = ViewTools.L(NameKey);
        public string Sub { get; init; } = "";

        /// <summary>Gives the card a button that shows it.</summary>
        public string Desc { get; init; } = "";
        public bool Disabled { get; init; }

        /// <summary>As high as the row. Two other cards share a column.</summary>
        public bool Full { get; init; }
        public bool Editable { get; init; }
        public bool CenterLabel { get; init; }

        /// <summary>The maps of which a match of this mode draws one.</summary>
        public string[] ZipFiles { get; init; } = [];

        /// <summary>Leads to where the player chooses a map, and the opponents; gets the map that is chosen at first.</summary>
        public Action<string>? OpenMaps { get; init; }

        /// <summary>What the player has won in this mode.</summary>
        public int Trophy { get; init; }
        public bool Locked { get; init; }
        public int LockRequireTrophy { get; init; }
        public bool IsCastle { get; init; }

        /// <summary>Leads to another page instead of choosing a mode.</summary>
        public Action? Open { get; init; }

        /// <summary>The map whose picture the card shows.</summary>
        public string MapFile { get; init; } = CoverFile(Id);
        public bool IsChosen { get; init; }
    }

    public sealed record CastleMapItem(int Id, string Name);

    public sealed record SectionData(string Title, string Desc, List<MapCardData> Maps);
}

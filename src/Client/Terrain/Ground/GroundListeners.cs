namespace Kiv;

using global::Core.Utils;

// The battle's view takes the map over from the ground. Each service of the view that is there fills its slot.

/// <summary>Keeps a record of every cell.</summary>
public interface MapCells
{
    static MapCells? Present { get; set; }

    /// <summary>The cells on which something of the match stands; the others have none yet.</summary>
    void Init(XYMap<GridInfo> grid);

    /// <summary>The entries "a" and "a1" of the map: the road cells and all cells of each node's territory.</summary>
    void SetRoads(byte[] a);
    void SetAreas(byte[] a1);

    /// <summary>A block entered or left the window of blocks.</summary>
    void OnAddBlock(Block block) { }
    void OnRemoveBlock(Block block) { }
}

/// <summary>Draws the roads, and gives them to the match.</summary>
public interface MapRoads
{
    static MapRoads? Present { get; set; }

    /// <summary>The map's entry "r".</summary>
    void SetRoad(byte[] r);

    /// <summary>The map's entry "a": the road cells of each territory.</summary>
    void SetLand(byte[] a) { }

    /// <summary>Names of kinds, with commas between them.</summary>
    void ShowRoadByType(string types);
}

/// <summary>Draws the territories, and gives them to the match.</summary>
public interface MapAreas
{
    static MapAreas? Present { get; set; }

    /// <summary>The name of the block that each cell shows.</summary>
    void SetMap(XYMap<string> blockMap);
    void SetAreas(byte[] a1, byte[] a2, byte[] a3);
}

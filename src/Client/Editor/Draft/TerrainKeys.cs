namespace Kiv;

/// <summary>The kinds of block that the editing rules tell apart.</summary>
public static class TerrainKeys
{
    public const string Road = "road",
        River = "river",
        Sea = "sea",
        Port = "port";

    public static bool IsWaterBlock(this BuildBlock? block) => block?.key is River or Sea;

    /// <summary>To the board a river is a road too.</summary>
    public static bool IsNormalRoad(this BuildBlock? block) => block is { road: true, key: Road };

    /// <summary>Ground with land all around it, or anything that is not plain ground.</summary>
    public static bool IsInland(this BuildBlock block) => !block.basic || block.type == BuildBlock.Type.Center;

    /// <summary>Plain ground with the sea on exactly one side.</summary>
    public static bool IsCove(this BuildBlock block) => block is { basic: true, shape: BuildBlock.Shape.Five };

    public static bool IsPier(this BuildBlock block) => block is { isSpecial: true, special.specialKey: Port };

    /// <summary>A bend of a river that is wide enough for a wharf.</summary>
    public static bool IsBerth(this BuildBlock block) =>
        block is { key: River, shape: BuildBlock.Shape.Three or BuildBlock.Shape.BetweenFour };
}

namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Something on a terrain that is made of pieces.</summary>
public interface TerrainElement
{
    TerrainMesh[] GetMesh();
}

/// <summary>
/// A rectangle that an item covers: where it begins, how far it reaches, and the corner that both are counted from.
/// </summary>
[Saved]
public struct TerrainItemInfo
{
    public Vector3 offset;
    public Vector3 info;
    public Vector3 point;

    /// <summary>Quarter turns, 0 to 3.</summary>
    public int r;
}

/// <summary>An item on a square terrain whose footprint turns with it in quarter turns.</summary>
public class TerrainItem : Component, TerrainElement
{
    public float radius;
    public TerrainItemInfo[] infos = [];
    public TerrainMesh[] Meshes = [];

    /// <summary>Quarter turns, 0 to 3.</summary>
    public int r;

    public TerrainMesh[] GetMesh() => Meshes;

    public void SetOri(int _r)
    {
        r = Quarter(_r);
        SceneObject.LocalAngles = new(0, r * 90, 0);
    }

    public void AddOri(int _r) => SetOri(_r + r);

    /// <summary>The footprint, turned with the item and by so many quarters more.</summary>
    public TerrainItemInfo[] getItemInfos(int pr = 0) =>
        Array.ConvertAll(infos, info => FormatItemInfo(Quarter(pr + r), info));

    public static TerrainItemInfo FormatItemInfo(int a, TerrainItemInfo itemInfo)
    {
        var info = itemInfo.info;
        var point = itemInfo.point;
        if (a is 1 or 3)
        {
            info = new(info.Z, 0, info.X);
            point = new(point.Z, 0, point.X);
        }
        var r = Quarter(itemInfo.r + a);
        var offset = r switch
        {
            0 => new(point.X - info.X, 0, point.Z - info.Z),
            1 => new(point.X - info.X, 0, -point.Z),
            2 => new(-point.X, 0, -point.Z),
            3 => new(-point.X, 0, point.Z - info.Z),
            _ => itemInfo.offset,
        };
        return new()
        {
            offset = offset,
            info = info,
            point = point,
            r = r,
        };
    }

    private static int Quarter(int turns) => turns < 4 ? turns : turns - 4;
}

namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// A road block. Roads of one level join; between two levels only a slope does, which rises in one direction and has no
/// other sides.
/// </summary>
public class BuildRoad : BuildBlock
{
    /// <summary>The order in which slopes look for a higher road.</summary>
    private static readonly HexDirectionRow[] Dirs6 =
    [
        HexDirectionRow.S,
        HexDirectionRow.N,
        HexDirectionRow.SE,
        HexDirectionRow.SW,
        HexDirectionRow.NE,
        HexDirectionRow.NW,
    ];

    /// <summary>The model of a slope, and the yaw it needs to rise ahead.</summary>
    public SceneObject? slope;
    public int slopeOffset;

    public bool isSlope { get; private set; }

    /// <summary>Where the slope rises to.</summary>
    public HexDirectionRow slopeDir { get; private set; }

    public bool OnSlopeAxis(HexDirectionRow r) => r == slopeDir || r == slopeDir.GetOpposite();

    public override bool CanConnect(BuildBlock? nb, HexDirectionRow r)
    {
        if (nb is null)
            return true;
        var other = nb is BuildRoad { isSlope: true } road ? road : null;
        return (nb.height - height) switch
        {
            0 => (!isSlope || OnSlopeAxis(r)) && (other is null || other.OnSlopeAxis(r)),
            1 => isSlope && slopeDir == r && (other is null || other.slopeDir == r),
            -1 => other is not null && other.slopeDir == r.GetOpposite() && (!isSlope || slopeDir == other.slopeDir),
            _ => false,
        };
    }

    /// <summary>Whether a road lies one level above this one, and where the first such road is.</summary>
    public static bool TryUpDir(BuildBlock? b, out HexDirectionRow dir)
    {
        dir = HexDirectionRow.NE;
        if (b is not { road: true })
            return false;
        foreach (var d in Dirs6)
        {
            if (RoadBeside(b, d) is not { } up || up.height != b.height + 1)
                continue;
            dir = d;
            return true;
        }
        return false;
    }

    /// <summary>
    /// A road is a slope when a road one level up lies ahead and another one behind it, which is as high as this one or
    /// is itself on its way up here.
    /// </summary>
    public void ComputeSlope()
    {
        isSlope = false;
        if (!road)
            return;
        foreach (var d in Dirs6)
        {
            if (RoadBeside(this, d) is not { } up || up.height != height + 1)
                continue;
            if (TryUpDir(up, out var further) && further != d)
                continue;
            if (RoadBeside(this, d.GetOpposite()) is not { } down)
                continue;
            if (down.height != height && !(down.height == height - 1 && TryUpDir(down, out var rises) && rises == d))
                continue;
            isSlope = true;
            slopeDir = d;
            return;
        }
    }

    protected override void MakeHex(Vector3Int p)
    {
        if (!isSlope || slope is null)
        {
            base.MakeHex(p);
            return;
        }
        ShowAsItIs(slope);
        if (Parent?.GetBlock(GetHexDirection(slopeDir)) is { } up)
        {
            var way = up.SceneObject.Position - SceneObject.Position;
            var yaw = (int)MathF.Round(MathF.Atan2(way.X, way.Z) * Vectors.ToDegrees, MidpointRounding.ToEven);
            SetAngle(MathTools.FormatAngle(yaw + slopeOffset));
        }
        MarkRenderDirty();
    }

    private static BuildBlock? RoadBeside(BuildBlock b, HexDirectionRow d) =>
        b.Parent?.GetBlock(b.GetHexDirection(d)) is { road: true } beside ? beside : null;
}

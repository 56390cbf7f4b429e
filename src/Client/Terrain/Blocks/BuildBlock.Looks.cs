namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>The model that a block shows.</summary>
public partial class BuildBlock
{
    [Saved]
    private SceneObject? _current;

    [Saved]
    private SceneObject? _fillerRoot;

    private float HStep => Parent?.heightStep ?? BuildTerrain.UsualHeightStep;

    /// <summary>Name of the model shown.</summary>
    public string GetName() => _current?.Name ?? "";

    /// <summary>Finds the shape anew after the neighbours changed.</summary>
    public void Refresh()
    {
        if (rotate)
            SceneObject.LocalAngles += new System.Numerics.Vector3(0, angle, 0);
        if (empty)
            return;
        if (full)
            Make(Type.Center, -1);
        else if (IsHex())
            MakeHex(localOffset);
        else
            Make(localOffset);
        ApplyMaterial();
    }

    /// <summary>
    /// The shape of a hex block: a linked variant if one fits, else a special one, else that of its neighbours.
    /// </summary>
    protected virtual void MakeHex(Vector3Int p)
    {
        var linked = link?.Choose() ?? -1;
        var specially = special?.Choose() ?? -1;
        isLink = linked >= 0;
        isSpecial = specially >= 0;
        if (isLink)
            Make(link!.GetType(linked), linked);
        else if (isSpecial)
            Make(special!.GetType(specially), specially);
        else
            Make(CheckHexType(GetHexBlockRange(MathTools.ToVector2(p))), -1);
    }

    /// <summary>The shape of a square block, by its four sides and then by its corners.</summary>
    public void Make(Vector3Int p)
    {
        range = GetBlockRange(p);
        var found = (range.Top, range.Bottom, range.Left, range.Right) switch
        {
            (true, true, _, _) or (_, _, true, true) => Type.Center,
            (true, _, true, _) => Type.InBottomRight,
            (true, _, _, true) => Type.InBottomLeft,
            (true, _, _, _) => Type.WallBottom,
            (_, true, true, _) => Type.InTopRight,
            (_, _, true, _) => Type.WallRight,
            (_, true, _, true) => Type.InTopLeft,
            (_, _, _, true) => Type.WallLeft,
            (_, true, _, _) => Type.WallTop,
            _ when range.TopRight => Type.OutBottomLeft,
            _ when range.TopLeft => Type.OutBottomRight,
            _ when range.BottomLeft => Type.OutTopRight,
            _ when range.BottomRight => Type.OutTopLeft,
            _ => type,
        };
        if (found != type)
            Make(found, -1);
    }

    /// <summary>Shows a type, or a variant of the link or special part while that is active.</summary>
    public void Make(Type t, int i)
    {
        if (empty || (t == type && i == index))
            return;
        type = t;
        index = i;
        if (isLink && link is { } links && links.Make(i, Create))
            return;
        if (isSpecial && special is { } specials && specials.Make(i, Create))
            return;
        // A variant that the template does not know any more: the block's own shape takes its place.
        if (isLink || isSpecial)
        {
            isLink = false;
            isSpecial = false;
            index = -1;
        }
        if (t > Type.BetweenCenter3)
            return;
        var (model, yaw) = ModelOf(t);
        Create(model, yaw);
    }

    /// <summary>Shows a model that is no shape of the neighbours.</summary>
    protected void ShowAsItIs(SceneObject model)
    {
        isLink = false;
        isSpecial = false;
        Create(model, 0);
    }

    /// <summary>Makes the next <see cref="Make(Type, int)"/> build the model in any case.</summary>
    protected void MarkRenderDirty()
    {
        type = Type.None;
        index = -1;
    }

    /// <summary>A block that came with a template of a whole terrain may have no model yet.</summary>
    internal void ShowAgain()
    {
        if (Check())
            return;
        var shown = type;
        var variant = index;
        MarkRenderDirty();
        if (shown == Type.None)
            Refresh();
        else
            Make(shown, variant);
    }

    private (SceneObject? Model, float Yaw) ModelOf(Type t)
    {
        if (BlockFamily.Of(t, out var turns) is { } family)
            return (family.Model(this), family.Angle(moreAngle) + 60 * turns);
        return t switch
        {
            Type.All => (all, 0),
            Type.Center => (center, 0),
            Type.WallTop => (wall, 0),
            Type.WallBottom => (wall, 180),
            Type.WallLeft => (wall, 270),
            Type.WallRight => (wall, 90),
            Type.OutTopLeft => (outWall, 270),
            Type.OutTopRight => (outWall, 0),
            Type.OutBottomLeft => (outWall, 180),
            Type.OutBottomRight => (outWall, 90),
            Type.InTopLeft => (inWall, 270),
            Type.InTopRight => (inWall, 0),
            Type.InBottomLeft => (inWall, 180),
            Type.InBottomRight => (inWall, 90),
            _ => (null, 0),
        };
    }

    /// <summary>Shows a model. A block without a model for its shape is replaced by the block below it.</summary>
    protected void Create(SceneObject? obj, float a)
    {
        _current?.Destroy();
        _current = null;
        if (obj is null)
        {
            // Replacement by other ground is normal; a hole is an error in the template.
            if (emptyBlock is null)
                ReportMissingModel();
            Parent?.GiveWay(this);
            return;
        }
        _current = obj.Clone(SceneObject);
        _current.LocalAngles = new(0, angle + a, 0);
        _current.LocalScale = size;
        ShapeHeight();
    }

    private void ReportMissingModel() =>
        PlatformLog.Error(
            $"[BuildBlock] Create(null) offset={offset} key={key} type={type} elementId={elementId} name={SceneObject.Name}\n"
                + $"  字段非空: all={all is not null} center={center is not null} one={one is not null} two={two is not null} three={three is not null} "
                + $"four={four is not null} five={five is not null} between={between is not null} betweenTwo={betweenTwo is not null} "
                + $"betweenThree={betweenThree is not null} betweenFour={betweenFour is not null} betweenLeft={betweenLeft is not null} "
                + $"betweenRight={betweenRight is not null} betweenCenter={betweenCenter is not null}\n{Environment.StackTrace}"
        );

    public void AddHeight(int d) => SetHeight(height + d);

    /// <summary>Raises the block to a level, and the item that is centred on it.</summary>
    public void SetHeight(int h)
    {
        height = Math.Clamp(h, 0, Highest);
        ShapeHeight();
        // Absolute, not relative: a block that has replaced another inherits an item that is raised already.
        if (item is not null && item.centerOffset == offset)
            item.SceneObject.Position = item.SceneObject.Position with { Y = SceneObject.Position.Y + HStep * height };
    }

    /// <summary>Puts the model on top of copies of itself, one a level.</summary>
    private void ShapeHeight()
    {
        _fillerRoot?.Destroy();
        _fillerRoot = null;
        if (!_current.Exists())
            return;
        _current.LocalPosition = new(0, HStep * height, 0);
        if (height == 0)
            return;

        _fillerRoot = new SceneObject("HeightFillers", SceneObject);
        for (var below = height - 1; below >= 0; below--)
            _current.Clone(_fillerRoot).LocalPosition = new(0, HStep * below, 0);
        if (enableCategory && categoryMode == CategoryMode.Material)
            TerrainCategory.Apply(materialSet, category, _fillerRoot);
    }

    /// <summary>Turns the model, and the copies below it.</summary>
    public void SetAngle(float a)
    {
        if (!_current.Exists())
            return;
        _current.LocalAngles = new(0, a, 0);
        if (_fillerRoot is null)
            return;
        foreach (var copy in _fillerRoot.Children)
            copy.LocalAngles = _current.LocalAngles;
    }

    /// <summary>The model's yaw in the world, from 0 to below 360.</summary>
    public float GetAngle() => _current?.Angles.Y ?? 0;

    public float GetTypeAngle() =>
        shape switch
        {
            Shape.Three => moreAngle.three,
            Shape.BetweenFour => moreAngle.betweenFour,
            _ => 0,
        };

    /// <summary>
    /// The direction of a shape that has one, N for others: an element placed here turns there with
    /// <see cref="BuildItem.SetDirection"/>. The two belong together; neither names the side of the map.
    /// </summary>
    public HexDirectionRow GetDirection() => DirectionOf(type);

    /// <summary>The direction of ground with the sea on this side only.</summary>
    public static HexDirectionRow DirectionOfCove(HexDirectionRow sea) =>
        DirectionOf(BlockShapes.TypeOf(Range.Of(side => side != sea).Sides, BlockShapes.Mode.Edge));

    private static HexDirectionRow DirectionOf(Type type)
    {
        var family = BlockFamily.Of(type, out var turns);
        return family?.Shape switch
        {
            Shape.One or Shape.Five or Shape.BetweenFour => (HexDirectionRow)((turns + 5) % 6),
            Shape.Three => (HexDirectionRow)((turns + 2) % 6),
            _ => HexDirectionRow.N,
        };
    }
}

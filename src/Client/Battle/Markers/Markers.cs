namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A disc on the ground whose width is counted in cells.</summary>
public abstract class RangeMarker : Component
{
    /// <summary>The width of one cell.</summary>
    public float radius = 1;

    public bool IsShow() => SceneObject.Active;

    public void Show() => SceneObject.Active = true;

    public void Hide() => SceneObject.Active = false;

    /// <param name="s">1 is one cell, 2 takes in its neighbours</param>
    public virtual void SetSize(float s) => SetWidth(WidthOf(s));

    /// <summary>How many cells wide a range is; nothing for a range of 0.</summary>
    public static float WidthOf(float range) => Math.Max(0, 2 * range - 1);

    protected void SetWidth(float cells) => SceneObject.LocalScale = new(cells * radius, 1, cells * radius);
}

/// <summary>How far something sees.</summary>
public class ShowView : RangeMarker;

/// <summary>The ring under a selected unit.</summary>
public class SelectTool : RangeMarker
{
    public bool isSelect => IsShow();
}

/// <summary>The ring under a unit that is aimed at: one look for enemies, one for partners.</summary>
public class SignTool : RangeMarker
{
    public SceneObject second = null!,
        three = null!;

    public bool isSign => IsShow();

    public void SetRelation(Relation relation)
    {
        if (relation is not (Relation.Enemy or Relation.Partner))
            return;
        second.Active = relation == Relation.Enemy;
        three.Active = relation == Relation.Partner;
    }
}

/// <summary>A disc around a cell that knows which cells it covers.</summary>
public abstract class CellRange : RangeMarker
{
    private Vector2Int _point;
    private bool _touch;

    public int size { get; private set; }

    public Vector2Int GetOffset() => _point;

    public void SetOffset(Vector2Int cell)
    {
        _point = cell;
        SceneObject.Position = Cells.OnGround(cell);
    }

    public override void SetSize(float s)
    {
        size = (int)s;
        base.SetSize(s);
    }

    public bool IsTouch(Vector2Int cell) => HexCube.Distance(_point, cell) <= size - 1;

    /// <summary>A flag that is kept for the caller.</summary>
    public void Touch(bool touched) => _touch = touched;

    public bool IsTouch() => _touch;
}

/// <summary>The range of an aim, valid or not.</summary>
public class SelectRange : CellRange
{
    public Colour ok = Colour.White,
        fail = Colour.White;
    public Particles? particle;

    private bool _isOk;

    public bool IsOk() => _isOk;

    public void Ok() => SetOk(true);

    public void Fail() => SetOk(false);

    private void SetOk(bool isOk)
    {
        _isOk = isOk;
        particle?.StartColour = isOk ? ok : fail;
    }
}

/// <summary>How far a tower shoots: faint at all times, and bright while the tower is selected.</summary>
public class ShowRange : CellRange
{
    public SpriteRenderer? ring,
        select;

    /// <summary>The opacity of the faint ring and of the bright one.</summary>
    public float faint = 0.5f,
        bright = 0.9f;

    public override void SetSize(float s)
    {
        base.SetSize(s);
        SetWidth(2 * s);
    }

    public void SetColor(Colour colour)
    {
        ring?.Colour = colour.WithAlpha(faint);
        select?.Colour = colour.WithAlpha(bright);
    }

    public void Select() => select?.SceneObject.Active = true;

    public void Cancel() => select?.SceneObject.Active = false;

    protected override void WhenHidden() => Cancel();
}

/// <summary>A cursor on one cell.</summary>
public class SelectNode : Component
{
    public Vector3 offset;

    public HexCube node { get; private set; }

    public bool IsShow() => SceneObject.Active;

    public void Show() => SceneObject.Active = true;

    public void Hide() => SceneObject.Active = false;

    public void Select(HexCube cell)
    {
        node = cell;
        SceneObject.Position = Cells.OnGround(cell.ToOffset()) + offset;
    }
}

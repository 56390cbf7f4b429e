namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Stands on one block or several: a building, a port, a tree. Nodes are where roads end and territories begin.
/// </summary>
public class BuildItem : TerrainMesh
{
    /// <summary>What the editors take it for: "Build", "Area", "Item", "Prop".</summary>
    public string type = "";
    public bool node;

    /// <summary>Steps around its centre that it covers on a hex terrain.</summary>
    public int range;

    /// <summary>Yaw that the model needs to look ahead.</summary>
    public int offsetAngle;
    public int angle;

    /// <summary>Its yaw is left alone when it is placed.</summary>
    public bool fixedItem;

    /// <summary>Saved under its key instead of its object's name.</summary>
    public bool nameByKey;

    /// <summary>Is removed when something else is built here.</summary>
    public bool clearable = true;

    [Saved]
    public Vector3Int centerOffset { get; private set; }

    [Saved]
    private BuildBlock?[] _blocks = [];

    /// <summary>Counts the items of the terrain, from 1.</summary>
    public int id { get; internal set; }

    public string GetName() => nameByKey ? key : SceneObject.Name;

    /// <summary>Yaw in the world, from 0 to below 360.</summary>
    public float GetAngle() => SceneObject.Angles.Y;

    public void SetAngle(float a) => SceneObject.LocalAngles = new(0, a, 0);

    public void ChangeAngle(int a)
    {
        angle = a;
        SetAngle(a + offsetAngle);
    }

    /// <summary>Turns to a direction as <see cref="BuildBlock.GetDirection"/> names it.</summary>
    public void SetDirection(HexDirectionRow dir)
    {
        if (dir <= HexDirectionRow.N)
            SetAngle(offsetAngle + ((int)dir + 1) % 6 * 60);
    }

    public void Init() => Turn(offsetAngle);

    public void Refresh() => Turn(angle);

    private void Turn(float by)
    {
        if (!fixedItem)
            SceneObject.Angles += new System.Numerics.Vector3(0, by, 0);
    }

    /// <summary>The cells it covers around a centre.</summary>
    public Vector3Int[] GetCoverRange(bool hex, Vector3Int p) =>
        hex && range != 0
            ? Array.ConvertAll(HexCube.DistanceRange(MathTools.ToVector2(p), range), MathTools.ToVector3)
            : [p];

    public void SetCenter(Vector3Int p) => centerOffset = p;

    public void Cover(BuildBlock?[] blocks) => _blocks = blocks;

    /// <summary>Releases the blocks that are not among the new ones.</summary>
    public void Move(BuildBlock?[] blocks)
    {
        foreach (var block in _blocks.Except(blocks))
            block?.SetItem(null);
        _blocks = blocks;
    }

    /// <summary>Occupies the blocks.</summary>
    public void Confirm()
    {
        foreach (var block in _blocks)
            block?.SetItem(this);
        if (_blocks.FirstOrDefault(block => block is not null)?.Parent is { } terrain)
            SceneObject.SetParent(terrain.SceneObject, keepWorld: true);
    }

    /// <summary>Takes over the other item's blocks.</summary>
    internal void TakeOver(BuildItem old)
    {
        centerOffset = old.centerOffset;
        id = old.id;
        _blocks = old._blocks;
        foreach (var block in _blocks)
            block?.SetItem(this);
    }

    /// <summary>A block below it was replaced.</summary>
    internal void Stand(BuildBlock on, BuildBlock insteadOf)
    {
        for (var i = 0; i < _blocks.Length; i++)
        {
            if (_blocks[i] == insteadOf)
                _blocks[i] = on;
        }
    }

    public void Cancel() => SceneObject.Destroy();

    /// <summary>Frees its cells, but for those that another item took meanwhile.</summary>
    public void Reset()
    {
        foreach (var block in _blocks)
        {
            if (block?.item == this)
                block.SetItem(null);
        }
    }

    public void Clear()
    {
        Reset();
        Cancel();
    }
}

/// <summary>A piece of a wall. It shows one of several pieces, turned along the wall's course.</summary>
public class BuildWall : BuildItem
{
    public enum Kind
    {
        Straight,
        SmallInner,
        SmallOuter,
        LargeInner,
        LargeOuter,
    }

    public SceneObject? straight;
    public SceneObject? smallInner;
    public SceneObject? smallOuter;
    public SceneObject? largeInner;
    public SceneObject? largeOuter;
    public SceneObject? straightGate;
    public SceneObject? largeOuterGate;

    /// <summary>One for each way in which three or more walls can meet.</summary>
    public List<Fork> forks = [];
    public int straightOffset = -90;
    public int smallInnerOffset = -60;
    public int smallOuterOffset = -60;
    public int largeInnerOffset = -120;
    public int largeOuterOffset = -90;

    private SceneObject? _current;

    /// <summary>Name of the piece shown; maps save the wall under it.</summary>
    public string CurrentVariantName { get; set; } = "";

    public void Show(Kind kind, int flowAngle, bool gate)
    {
        var (piece, offset) = kind switch
        {
            Kind.SmallInner => (smallInner, smallInnerOffset),
            Kind.SmallOuter => (smallOuter, smallOuterOffset),
            Kind.LargeInner => (largeInner, largeInnerOffset),
            Kind.LargeOuter => (largeOuter, largeOuterOffset),
            _ => (straight, straightOffset),
        };
        if (gate && kind is Kind.LargeInner or Kind.LargeOuter && largeOuterGate is not null)
        {
            piece = largeOuterGate;
        }
        else if (gate && straightGate is not null)
        {
            piece = straightGate;
            offset = straightOffset;
        }

        Show(piece, flowAngle + offset);
    }

    /// <param name="flowAngles">towards the three or more walls that meet here</param>
    public void ShowFork(IEnumerable<int> flowAngles)
    {
        const int Side = 60;
        var wanted = flowAngles.Select(flow => (flow + 360) % 360).ToHashSet();
        foreach (var turn in wanted.Order())
        {
            if (
                forks.Find(fork => wanted.SetEquals(fork.arms.Select(arm => (turn + arm * Side) % 360)))
                is not { } fitting
            )
            {
                continue;
            }

            Show(fitting.piece, turn);
            return;
        }
    }

    private void Show(SceneObject? piece, int yaw)
    {
        angle = MathTools.FormatAngle(yaw);
        CurrentVariantName = piece?.Name ?? "";
        SceneObject.LocalAngles = default;
        _current?.Destroy();
        _current = piece?.Clone(SceneObject);
        if (_current is null)
            return;
        _current.LocalPosition = default;
        _current.LocalAngles = new(0, angle, 0);
        _current.Active = true;
    }

    [Saved]
    public sealed class Fork
    {
        /// <summary>The sides of the cell that its walls run to, clockwise from the north, which is among them.</summary>
        public List<int> arms = [];
        public SceneObject? piece;
    }
}

namespace Kiv;

using System.Numerics;
using global::Core.Utils;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The ground of battles and replays: everything that a saved map shows, built at once. After that it follows the
/// player's view with its window of blocks and its level of detail.
/// </summary>
public partial class GridTerrain : TerrainBase
{
    /// <summary>The scene that receives the loading progress.</summary>
    public interface Notice
    {
        /// <summary>The size in cells, before anything is built.</summary>
        void TerrainInit(int x, int y);
        void TerrainFinish();

        /// <summary>The window of blocks has moved on, to this place on the ground.</summary>
        void TerrainUpdate(Vector2 center);
    }

    public enum TerrainStatus
    {
        None,
        Generate,
        Finish,
        Update,
    }

    /// <summary>The model of ground without a road, a river or a slope.</summary>
    private const string OpenGround = "ground-tile";

    private byte[] _br = [];
    private byte[] _ir = [];
    private byte[] _rr = [];
    private byte[] _ar = [];
    private byte[] _a1r = [];
    private byte[] _a2r = [];
    private byte[] _a3r = [];
    private int _version;
    private TerrainStatus _status;
    private readonly Dictionary<Vector2Int, int> _heightMap = [];
    private readonly List<SceneObject> _decorations = [];

    /// <summary>Set by whoever loads a map that lies on this device.</summary>
    [NonSerialized]
    public bool local;

    [NonSerialized]
    public Notice? notice;

    public float heightStep = BuildTerrain.UsualHeightStep;

    /// <summary>The part of the land that its navigation mesh covers; without a size, all of it.</summary>
    public (Vector3 Centre, Vector3 Size) WalkableBounds { get; set; }

    public XYMap<GridInfo>? xyMap { get; private set; }

    /// <summary>Names of the blocks and items that the cells show.</summary>
    public XYMap<string>? blockMap { get; private set; }
    public XYMap<string>? itemMap { get; private set; }

    /// <summary>The corners of the rectangle around all land, as x and z. An own map may lie to one side of the origin.</summary>
    public (Vector2 Low, Vector2 High) LandBounds
    {
        get
        {
            var places = _heightMap
                .Keys.Select(cell => MathTools.ToVector2(HexCube.FromOffset(cell).ToPosition()))
                .ToList();
            return places.Count == 0 ? default : (places.Aggregate(Vector2.Min), places.Aggregate(Vector2.Max));
        }
    }

    public void Set(Notice n) => notice = n;

    /// <summary>Takes the entries of a map; throws an <see cref="InvalidDataException"/> when one is missing.</summary>
    public void SetData(IReadOnlyDictionary<string, byte[]> d)
    {
        _version = TerrainEntry.VersionOf(d);
        _br = Entry("b");
        _ir = Entry("i");
        _rr = Entry("r");
        _ar = Entry("a");
        _a1r = Entry("a1");
        _a2r = Entry("a2");
        _a3r = Entry("a3");
        byte[] Entry(string name) => TerrainEntry.Of(d, name);
    }

    /// <summary>Builds the map. It is complete two frames later.</summary>
    public void Render()
    {
        CloseSync();
        UpdateProcess(1);
        Create();
    }

    protected override void EachFrame()
    {
        switch (_status)
        {
            case TerrainStatus.Generate:
                InitCenter(SystemInput.center);
                _status = TerrainStatus.Finish;
                break;
            case TerrainStatus.Finish:
                HandleSub();
                _status = TerrainStatus.Update;
                notice?.TerrainFinish();
                break;
            case TerrainStatus.Update:
                UpdateProcess(SystemInput.process);
                break;
        }
    }

    /// <summary>The window of blocks follows this place of the world.</summary>
    public void UpdatePosition(Vector3 p) => UpdateCenter(p);

    /// <summary>How high a cell lies in the world.</summary>
    public float GetHeightY(Vector2Int c) => heightStep * _heightMap.GetValueOrDefault(c);

    /// <summary>The open land between what stands on it. Roads belong to the troops.</summary>
    protected override List<NavigationSource> MakeNavMeshSources() =>
        [
            .. from cell in _heightMap.Keys
            where blockMap!.Get(cell, center: true) == OpenGround
            select Footprint.OfCell(HexCube.FromOffset(cell).ToPosition() with { Y = GetHeightY(cell) }),
            .. _decorations.SelectMany(Footprint.Of),
        ];

    protected override (Vector3 Centre, Vector3 Size) MakeNavMeshBounds() => WalkableBounds;

    protected override void OnAddBlock(Block block) => MapCells.Present?.OnAddBlock(block);

    protected override void OnRemoveBlock(Block block) => MapCells.Present?.OnRemoveBlock(block);

    protected override void OnUpdateAfter(Block block)
    {
        var middle = HexCube.FromOffset(new(block.Center.X, block.Center.Z)).ToPosition();
        notice?.TerrainUpdate(new(middle.X, middle.Z));
    }

    protected override void WhenDestroyed()
    {
        if (TerrainHeight.Provider == GetHeightY)
            TerrainHeight.Provider = null;
        base.WhenDestroyed();
    }
}

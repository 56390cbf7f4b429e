/*
 * Gives the terrain tests a ready stage, a few building pieces and short calls to paint, lay,
 * raise and read back. The constructor starts the stage, makes the templates and then the terrain,
 * which needs them; Dispose must be called to end the stage again. Most drawing calls go through
 * Each, which loads a template, works through the cells and unloads it. Roads reads a saved road
 * as pairs of coordinates and a closing type number, so three cells are seven numbers.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

/// <summary>A board to build on and a small set of things to build with, on an empty stage without a window.</summary>
public sealed class Board : EditorElements, IDisposable
{
    private readonly SceneObject _kit;
    /// <summary>
    /// The editor's numbers come from this order: an element's id is its index plus one, so nothing
    /// may be removed or moved.
    /// </summary>
    private readonly List<SceneObject> _elements = [];
    private readonly BuildData _data;

    public Board(int width = 12, int height = 10, bool hex = true)
    {
        Stage.Begin();
        Resources.AddFolder(Machine.ContentFolder);
        // The terrain code looks elements up through this static entry, so it is set before
        // anything is built and cleared in Dispose.
        EditorElements.Present = this;
        // Templates are never shown themselves.
        _kit = new("kit") { Active = false };
        _data = _kit.Add<BuildData>();

        // Must come before the road, which takes it as its empty block, and before the terrain,
        // which is filled with it.
        Grass = Element<BuildBlock>(
            "grass",
            block =>
            {
                block.full = true;
                block.basic = true;
                block.center = Model("grass-middle");
            }
        );
        Road = Element<BuildRoad>(
            "road",
            road =>
            {
                road.road = true;
                road.emptyBlock = Grass;
                road.slope = Model("road-slope");
                GiveShapes(road);
            }
        );
        Castle = Element<BuildItem>("castle", item => item.node = true);
        Port = Element<BuildItem>("port");
        Tree = Element<BuildItem>("tree", item => item.range = 1);
        // Only the tree goes into this list; castle and port are known by number and key alone.
        _data.iList.Add(Tree);
        Terrain = MakeTerrain(width, height, hex);
    }

    public SceneObject Grass { get; }
    public SceneObject Road { get; }
    public SceneObject Castle { get; }
    public SceneObject Port { get; }
    public SceneObject Tree { get; }
    public BuildGridTerrain Terrain { get; private set; }

    /// <summary>
    /// Builds a further terrain from the same kit. It does not become Terrain, so Paint, Lay and
    /// the other calls go on working on the first one.
    /// </summary>
    public BuildGridTerrain MakeTerrain(int width, int height, bool hex = true)
    {
        var terrain = new SceneObject("terrain").Add<BuildGridTerrain>();
        terrain.hex = hex;
        terrain.data = _data;
        terrain.SetSize(new(width, height));
        terrain.SetEmpty(Grass);
        // Comes last, since shape, data, size and empty block have to be in place when the terrain
        // is set up.
        terrain.Init();
        return terrain;
    }

    public void Clear() => Terrain.ClearAll();

    /// <summary>Paints the cells one by one.</summary>
    public Board Paint(SceneObject template, params Vector2Int[] cells) => Each(template, cells, Terrain.AddBlock);

    /// <summary>Lays a road as the editors do: all cells as high as the ground was, then one refresh.</summary>
    public Board LayRoad(params Vector2Int[] cells) => Lay(Road, cells);

    public Board Lay(SceneObject template, params Vector2Int[] cells)
    {
        // The heights are read before the new blocks are added and put back afterwards, because
        // adding a block may change them.
        var levels = Array.ConvertAll(cells, cell => At(cell).height);
        Each(template, cells, Terrain.AddSimpleBlock);
        for (var i = 0; i < cells.Length; i++)
            At(cells[i]).SetHeight(levels[i]);
        // One refresh at the end lets the blocks settle their shapes when all the cells are laid
        // and have their final heights.
        Refresh(cells);
        return this;
    }

    public void Refresh(params Vector2Int[] cells) =>
        Terrain.RefreshBlock(Array.ConvertAll(cells, MathTools.ToVector3), check: true);

    public Board Put(SceneObject item, params Vector2Int[] cells) => Each(item, cells, Terrain.AddItem);

    public Board Raise(int level, params Vector2Int[] cells)
    {
        foreach (var cell in cells)
            At(cell).SetHeight(level);
        // Waits until the last cell is raised, so that no block is refreshed against a neighbour
        // that is still at its old level.
        Refresh(cells);
        return this;
    }

    /// <summary>
    /// Throws for a cell without a block, so a wrong coordinate in a test is reported with its
    /// position and not as a null reference.
    /// </summary>
    public BuildBlock At(int x, int y) =>
        Terrain.GetBlock(x, y) ?? throw new InvalidOperationException($"no block at ({x}, {y})");

    public BuildBlock At(Vector2Int cell) => At(cell.X, cell.Y);

    /// <summary>From where to where the saved roads lead, with the number of their cells.</summary>
    public string[] Roads() =>
        [
            .. TerrainEntry
                .Read(Terrain.GetRoadData())
                .Select(road =>
                    $"{road[0]},{road[1]}>{road[^3]},{road[^2]} {TerrainRoadTypeTools.Get(road[^1])} {road.Length / 2}"
                ),
        ];

    public SceneObject Model(string name)
    {
        var model = new SceneObject(name, _kit);
        // Being in this list makes the model available to the terrains, as they share the same
        // data.
        _data.bList.Add(model);
        return model;
    }

    /// <summary>A model for every shape that neighbours can ask for.</summary>
    public void GiveShapes(BuildBlock block)
    {
        // The template's name starts the name of each model, as in road-one or road-between-two,
        // so a test can tell from a name which shape was chosen.
        var name = block.SceneObject.Name;
        block.all = Model(name + "-all");
        block.center = Model(name + "-center");
        block.one = Model(name + "-one");
        block.two = Model(name + "-two");
        block.three = Model(name + "-three");
        block.four = Model(name + "-four");
        block.five = Model(name + "-five");
        block.between = Model(name + "-between");
        block.betweenTwo = Model(name + "-between-two");
        block.betweenThree = Model(name + "-between-three");
        block.betweenFour = Model(name + "-between-four");
        block.betweenCenter = Model(name + "-between-center");
        block.betweenLeft = Model(name + "-between-left");
        block.betweenRight = Model(name + "-between-right");
    }

    /// <summary>A stamp of grass on these cells.</summary>
    public SceneObject Stamp(string name, params Vector2Int[] cells)
    {
        // Stamps hang under the kit but are not entered in _elements, so GetElement does not find
        // them.
        var template = new SceneObject(name, _kit);
        var stamp = template.Add<BuildTerrain>();
        stamp.hex = true;
        stamp.sub = true;
        foreach (var cell in cells)
        {
            var block = Grass.Clone(template).Get<BuildBlock>()!;
            // The cell is given twice: as a position in space, through the hex coordinates, and
            // below as an offset in the grid.
            block.SceneObject.LocalPosition = HexCube.FromOffset(cell).ToPosition();
            block.localOffset = MathTools.ToVector3(cell);
            stamp.blockList.Add(block);
        }
        return template;
    }

    /// <summary>A template that the editor knows by number and key.</summary>
    public SceneObject Element<T>(string key, Action<T>? with = null)
        where T : TerrainMesh
    {
        var template = new SceneObject(key, _kit);
        var piece = template.Add<T>();
        piece.key = key;
        piece.elementType = "Test";
        if (piece is BuildBlock block)
            block.allowCover = true;
        with?.Invoke(piece);
        _elements.Add(template);
        // Read after the element was added, so the first one gets 1 and 0 is left to mean none.
        piece.elementId = _elements.Count;
        return template;
    }

    /// <summary>
    /// An unknown key gives -1 + 1 = 0, for which GetElement returns null.
    /// </summary>
    public int GetElementId(string key) =>
        _elements.FindIndex(element => element.Get<TerrainMesh>()!.GetElementKey() == key) + 1;

    /// <summary>
    /// The category is not looked at, since numbers run through the whole kit. A number out of
    /// range gives null.
    /// </summary>
    public SceneObject? GetElement(int id, string category) =>
        id > 0 && id <= _elements.Count ? _elements[id - 1] : null;

    public SceneObject? GetElement(string key, string category) =>
        _elements.Find(element => element.Get<TerrainMesh>()!.key == key);

    public void Dispose()
    {
        EditorElements.Present = null;
        Stage.End();
    }

    private Board Each(SceneObject template, Vector2Int[] cells, Action<Vector3Int> work)
    {
        // The terrain's add methods take only a cell, so the template has to be loaded first; it
        // is unloaded after the last cell so that later calls do not go on using it.
        Terrain.SetAddAssets(template);
        foreach (var cell in cells)
            work(MathTools.ToVector3(cell));
        Terrain.SetAddAssets(null);
        return this;
    }
}

namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;
using Request = EmptySystemEvent;

/// <summary>
/// The tile editor, for trying out the board's templates: it puts blocks, covers, items and stamps straight on a
/// terrain, without the rules of a map. It saves nothing.
/// </summary>
public partial class EmptySpace : BoardUISpace, BuildTerrain.Notice
{
    public enum Mode
    {
        Normal,
        BuildBlock,
        BuildCover,
        SelectItem,
        MoveItem,
        SelectSub,
        MoveSub,
    }

    /// <summary>Marks the cell under the pointer, and holds the preview.</summary>
    public SceneObject cursor = null!,
        currentBody = null!;

    /// <summary>The status line.</summary>
    public Text text = null!;

    /// <summary>What fills a cell that has to carry something.</summary>
    public SceneObject emptyBlock = null!;
    public Vector2Int size;
    public List<ItemList> map = [];

    /// <summary>The palette with this key has no hotkey.</summary>
    public string itemKey = "";

    private ItemList item = null!;
    private int itemIndex;
    private SceneObject? current;
    private Mode _mode;

    private SceneObject Template => item.list[itemIndex];

    public override void InitBefore() => _ = new EmptyPage(Page, map);

    public override void InitAfter()
    {
        Terrain.data = Palette.Catalogue;
        Terrain.Set(this);
        Terrain.SetSize(size);
        Terrain.SetEmpty(emptyBlock);
        Terrain.Init();

        Page.On(Request.Block, () => ChooseFirst("block"));
        Page.On(Request.Plane, () => ChooseFirst("cover"));
        Page.On(Request.Item, () => ChooseFirst("item"));
        Page.On(Request.Sub, () => ChooseFirst("sub"));
        Page.On(Request.Assets, (SceneObject template) => SetAddAssets(template));
        Page.On(Request.Random, (SceneObject template) => SetAddAssets(template));
        Page.On(Request.Merge, Terrain.Merge);
        Choose(map[0], 0);
    }

    public void TerrainInit(int x, int y)
    {
        var extent = Cells.Centre(new Vector2Int(x, y));
        freeCamera.SetSize(new Vector2(extent.X, extent.Z));
        freeCamera.Refresh();
    }

    public Mode GetMode() => _mode;

    /// <param name="template">one of a palette</param>
    public void SetAddAssets(SceneObject template)
    {
        var palette = map.First(palette => palette.list.Contains(template));
        Choose(palette, palette.list.IndexOf(template));
    }

    private void ChooseFirst(string type) => Choose(map.First(palette => palette.type == type), 0);

    /// <summary>The mode follows the template: the terrain would make a block even of a tree.</summary>
    private void Choose(ItemList palette, int index)
    {
        item = palette;
        itemIndex = (index + palette.list.Count) % palette.list.Count;
        _mode = palette.type switch
        {
            "block" => Mode.BuildBlock,
            "cover" => Mode.BuildCover,
            "item" => Mode.SelectItem,
            "sub" => Mode.SelectSub,
            _ => Mode.Normal,
        };
        Terrain.SetAddAssets(Template);

        // A block has no model before it knows its neighbours.
        current?.Destroy();
        current = (Template.Get<BuildBlock>()?.center ?? Template).Clone(currentBody);
        Page.Send(EmptySystemMessage.Chosen, Template);
    }

    /// <summary>A palette of templates.</summary>
    [Saved]
    public sealed class ItemList
    {
        public string key = "";

        /// <summary>Its hotkey.</summary>
        public Key code;

        /// <summary>"block", "cover", "item" or "sub".</summary>
        public string type = "";
        public List<SceneObject> list = [];
    }
}

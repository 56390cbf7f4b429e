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
    /// <summary>Nothing sets the two refresh modes: the key R refreshes in every mode.</summary>
    public enum Mode
    {
        Normal,
        BuildBlock,
        RemoveBlock,
        BuildCover,
        RemoveCover,
        SelectItem,
        MoveItem,
        RefreshItem,
        SelectSub,
        MoveSub,
        RefreshSub,
        SelectArea,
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

    /// <summary>The pointer and the keys change the terrain; otherwise a drag moves the camera.</summary>
    private bool _edit = true;
    private BuildTerrain? _lastStamp;

    private SceneObject Template => item.list[itemIndex];

    public override void InitBefore() => _ = new EmptyPage(Page, map);

    public override void InitAfter()
    {
        Terrain.data = Palette.Catalogue;
        Terrain.Set(this);
        Terrain.SetSize(size);
        SetEmpty(emptyBlock);
        Terrain.Init();

        Page.On(Request.Block, BuildBlockMode);
        Page.On(Request.Plane, BuildCoverMode);
        Page.On(Request.Item, SelectItemMode);
        Page.On(Request.Sub, SelectSubMode);
        Page.On(Request.Area, SelectAreaMode);
        Page.On(Request.Block, (SceneObject template) => ChooseGround(template));
        foreach (var request in (SystemValue[])[Request.Plane, Request.Item, Request.Sub])
            Page.On(request, (SceneObject template) => SetAddAssets(template));
        Page.On(Request.Assets, (SceneObject template) => SetAddAssets(template));
        Page.On(Request.Random, (SceneObject template) => SetAddAssets(template));
        Page.On(Request.Merge, Merge);
        Page.On(Request.Confirm, Confirm);
        Page.On(Request.Cancel, Cancel);
        Page.On(Request.Switch, Switch);
        Page.On(Request.ActionStart, () => Down(PointerCell, isLeft: true));
        Page.On(Request.ActionEnd, () => Up(PointerCell));
        Choose(map[0], 0);
    }

    public void TerrainInit(int x, int y)
    {
        var extent = Cells.Centre(new Vector2Int(x, y));
        freeCamera.SetSize(new Vector2(extent.X, extent.Z));
        freeCamera.Refresh();
    }

    public Mode GetMode() => _mode;

    /// <summary>The modes that place need a template of their kind; the methods below choose one.</summary>
    public void SetMode(Mode mode)
    {
        EndPress();
        _mode = mode;
        currentBody.Active = mode is not (Mode.Normal or Mode.RemoveBlock or Mode.RemoveCover or Mode.SelectArea);
    }

    public void BuildBlockMode() => ChooseFirst("block");

    public void BuildCoverMode() => ChooseFirst("cover");

    public void SelectItemMode() => ChooseFirst("item");

    public void SelectSubMode() => ChooseFirst("sub");

    public void SelectAreaMode() => SetMode(Mode.SelectArea);

    public void RemoveBlockMode() => SetMode(Mode.RemoveBlock);

    public void RemoveCoverMode() => SetMode(Mode.RemoveCover);

    public void QuitBuild() => SetMode(Mode.Normal);

    public void SetEmpty(SceneObject template) => Terrain.SetEmpty(template);

    /// <summary>While blocks are built: turns the cell into plain ground.</summary>
    public void Center(Vector3Int cell)
    {
        if (_mode == Mode.BuildBlock)
            Terrain.ClearBlock(cell);
    }

    /// <summary>Keeps the stamp that was placed last. So does placing the next one.</summary>
    public void Confirm()
    {
        _lastStamp = null;
        Page.Send(EmptySystemMessage.Building);
    }

    public void Cancel()
    {
        if (_lastStamp is not null)
            Terrain.RemoveSub(_lastStamp);
        Confirm();
    }

    /// <param name="template">one of a palette</param>
    public void SetAddAssets(SceneObject template)
    {
        var palette = map.First(palette => palette.list.Contains(template));
        Choose(palette, palette.list.IndexOf(template));
    }

    private void Merge()
    {
        Confirm();
        Terrain.Merge();
    }

    private void Switch()
    {
        _edit = !_edit;
        cursor.Active = _edit;
        Page.Send(EmptySystemMessage.Editing, _edit);
    }

    private void ChooseGround(SceneObject template)
    {
        SetAddAssets(template);
        SetEmpty(template);
    }

    private void ChooseFirst(string type) => Choose(map.First(palette => palette.type == type), 0);

    /// <summary>
    /// The mode must match the template: in block mode the terrain would treat any template as a block.
    /// </summary>
    private void Choose(ItemList palette, int index)
    {
        item = palette;
        itemIndex = (index + palette.list.Count) % palette.list.Count;
        var mode = palette.type switch
        {
            "block" => Mode.BuildBlock,
            "cover" => Mode.BuildCover,
            "item" => Mode.SelectItem,
            "sub" => Mode.SelectSub,
            _ => Mode.Normal,
        };
        SetMode(mode);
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

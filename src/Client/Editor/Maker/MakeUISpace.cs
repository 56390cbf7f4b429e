namespace Game.Spaces;

using Game.Defines;
using Hexmarch;
using Kiv;
using Handle = CreateUISpace.Handle;
using Layer = CreateUISpace.Type;
using Message = MakeSystemMessage;
using Request = MakeSystemEvent;

/// <summary>
/// The map maker: a reduced editor for the game's numbered maps. It edits the board and what stands on it. The sides,
/// rules, walls and events of a map pass through it unchanged.
/// </summary>
public partial class MakeUISpace : BoardUISpace
{
    private const int BlocksPerDecoration = 2;

    public CreateGameSpace gameSpace = null!;
    public DragElement DragElement = null!;
    public DragRoad DragRoad = null!;
    public SelectTag SelectTag = null!;
    public TipElement TipElement = null!;

    /// <summary>Names the cell under a drag, in debug mode.</summary>
    public CellCursor cursor = null!;

    /// <summary>The number of the open map.</summary>
    public int mapId;

    /// <summary>Where the maps lie; empty for the game's own.</summary>
    public string mapFolder = "";

    private Handle _handle;
    private Layer _type;
    private DefineElement? _element;
    private Strokes _strokes = null!;
    private Beautifier _beautifier = null!;

    /// <summary>The rules and sides that the open map came with; null when it has none.</summary>
    private Json? _data;

    public MapDraft Draft { get; private set; } = null!;

    public override void Init() => gameSpace.Init();

    public override void InitAfter()
    {
        Draft = gameSpace.Render();
        Draft.StatusChanged += () => Page.Send(Message.Unsaved, Draft.HasChanges);
        _strokes = new(Draft);
        _beautifier = new(Draft);
        _ = new ElementViews(Draft);
        Load(mapId);
        OnPage();
        Connect();
    }

    public override void OnUpdate()
    {
        if (_beautifier is not { IsRunning: true })
            return;
        _beautifier.Step();
        ReportBeautifyEnd();
    }

    /// <summary>A number without a file gives an empty board.</summary>
    public void Load(int id)
    {
        mapId = id;
        Page.Send(Message.MapNumber, id);
        ClearMap();
        if (!File.Exists(FileOf(id)))
            return;
        try
        {
            var data = MapFile.Load(Draft, MapArchive.Read(FileOf(id)));
            _data = data.Exists ? data : null;
            LookAtLand(Draft);
            Page.Send(Message.InfoMessage, "已加载");
        }
        catch (Exception error) when (error is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"the map {id} cannot be read");
            ClearMap();
            Page.Send(Message.ErrorMessage, "地图载入失败");
        }
    }

    public void Save(int id)
    {
        try
        {
            ContentMaps.Save(Draft, _data, FileOf(id));
            Draft.MarkSaved();
            Page.Send(Message.InfoMessage, "已保存");
        }
        catch (Exception error) when (error is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"the map {id} cannot be written");
            Page.Send(Message.ErrorMessage, "保存失败");
        }
    }

    private void OnPage()
    {
        Page.On(Request.HandleEvent, (string tool) => _handle = Parse(tool, otherwise: _handle));
        Page.On(Request.TypeEvent, (string layer) => _type = Parse(layer, otherwise: _type));
        Page.On(Request.ElementEvent, (int id) => _element = GameCoreManager.single.GetElement(id) ?? _element);
        Page.On(Request.ClearEvent, () => _element = null);
        Page.On(Request.SelectElementDown, BeginPaletteDrag);
        Page.On(Request.SelectElementDrag, () => ScreenDrag(PointerPosition.X, PointerPosition.Y));
        Page.On(Request.SelectElementUp, EndPaletteDrag);
        Page.On(Request.Save, () => Save(mapId));
        Page.On(Request.BeautifyStart, StartBeautify);
        Page.On(Request.Next, () => Load(mapId + 1));
        Page.On(Request.Prev, () => Load(mapId - 1));

        static T Parse<T>(string name, T otherwise)
            where T : struct => Enum.TryParse(name, ignoreCase: true, out T value) ? value : otherwise;
    }

    /// <summary>Nothing of one map may be saved under the number of the next.</summary>
    private void ClearMap()
    {
        _data = null;
        Draft.Clear();
        Draft.MarkSaved();
    }

    private void StartBeautify()
    {
        _beautifier.Start(BlocksPerDecoration);
        ReportBeautifyEnd();
    }

    private void ReportBeautifyEnd()
    {
        if (!_beautifier.IsRunning)
            Page.Send(Message.BeautifyEnd);
    }

    private string FileOf(int id)
    {
        var official = Global.OfficialMapWithId($"{id}");
        return mapFolder.Length == 0 ? official : Path.Combine(mapFolder, Path.GetFileName(official));
    }
}

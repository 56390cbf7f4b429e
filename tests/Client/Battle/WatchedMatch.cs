namespace Hexmarch.Tests;

using System.Numerics;
using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;
using global::Game.Elements;
using Hexmarch.Engine;
using Hexmarch.Matches;
using Kiv;

/// <summary>
/// A match of computer players in the battle view, put together as the game's own scenes do it: services, core, terrain, world.
/// It is watched from the first side.
/// </summary>
public sealed class WatchedMatch : BaseGameSpace, GridTerrain.Notice
{
    private Battlefield _field = null!;
    private BaseMap _map = null!;
    private bool _thread;
    private object?[]? _record;
    private int _seed;

    public BattleView View { get; private set; } = null!;
    public GameCore Core { get; private set; } = null!;
    public GameLogicModule Logic => Core.GameModule.GameLogicModule;
    public FrameModule Frames => Core.GameModule.FrameModule;
    public bool IsReady { get; private set; }

    /// <summary>The match stands still while the view goes on.</summary>
    public bool IsHeld { get; set; }

    private CoreMapHandle Receiver => _thread ? LogicTransferService.single : BigGameService.single;

    /// <param name="file">"match/101", "official/$12"</param>
    /// <param name="record">plays this record instead of a live match</param>
    public static WatchedMatch Open(
        string file,
        bool thread = false,
        bool fog = false,
        object?[]? record = null,
        int seed = 7
    )
    {
        Palette.Use();
        Global.ViewShow = !fog;
        Global.StatusShow = !fog;
        var root = new SceneObject("match");
        var match = root.Add<WatchedMatch>();
        match.View = Templates.Find("Battle/view")!.Clone(root).Get<BattleView>()!;
        match._field = Battlefield.Load(file);
        match._thread = thread;
        match._record = record;
        match._seed = seed;
        match.Init();
        match.View.GridTerrain.SetData(GameMaps.Read(file));
        match.View.GridTerrain.Render();
        return match;
    }

    /// <summary>The capital of the side that watches.</summary>
    public BuildElement Capital =>
        BigGameService.single.Builds.First(build => build.State is { IsSelf: true, Family: "base" });

    public void Seek(int milliseconds) =>
        ((PlayRecordCore)Core).PlayWithTime(milliseconds, BigGameService.single, Receiver);

    public void TerrainInit(int x, int y)
    {
        _map.x = x;
        _map.y = y;
    }

    public void TerrainUpdate(Vector2 center) => View.FreeCamera.UpdateCenter(center);

    public void TerrainFinish()
    {
        View.FitMap(_map.x, _map.y);
        Core.SetMap(_map);
        Core.RenderLocal(_field.Elements);
        WatchFrom(Logic.PlayerList.First(player => player.isPlayer));
        if (Core is PlayGameCore live)
            live.Ready();
        else
            StartReplay((PlayRecordCore)Core);
        View.GridTerrain.OpenSync();
        View.FreeCamera.SetPosition(
            Logic.PlayerList.First(player => player.isPlayer).buildList is [var home, ..]
                ? HexCube.FromOffset(home.GetPosition()).ToPosition()
                : default
        );
        IsReady = true;
    }

    public void WatchFrom(GamePlayer side)
    {
        Core.GamePlayerModule.SetPlayer(side);
        Global.playerId = side.id;
        Global.identity = side.GetIdentity();
        Global.group = side.GetGroup();
        Global.IdentityData = side.account;
        BigGameService.single.RefreshElement();
    }

    protected override void OnInit()
    {
        RegisterPlugin(new GameCorePlugin());
        Core = _record is null ? new PlayGameCore() : new PlayRecordCore();
        Core.Init();
        PlayerService.single.SetCore(Core);
        View.BindServices();
        (Core as PlayGameCore)?.StartRender(_thread, BigGameService.single, LogicTransferService.single);
        (Core as PlayRecordCore)?.StartRender(_thread, Receiver);

        _map = _field.Describe(_seed, people: false);
        _map.AiMode = AiMode.Hard;
        View.GridTerrain.notice = this;
    }

    protected override void OnUpdate()
    {
        if (!IsReady || IsHeld)
            return;
        (Core as PlayGameCore)?.OnUpdate(Stage.Clock.Delta);
        Core.Update(Stage.Clock.Delta);
    }

    protected override void OnLateUpdate()
    {
        View.FreeCamera.OnUpdate();
        if (!IsReady)
            return;
        View.GridTerrain.UpdatePosition(SystemInput.center);
        View.ShowTable(SystemInput.level > 0);
    }

    protected override void WhenDestroyed()
    {
        Core.Destroy();
        base.WhenDestroyed();
        Global.IdentityData = null;
        Global.playerId = Global.identity = Global.group = Global.gameTime = 0;
        Global.ViewShow = Global.StatusShow = false;
    }

    private void StartReplay(PlayRecordCore replay)
    {
        replay.Ready();
        replay.LoadRecord(_record!);
        replay.MapStart();
    }
}

namespace Game.ClientServer;

using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// The simulation of one hosted room. It is put together exactly as a client's, so that both stay in lock-step; only the
/// bots are the host's own, and they act through commands as people do.
/// </summary>
internal sealed class HostedMatch(string roomId) : GameCore($"Server-{roomId}")
{
    private GameAiModule _mapAi = null!;

    public SyncModule SyncModule { get; private set; } = null!;
    public ServerAiModule Bots { get; private set; } = null!;

    /// <param name="room">The room's record as clients decode it.</param>
    public void Build(Json room, MatchArchive archive, PlayerRenderConfig config)
    {
        var map = MatchMap.OfRoom(room);
        map.x = archive.Size.X;
        map.y = archive.Size.Y;
        map.ApplyMapData(archive.CopyData());

        GameModule.RoadModule.SetRoad(archive.Roads);
        GameModule.RoadModule.SetLand(archive.Land);
        SetMap(map);
        SetRenderConfig(config);
        RenderLocal(archive.Elements);
        if (archive.Events is { } events)
            RegisterEvents(events);
        Ready();
    }

    protected override void OnInit()
    {
        SyncModule = RegisterModule(new SyncModule { master = true });
        Bots = RegisterModule(new ServerAiModule { master = true });
        _mapAi = RegisterModule(new GameAiModule());
    }

    protected override void OnPostInit() => Logic.SetAiModule(new BothKinds(_mapAi, Bots));

    /// <summary>A host plays no side.</summary>
    protected override void SetPlayer() { }

    /// <summary>The map's own computer sides run on every peer inside the frame; bots run here alone.</summary>
    private sealed class BothKinds(IGameAi mapAi, IGameAi bots) : IGameAi
    {
        public void CreateAgent(int id, int brain, GamePlayer player, AiMode mode) =>
            mapAi.CreateAgent(id, brain, player, mode);

        public void SetBuild(int agentId, Build build)
        {
            mapAi.SetBuild(agentId, build);
            bots.SetBuild(agentId, build);
        }

        public void CancelBuild(int agentId, Build build)
        {
            mapAi.CancelBuild(agentId, build);
            bots.CancelBuild(agentId, build);
        }

        public void DestroyAgent(int id)
        {
            mapAi.DestroyAgent(id);
            bots.DestroyAgent(id);
        }

        public void Clear()
        {
            mapAi.Clear();
            bots.Clear();
        }

        public void Handle()
        {
            mapAi.Handle();
            bots.Handle();
        }
    }
}

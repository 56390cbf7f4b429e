namespace Game.Spaces;

using Game.Defines;
using Game.Managers;
using Hexmarch;
using Kiv;

// From the selected map to a world that is ready.
public abstract partial class CoreGameSpace
{
    private const string MapFailed = "地图载入失败";

    protected BaseMap baseMap = null!;
    protected SavedMap mapData = [];

    /// <summary>The description of the record that is replayed; null in a live match.</summary>
    protected Json? recordMeta;

    /// <summary>What the player reads when the scene cannot be loaded.</summary>
    protected virtual string LoadFailure => MapFailed;

    protected void InitMap()
    {
        // A replay uses the recorded handicap and leaves the player's setting unchanged.
        var difficulty = recordMeta?["difficulty"].Int ?? Profile.GetDifficulty();
        baseMap = SelectedMap.Resolve(difficulty);
        GameCore.SetUserId(Profile.GetBattleUserId());
    }

    protected void MapRender()
    {
        var (workshopNumber, version) = baseMap switch
        {
            CustomMap map => (map.No, map.Date),
            RoomMap { IsShipped: false } map => (map.No, map.Date),
            _ => (null, default),
        };
        if (workshopNumber is null)
        {
            Render(baseMap.path);
            return;
        }
        Profile.DownloadCustomMap(
            workshopNumber,
            baseMap.path,
            error =>
            {
                if (IsGone)
                    return;
                if (error.Length > 0)
                    ReportMapError(GameSingleManager.DownloadNotice);
                else
                    Render(baseMap.path);
            },
            DateTools.GetTime(version)
        );
    }

    /// <summary>Hands the map to the core, which builds its world.</summary>
    protected void MakeMap(BaseMap bm, SavedMap entries)
    {
        var world = new MatchWorld(bm, recordMeta);
        world.Describe(entries);
        OnMakeMap(bm);
        View.FitMap(bm.x, bm.y);
        GameCoreManager.single.MapConfig = bm.MapConfig;
        world.Build(GameCore, entries);
        GameCore.Ready();
        OnMapReady();
    }

    /// <summary>Maps and records are foreign input: whatever is wrong with one ends in a message, not in a crash.</summary>
    protected bool TryLoad(Action step)
    {
        try
        {
            step();
            return true;
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "the match could not be loaded");
            ReportMapError(LoadFailure);
            return false;
        }
    }

    /// <summary>Deferred: this may happen before the page's controller exists.</summary>
    private void ReportMapError(string text) => Page.Sync(() => Page.Send(SingleSystemMessage.MapError, text));

    private void Render(string path) => TryLoad(() => BuildTerrain(MapArchive.Read(path)));

    private void BuildTerrain(SavedMap entries)
    {
        mapData = entries;
        var terrain = View.GridTerrain;
        terrain.local = true;
        terrain.SetData(entries);
        terrain.Set(this);
        terrain.Render();
        LogTools.Process("RenderFinish");
    }
}

namespace Game.Spaces;

using Game.Defines;
using Game.Effects;
using Game.Scripts.Overlay;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>The world side of the replay scene: the selected record is played again on its map.</summary>
public class PlayRecordSpace : CoreGameSpace, PlayRecordCoreCallback
{
    private PlayRecordCore _playRecordCore = null!;

    protected override string LoadFailure => "REPLAY_FAILED";

    private string RecordVersion => recordMeta?["version"].Text ?? "";
    private bool NeedVersionData => RecordVersion.Length > 0 && RecordVersion != GameCenter.GetVersion();
    private CoreMapHandle Receiver => thread ? LogicTransferService.single : BigGameService.single;

    public void PlayRestart()
    {
        HoldAndDrain();
        _playRecordCore.PlayRestart(BigGameService.single, Receiver);
        MakeMap(baseMap, mapData);
    }

    /// <summary>Seeks to so many milliseconds.</summary>
    public void PlayWithTime(int time)
    {
        HoldAndDrain();
        _playRecordCore.PlayWithTime(time, BigGameService.single, Receiver);
    }

    /// <summary>A replay hides nothing, but on a map with fog it shades what the watched side could not see.</summary>
    public void RefreshFog()
    {
        if (baseMap is { ViewShow: false } && !View.IsTable)
            View.FreeCamera.OpenFogWar();
    }

    public void OnMapStart() => Page.Send(SystemMessage.Start);

    public void OnMapEnd() => Page.Send(SystemMessage.End);

    public void OnAllTime(int time) => Page.Send(RecordSystemMessage.AllTime, time);

    protected override GameCore MakeCore()
    {
        recordMeta = Profile.GetRecord(Profile.GetSelectRecordId());
        _playRecordCore = new();
        _playRecordCore.SetCallback(this);
        return _playRecordCore;
    }

    protected override bool DeferCoreInit() => NeedVersionData;

    protected override void OnStartRender()
    {
        var id = Profile.GetSelectRecordId();
        recordMeta = Profile.GetRecord(id) ?? throw new InvalidDataException($"there is no record {id}");
        MatchRecord.RestoreRecordData(recordMeta);
        if (!NeedVersionData)
        {
            LoadAndStartRecord(Global.RecordWithId(id));
            return;
        }
        Manager.LoadCachedZip(
            $"{RecordVersion}.zip",
            Aliyun.settings.VersionDir,
            Global.VersionDataWithId(RecordVersion),
            tables =>
            {
                if (IsGone)
                    return;
                _playRecordCore.SetVersionData(tables);
                if (TryLoad(InitCore))
                    LoadAndStartRecord(Global.RecordWithId(id));
            }
        );
    }

    protected override void OnMakeMap(BaseMap bm) => Global.StatusShow = Global.ViewShow = true;

    protected override void OnMapReady()
    {
        RefreshFog();
        _playRecordCore.MapStart();
    }

    /// <summary>Delivers the old world's queued reports to the view before that world is removed.</summary>
    private void HoldAndDrain()
    {
        var frames = GameCore.GameModule.FrameModule;
        frames.WithoutFrames(frames.OnInit);
        LogicTransferService.single.OnUpdate();
        // What the old world still shows would be seen in the new one. While the replay is paused, it would not even fade.
        Scenes.FindAll<WarpEffect>().ForEach(effect => effect.Hide());
        Scenes.FindAll<CaptureEffect>().ForEach(effect => effect.Hide());
        Scenes.FindAll<AnimatedOverlay>().ForEach(number => number.Hide());
        Scenes.FindAll<ExpiringHelper>().ForEach(news => news.SceneObject.Active = false);
    }

    private void LoadAndStartRecord(string path) =>
        StartRoutine(Manager.LoadWithZip(path, (SavedMap entries) => TryLoad(() => StartRecord(entries))));

    private void StartRecord(SavedMap entries)
    {
        _playRecordCore.LoadRecord(MatchRecord.FramesOf(entries));
        InitMap();
        _playRecordCore.StartRender(thread, Receiver);
        MapRender();
    }
}

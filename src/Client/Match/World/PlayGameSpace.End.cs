namespace Game.Spaces;

using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;
using Status = Game.Basics.GamePlayer.Status;

// The end of a match: the profile's result, and the record.
public partial class PlayGameSpace
{
    private MatchOutcome? _outcome;
    private bool _isSaved;
    private RunningRecord? _running;

    /// <summary>Lessons and own maps have no record.</summary>
    private bool HasRecord => baseMap is not (SingleMap or LocalMap);

    /// <param name="status">how it ended for the local player</param>
    /// <param name="player">his side; a spectator has none</param>
    public object? OnHandleEnd(Status status, GamePlayer? player, float seconds)
    {
        var score = player?.score ?? 0;
        LogTools.Action("PlayGameSpace OnHandleEnd, status: {0}, score: {1}, time: {2}", [status, score, seconds]);
        _outcome = new(status, score, seconds);
        LogTools.Log("type:{0} status:{1}", [Profile.GetMapType(), status]);
        return (baseMap, status) switch
        {
            (SingleMap, Status.Finish or Status.Success) => Profile.EndSingle(),
            (SingleMap map, Status.Fail) => Profile.Lose(map),
            (ChallengeMap map, Status.Success) => Profile.Win(map, seconds),
            (ChallengeMap map, Status.Fail) => Profile.Lose(map),
            (EndlessMap map, Status.Success) => Profile.Win(map, seconds),
            (EndlessMap map, Status.Fail) => Profile.Lose(map),
            (EndlessMap map, Status.Finish) => Profile.End(map, score),
            (LocalMap map, Status.Success) => Profile.Success(map, seconds),
            (LocalMap map, Status.Fail) => Profile.Fail(map),
            (LocalMap map, Status.Finish) => Profile.End(map, score),
            (CustomMap map, Status.Success) => Profile.Success(map, seconds),
            (CustomMap map, Status.Fail) => Profile.Fail(map),
            (CustomMap map, Status.Finish) => Profile.End(map, score),
            (RoomMap { Category: "stage" } map, Status.Success) => Profile.Success(map, seconds),
            (RoomMap { Category: "stage" } map, Status.Fail) => Profile.Fail(map),
            (RoomMap { Category: "stage" } map, Status.Finish) => Profile.End(map, score),
            (RoomMap { Category: "battle" } map, _) when BattleResult(status) is { } result => Profile.Battle(
                map,
                result
            ),
            (MatchMap map, _) when BattleResult(status) is { } result => Profile.Battle(map, result, player?.sort ?? 0),
            _ => null,
        };
    }

    /// <summary>One record a match, however often it is ended.</summary>
    public void OnSaveRecord(object?[] recordData)
    {
        LogTools.Action("PlayGameSpace OnSaveRecord, mapType: {0}", [GameCoreManager.single.MapType]);
        if (_isSaved || !HasRecord)
            return;
        _isSaved = true;
        var outcome = _outcome ?? new(Status.Finish, 0, Global.gameTime / 1000f);
        try
        {
            MatchRecord.Save(MatchRecord.Describe(baseMap), outcome, recordData);
            CloseRunningRecord(isKept: false);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "the record of the match could not be written");
            CacheTools.SaveFailed();
        }
    }

    /// <summary>
    /// A battle that the player leaves for another scene is given up. One that the program's end cuts short is kept, and
    /// so is one whose record could not be written.
    /// </summary>
    protected override void WhenDestroyed()
    {
        CloseRunningRecord(isKept: _isSaved || !History.wait);
        base.WhenDestroyed();
    }

    private void CloseRunningRecord(bool isKept)
    {
        _running?.Close(isKept);
        _running = null;
    }

    private static SideResult? BattleResult(Status status) =>
        status switch
        {
            Status.Playing => SideResult.Undecided,
            Status.Success => SideResult.Won,
            Status.Fail => SideResult.Lost,
            _ => null,
        };
}

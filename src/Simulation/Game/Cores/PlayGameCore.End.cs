namespace Game;

using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Eliminations and the end of the match. The master (or an offline core) checks after every frame and notifies the
/// clients. No frame after the end is recorded or sent, so a replay ends where the match did.
/// </summary>
public partial class PlayGameCore
{
    /// <summary>
    /// Seconds that a client waits for the master's settlement after the end, before it makes its own.
    /// </summary>
    private const float SettlementTimeout = 2;
    private const int NoPendingEnd = -1;

    private volatile bool _settled;

    /// <summary>The local player's final status, until the main thread handles it.</summary>
    private volatile int _pendingEnd = NoPendingEnd;

    /// <summary>The status that the master has told, until all of its frames are played.</summary>
    private volatile int _announcedEnd = NoPendingEnd;
    private bool _dieReported;
    private bool _allDieReported;
    private float _endWaited;

    private GamePlayer? Own => GamePlayerModule.gamePlayer;

    private static bool IsFinal(GamePlayer.Status status) => status >= GamePlayer.Status.Success;

    private bool IsOwn(Json seat) => seat["user"]["id"].Text == UserId;

    private IEnumerable<(Json Seat, GamePlayer Player)> Seats()
    {
        foreach (var seat in BaseMap.PlayerList)
        {
            if (Logic.GetPlayer(seat["identity"].Int) is { } player)
                yield return (seat, player);
        }
    }

    /// <summary>Notifies each eliminated human player once.</summary>
    private void MapCheckPlayer()
    {
        foreach (var (seat, player) in Seats())
        {
            if (!seat["isUser"].Flag || player.live || player.die)
                continue;
            player.die = true;
            if (IsOwn(seat))
                HandleDie();
            else
                SyncModule.Notice(global::Core.SyncMessageType.Die, seat["user"]["id"].Text, null);
        }
    }

    private void CheckSelfDieLocal()
    {
        if (Own is not { live: false, die: false } player)
            return;
        player.die = true;
        HandleDie();
    }

    private void MapCheckEnd()
    {
        if (IsMatchMap)
            MapCheckMatchEnd();
        else if (!_room)
            MapCheckSingleEnd();
        else if (MapCheckRoomEnd() && HasResults)
            EndMatch();
    }

    private void MapCheckSingleEnd()
    {
        if (Own is { } player && IsFinal(UpdateStatus(player)))
            HandleEnd((byte)player.status);
    }

    private GamePlayer.Status UpdateStatus(GamePlayer player)
    {
        player.status = Logic.CheckPlayer(player);
        return player.status;
    }

    /// <summary>A room's match is over when every side has a final status.</summary>
    private bool MapCheckRoomEnd()
    {
        var isOver = Seats().All(seat => IsFinal(seat.Player.status) || IsFinal(UpdateStatus(seat.Player)));
        if (isOver || !Seats().Any(seat => seat.Seat["isUser"].Flag && seat.Player.live))
            ReportAllDie();
        return isOver;
    }

    private void ReportAllDie()
    {
        if (_allDieReported)
            return;
        _allDieReported = true;
        InvokeCallback(callback => callback.OnAllDie());
    }

    /// <summary>A matchmade game ends when one side or team is left, or when the map's end rule says so.</summary>
    private void MapCheckMatchEnd()
    {
        if (Own is not { } own)
            return;
        var survivors = Logic.PlayerList.Where(player => player is { live: true, isTarget: true }).ToList();
        var teams = BaseMap.MapConfig is { TeamMode: true };
        var continues = teams
            ? survivors.Exists(player => player.GetGroup() == own.GetGroup())
                && survivors.Exists(player => player.GetGroup() != own.GetGroup())
            : survivors.Count >= 2;
        if (continues && own is { live: false, die: false })
        {
            own.die = true;
            if (teams)
                HandleDie();
            else
                continues = false;
        }
        // An eliminated team member is judged by a surviving partner.
        var judged = teams && !own.live ? survivors.Find(player => player.GetGroup() == own.GetGroup()) ?? own : own;
        if (!continues || IsFinal(UpdateStatus(judged)))
            EndMatch();
    }

    public void EndMatch()
    {
        if (IsOver)
            return;
        Stop();
        MapSettlement();
    }

    /// <summary>Ends the match early and settles it.</summary>
    public void FastEnd() => OnFrames(EndMatch);

    private void Stop()
    {
        if (!Enter(Phase.Over))
            return;
        ShowWorld();
        Logic.BeEnd();
        Frames.EndFrame();
    }

    /// <summary>
    /// Reports the local player's elimination once. Both the master's message and the local check may call it. The message can
    /// arrive before the frame in which the player falls: then the check reports it, when the ranking is true.
    /// </summary>
    public void HandleDie() =>
        InvokeCallback(callback =>
        {
            if (_dieReported || Own is { live: true })
                return;
            _dieReported = true;
            callback.OnDie();
        });

    /// <summary>
    /// Ends the local player's match with the given status. A client first plays the frames that came before the master's word: the
    /// last one decides the match. If two ends are told, the first one counts.
    /// </summary>
    public void HandleEnd(object? message)
    {
        LogTools.Action("PlayGameCore HandleEnd, message: {0}", [message]);
        if (!TableValue.TryInt(message, out var status) || status < 0)
            return;
        if (Master)
            End(status);
        else if (_announcedEnd == NoPendingEnd)
            _announcedEnd = status;
    }

    private void EndAfterLastFrame()
    {
        if (_announcedEnd == NoPendingEnd || _inbox.HasNext || Frames.WaitingFrames > 0)
            return;
        End(_announcedEnd);
        _announcedEnd = NoPendingEnd;
    }

    private void End(int status) =>
        OnFrames(() =>
        {
            Stop();
            if (_pendingEnd == NoPendingEnd)
                _pendingEnd = status;
        });

    /// <summary>
    /// Runs after the main thread's tasks, so that the settlement arrives before the end page needs it.
    /// </summary>
    private void RunPendingEnd(float deltaTime)
    {
        if (_phase == Phase.Closed || _pendingEnd == NoPendingEnd)
            return;
        var awaitsSettlement = !Master && _online && !_settled && HasSettlement;
        if (awaitsSettlement)
        {
            _endWaited += deltaTime;
            if (_endWaited < SettlementTimeout)
                return;
            // The master may be silent, or say more than members take. The same world has the same result here.
            Frames.WithoutFrames(MapSettlement);
        }
        Enter(Phase.Closed);
        var status = (GamePlayer.Status)_pendingEnd;
        LogTools.Action(
            "PlayGameCore HandleEnd enqueue, status: {0}, gameTimeMill: {1}",
            [status, Frames.GetGameTimeMill()]
        );
        var result = _callback?.OnHandleEnd(status, Own, Frames.GetGameTimeMill());
        MapEnd(result);
        // The master of a room can name a status that is no result. Then the page must still hear that it is over.
        if (result is null && _online && !HasSettlement)
            _callback?.OnSyncError("");
    }

    /// <summary>Closes the room link and saves the record.</summary>
    public void MapEnd(object? result)
    {
        if (_online)
            SyncModule.Close();
        if (result is not null)
            _callback?.OnMapEnd(result);
        SaveRecord();
    }

    public void SaveRecord() => InvokeCallback(callback => callback.OnSaveRecord(GameModule.RecordModule.GetData()));
}

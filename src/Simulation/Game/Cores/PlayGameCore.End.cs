namespace Game;

using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// Who is out and when it is over. The master (or an offline match) finds out after every frame and tells the clients.
/// No frame behind the last one is recorded or sent: a replay ends where the match did.
/// </summary>
public partial class PlayGameCore
{
    /// <summary>The settlement follows the end within moments, and closing the room any sooner would lose it.</summary>
    private const float LongestWaitForSettlement = 2;
    private const int NotYet = -1;

    private volatile bool _over;
    private volatile bool _settled;

    /// <summary>The status with which it ends.</summary>
    private volatile int _pendingEnd = NotYet;
    private bool _ended;
    private bool _toldOut;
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

    /// <summary>Tells every person once that he is out.</summary>
    private void MapCheckPlayer()
    {
        foreach (var (seat, player) in Seats())
        {
            if (!seat["isUser"].Flag || player.live || player.die)
                continue;
            player.die = true;
            if (IsOwn(seat))
                HandleDie();
            else if (_online)
                SyncModule.Notice(global::Core.SyncMessageType.Die, seat["user"]["id"].Text, null);
        }
    }

    private void CheckSelfDieLocal()
    {
        if (!IsMatchMap || Own is not { live: false, die: false } player)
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
        if (Own is { } player && IsFinal(player.status = Logic.CheckPlayer(player)))
            HandleEnd((byte)player.status);
    }

    /// <summary>
    /// A room's match is over when everybody has his result. People who are left play on against each other or the
    /// computer.
    /// </summary>
    private bool MapCheckRoomEnd()
    {
        foreach (var (seat, player) in Seats())
        {
            if (IsFinal(player.status) || IsFinal(player.status = Logic.CheckPlayer(player)))
                continue;
            if (!seat["isUser"].Flag)
                Tell(callback => callback.OnAllDie());
            return false;
        }
        Tell(callback => callback.OnAllDie());
        return true;
    }

    /// <summary>A match between strangers ends when one side or team is left, or when the map says so.</summary>
    private void MapCheckMatchEnd()
    {
        if (Own is not { } own)
            return;
        var left = Logic.PlayerList.Where(player => player is { live: true, isTarget: true }).ToList();
        var teams = BaseMap.MapConfig is { TeamMode: true };
        var isOpen = teams
            ? left.Exists(player => player.GetGroup() == own.GetGroup())
                && left.Exists(player => player.GetGroup() != own.GetGroup())
            : left.Count >= 2;
        if (isOpen && own is { live: false, die: false })
        {
            own.die = true;
            if (teams)
                HandleDie();
            else
                isOpen = false;
        }
        // For a beaten member of a team his partners' match counts.
        var judged = teams && !own.live ? left.Find(player => player.GetGroup() == own.GetGroup()) ?? own : own;
        if (!isOpen || IsFinal(judged.status = Logic.CheckPlayer(judged)))
            EndMatch();
    }

    public void EndMatch()
    {
        if (_over)
            return;
        Stop();
        MapSettlement();
    }

    /// <summary>The player breaks the match off and wants its result.</summary>
    public void FastEnd() => OnFrames(EndMatch);

    private void Stop()
    {
        _over = true;
        Logic.BeEnd();
        Frames.EndFrame();
    }

    /// <summary>The master says so, and in a match between strangers this peer finds out by itself, too.</summary>
    public void HandleDie() =>
        Tell(callback =>
        {
            if (_toldOut)
                return;
            _toldOut = true;
            callback.OnDie();
        });

    /// <summary>The local player's match is over, with this status.</summary>
    public void HandleEnd(object? message)
    {
        LogTools.Action("PlayGameCore HandleEnd, message: {0}", [message]);
        if (!TableValue.TryInt(message, out var status) || status < 0)
            return;
        OnFrames(() =>
        {
            Stop();
            if (_pendingEnd == NotYet)
                _pendingEnd = status;
        });
    }

    /// <summary>
    /// After the tasks of the main thread, so that the settlement is there before the end page asks for it.
    /// </summary>
    private void RunPendingEnd(float deltaTime)
    {
        if (_ended || _pendingEnd == NotYet)
            return;
        if (!_master && _online && !_settled && HasSettlement && (_endWaited += deltaTime) < LongestWaitForSettlement)
            return;
        _ended = true;
        var status = (GamePlayer.Status)_pendingEnd;
        LogTools.Action(
            "PlayGameCore HandleEnd enqueue, status: {0}, gameTimeMill: {1}",
            [status, Frames.GetGameTimeMill()]
        );
        MapEnd(_callback?.OnHandleEnd(status, Own, Frames.GetGameTimeMill()));
    }

    /// <summary>Leaves the room and keeps the record.</summary>
    public void MapEnd(object? result)
    {
        if (_online)
            SyncModule.Close();
        if (result is not null)
            _callback?.OnMapEnd(result);
        SaveRecord();
    }

    public void SaveRecord() => Tell(callback => callback.OnSaveRecord(GameModule.RecordModule.GetData()));
}

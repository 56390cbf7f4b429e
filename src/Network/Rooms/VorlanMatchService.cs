namespace Kiv.Halvex.Network;

/// <summary>
/// The queue for ranked matches. It has no token and keeps no connection open: it rides on the room service's.
/// Its events come on the receive thread.
/// </summary>
public sealed class VorlanMatchService : NetworkListener, ServiceListener
{
    public static readonly VorlanMatchService Listener = new();

    private VorlanProxy? _proxy;

    /// <summary>The room of the match that was found. The centre names it again when a line was broken.</summary>
    private string _foundRoom = "";

    public event Action<MatchStatusInfo>? OnMatchStatusEvent;
    public event Action<MatchResult>? OnMatchSuccessEvent;
    public event Action<MatchFailedInfo>? OnMatchFailedEvent;

    /// <summary>The id that was sent with the last request.</summary>
    public string? PlayerId { get; private set; }

    public static void Register(Vorlan vorlan, byte no) => Listener.Attach(vorlan, no);

    /// <summary>Registers this service on a centre client.</summary>
    public void Attach(Vorlan vorlan, byte no)
    {
        _proxy = vorlan.Register(no, this);
        LogTools.Process("[VorlanMatchService] 已注册, no={0}", [no]);
    }

    public void JoinMatch(MatchRequest request)
    {
        PlayerId = request.PlayerId;
        _foundRoom = "";
        LogTools.Process(
            "[VorlanMatchService] JoinMatch: PlayerId={0}, Mode={1}, Score={2}, MapId={3}, CsVersion={4}",
            [request.PlayerId ?? "null", request.Mode, request.Score, request.MapId, request.CsVersion]
        );
        var data = request.Data is { Length: > 0 } ? request.Data : null;
        object?[] values =
        [
            request.PlayerId ?? "",
            request.Mode ?? "",
            request.Score,
            request.MapId ?? "",
            data,
            request.CsVersion,
        ];
        Send(MatchType.JoinMatch, Wire.Encode(values));
    }

    public void LeaveMatch() => Send(MatchType.LeaveMatch, null);

    public bool OnAcceptAsync(byte code, MessageReader message)
    {
        var values = message.ReadObject();
        switch ((MatchType)code)
        {
            case MatchType.MatchStatus:
                var status = MatchStatusInfo.FromArray(values);
                OnMatchStatusEvent?.Invoke(status);
                break;
            case MatchType.MatchSuccess:
                var result = MatchResult.FromArray(values);
                if (result.RoomId != "" && result.RoomId == _foundRoom)
                    break;
                _foundRoom = result.RoomId;
                OnMatchSuccessEvent?.Invoke(result);
                break;
            case MatchType.MatchFailed:
                var failure = MatchFailedInfo.FromArray(values);
                LogTools.Warn(
                    "[VorlanMatchService] MatchFailed received: reason={0}, serverAddr={1}",
                    [failure.Reason, ConnectManager.CenterServerAddress]
                );
                OnMatchFailedEvent?.Invoke(failure);
                break;
            default:
                LogTools.Error("[VorlanMatchService] unknown event {0}", [code]);
                break;
        }
        return true;
    }

    /// <summary>Every message is handled on the receive thread.</summary>
    void ServiceListener.OnAcceptSync(byte code, object?[]? objects) { }

    private void Send(MatchType type, byte[]? body)
    {
        if (_proxy is null)
            LogTools.Error("[VorlanMatchService] proxy is null");
        else
            _proxy.Send((byte)type, body);
    }
}

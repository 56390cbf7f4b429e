namespace Kiv.Halvex.Network;

/// <summary>
/// The relay of lock-step frames. They are handed on as they come: order and gaps are the match's concern.
/// </summary>
public abstract partial class RoomService
{
    private const int FRAME_ACK_SAMPLE_RATE = 10;

    private readonly Dictionary<long, int> _frameSizes = [];
    private long _matchBytes;
    private int _frameCountSinceLastAck;

    /// <summary>The index of the last frame that was relayed in this match; -1 before the first.</summary>
    public long lastReceivedFrame { get; protected set; } = -1;

    public void SendFrame(long frameIndex, byte[] frameData)
    {
        using var scope = Enter();
        if (CurrentRoom is null)
            LogFrameError("SendFrame: Not in room");
        else if (!IsMaster())
            LogFrameError("SendFrame: Only master can send frames");
        else if (!CurrentRoom.running)
            LogFrameError("SendFrame: Room not running");
        else if (proxy is null)
            LogTools.Warn("[ RoomService ] Proxy is null, cannot send frame data");
        else
            OnSendFrameData(new(frameIndex, frameData), proxy);
    }

    public void RequestFrameSync(int frame) => RequestFrameSync(frame == -1 ? lastReceivedFrame : frame, 0);

    /// <param name="frameCount">0 for all frames from the given one on.</param>
    public void RequestFrameSync(long lastFrame, long frameCount)
    {
        using var scope = Enter();
        if (CurrentRoom is null)
        {
            LogFrameError("RequestFrameSync: Not in room");
        }
        else if (MakeSyncRequest(lastFrame, frameCount) is { } request)
        {
            SendRoomMessage(
                RoomType.Sync,
                RoomMessage.Of(request, LocalClient.clientId),
                RoomTarget.Master,
                SyncSubType.Request
            );
        }
    }

    public void ProcessFrameData(FrameData frame)
    {
        using var scope = Enter();
        if (CurrentRoom is null)
        {
            LogTools.Error("[RoomService] ProcessFrameData: Not in room");
            return;
        }
        if (!TakesFrame(frame))
            return;
        lastReceivedFrame = frame.frameIndex;
        Notify(listener => listener.OnFrameReceived(frame));
        if (++_frameCountSinceLastAck < FRAME_ACK_SAMPLE_RATE)
            return;
        _frameCountSinceLastAck = 0;
        SendFrameAck(lastReceivedFrame);
    }

    /// <summary>
    /// The match goes on with the room's frames. A former master begins it again, since it has played some that nobody else has.
    /// </summary>
    protected void CatchUp(bool wasMaster)
    {
        if (wasMaster)
            lastReceivedFrame = -1;
        var lastFrame = lastReceivedFrame;
        LogTools.Process("[RoomService] CatchUp: lastFrame={0}", [lastFrame]);
        Notify(listener => listener.OnReconnect());
        AfterUnlock(() => RequestFrameSync(lastFrame, 0));
    }

    /// <summary>To every member but the master.</summary>
    protected abstract void OnSendFrameData(FrameData frame, VorlanProxy proxy);

    protected virtual void SendFrameAck(long confirmedFrame) { }

    /// <summary>Null when there is nobody to ask.</summary>
    protected virtual SyncFrameRequest? MakeSyncRequest(long lastFrame, long frameCount) => new(lastFrame, frameCount);

    /// <summary>A member has missed frames. On the centre, that keeps them and answers.</summary>
    protected virtual void OnSyncRequest(string clientId) { }

    private void ProcessSync(RoomMessage message)
    {
        switch ((SyncSubType)message.subType)
        {
            case SyncSubType.Request:
                OnSyncRequest(message.clientId);
                break;
            case SyncSubType.Response:
                var response = Wire.Require<SyncFrameResponse>(message.data);
                var frames = response.frames?.OfType<FrameData>().Where(TakesFrame).ToArray();
                Notify(listener => listener.OnFrameSyncResponse(response with { frames = frames }));
                break;
        }
    }

    /// <summary>A frame that comes again, as in the answer to a request, counts once.</summary>
    private bool TakesFrame(FrameData frame)
    {
        var length = frame.data?.Length ?? 0;
        if (length > RoomLimits.Frame)
            return false;
        var known = _frameSizes.GetValueOrDefault(frame.frameIndex);
        var size = Math.Max(known, length + RoomLimits.AroundAFrame);
        if (!TakesBytes(size - known))
            return false;
        _frameSizes[frame.frameIndex] = size;
        return true;
    }

    /// <summary>A match keeps what its master sends. One that sends without end would fill the memory.</summary>
    private bool TakesBytes(int bytes)
    {
        if (_matchBytes > RoomLimits.Match)
            return false;
        _matchBytes += bytes;
        if (_matchBytes <= RoomLimits.Match)
            return true;
        Notify(listener => listener.OnMatchTooLarge());
        return false;
    }

    protected virtual void ResetFrames()
    {
        lastReceivedFrame = -1;
        _frameCountSinceLastAck = 0;
        HasReturned = false;
    }

    private void LogFrameError(string text) => LogTools.Error($"[{GetType().Name}] {text}");
}

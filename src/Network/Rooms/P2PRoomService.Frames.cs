namespace Kiv.Halvex.Network;

/// <summary>
/// The master's frames. It keeps those of the running match, as the centre does: a member that was still loading at the
/// start asks for them. Links lose nothing, so nobody else has to.
/// </summary>
public sealed partial class P2PRoomService
{
    /// <summary>A message from another device may have 1 MiB.</summary>
    private const int FramesAtOnce = 500;

    /// <summary>The whole match may have megabytes, and the others wait for their frames meanwhile.</summary>
    private const int FramesBetweenAnswers = 50;

    private readonly List<FrameData> _frames = [];

    /// <summary>What the master's match has said since its last frame. At its end, this is the result.</summary>
    private readonly List<RoomMessage> _lastWords = [];

    /// <summary>Also after its end, until the next one begins.</summary>
    private bool KeepsMatch => IsRunning() || _lastWords.Count > 0;

    protected override SyncFrameRequest? MakeSyncRequest(long lastFrame, long frameCount)
    {
        if (!IsMaster())
            return new(0, 0);
        LogTools.Warn("[P2PRoomService] RequestFrameSync: Master doesn't need to request sync");
        return null;
    }

    protected override void OnSendFrameData(FrameData frame, VorlanProxy proxy)
    {
        _frames.Add(frame);
        _lastWords.Clear();
        SendToMembers(RoomType.Frame, frame);
    }

    protected override void OnSyncRequest(string clientId)
    {
        if (!IsMaster() || FindClientById(clientId) is not { } member)
            return;
        // A member who was sent none yet gets all at once. Later it gets them all again, when there are many new ones: whoever
        // returns to a long match drops some while its battle loads.
        if (_frames.Count - member.sentFrames < FramesBetweenAnswers)
            return;
        member.sentFrames = _frames.Count;
        LogTools.Process("[P2PRoomService] {0} gets {1} frames", [clientId, _frames.Count]);
        foreach (var frames in _frames.Chunk(FramesAtOnce))
        {
            SendRoomMessage(
                RoomType.Sync,
                RoomMessage.Of(new SyncFrameResponse(frames[0].frameIndex, frames[^1].frameIndex, frames), clientId),
                RoomTarget.Client,
                SyncSubType.Response
            );
        }
    }

    protected override void ResetFrames()
    {
        base.ResetFrames();
        _frames.Clear();
        _lastWords.Clear();
        foreach (var client in clients)
            client.sentFrames = null;
    }
}

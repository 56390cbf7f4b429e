namespace Game;

using Kiv;

/// <summary>What a server may tell a match besides its frames.</summary>
public partial class PlayGameCore
{
    /// <summary>The master goes on after this frame. A peer that lacks some asks for them by itself.</summary>
    public void HandleMasterResume(int serverLastFrame) =>
        LogTools.Process(
            "[PlayGameCore] HandleMasterResume: serverLastFrame={0} localFrame={1}",
            [serverLastFrame, Frames.CurrentFrame]
        );

    /// <summary>The end of a match is told with each side's result, so there is nothing to do.</summary>
    public void HandleStop() { }
}

/*
 * Counts, as a registered FrameDispatch, how often engine frames drive ConnectManager while the
 * game clock stands still.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv.Halvex;

public sealed class NetworkPumpTests : ShellTest, FrameDispatch
{
    private int _passes;
    private int _networkFrames;

    [Fact]
    public void TheEnginesFramesDriveTheNetworkInRealTimeWhileTheGameStandsStill()
    {
        Assert.True(Client.OfflineMode);
        ConnectManager.Init();
        ConnectManager.RegisterFrame(this);
        ConnectManager.frameStatus = true;
        Stage.Clock.Scale = 0;
        // 100 frames of 0.02 seconds make 2 seconds, so about 20 network frames mean one each 0.1
        // seconds.
        Run(frames: 100, seconds: 0.02f);

        Assert.Equal(100, _passes);
        Assert.InRange(_networkFrames, 19, 21);
    }

    public override void Dispose()
    {
        // Stops the static pump before the shell is taken down.
        ConnectManager.frameStatus = false;
        base.Dispose();
    }

    void FrameDispatch.BeforeFrame(long time) => _passes++;

    void FrameDispatch.UpdateFrame() => _networkFrames++;

    void FrameDispatch.AfterFrame(long time) { }
}

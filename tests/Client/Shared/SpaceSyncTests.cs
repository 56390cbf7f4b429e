/*
 * Checks that a broadcast to a space reaches its plug-ins with the data unread. Init leads to
 * OnInit, which registers two listeners, so it must come before the broadcast. OnBroadcast then
 * hands them the stream, and each keeps the first value it reads.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Logic;

public sealed class SpaceSyncTests : SceneTest
{
    [Fact]
    public void EveryPlugInOfASpaceReadsABroadcastFromItsFirstValue()
    {
        var space = new SceneObject("space").Add<TwoPlugIns>();
        space.Init();
        // Two values are sent so that a shared reading position would show: the second plug-in
        // would then hear retreat instead of charge.
        space.OnBroadcast(null, code: 1, Vector3.Zero, new(["charge", "retreat"]));
        Assert.Equal(["charge", "charge"], space.gamePlugins.Select(plugin => ((Ear)plugin).Heard));
    }

    private sealed class TwoPlugIns : BaseGameSpace
    {
        protected override void OnInit()
        {
            RegisterPlugin(new Ear());
            RegisterPlugin(new Ear());
        }
    }

    private sealed class Ear : GamePlugin
    {
        public string Heard { get; private set; } = "";

        public void OnInit(BaseGameSpace space) { }

        public GameService[] GetRequireService() => [];

        public void OnBroadcast(GamePlayer? player, byte code, Vector3 position, StreamReader reader) =>
            Heard = reader.ReceiveNext<string>();
    }
}

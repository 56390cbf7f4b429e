/*
 * Checks how a listener passes room and broadcast events on to the plug-ins of a game space. The
 * space registers two plug-ins that listen and, between them, one that does not. Each listening
 * plug-in appends what it receives to its own text, so the test can compare them side by side.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Logic;

public sealed class SpaceListenerTests : SceneTest
{
    [Fact]
    public void EveryPlugInThatListensHearsOfARoomAndReadsABroadcastFromItsFirstValue()
    {
        var space = new SceneObject("space").Add<ThreePlugIns>();
        space.Init();
        var listener = new SpaceListener(space);
        listener.OnProcessRoom(["ready"]);
        // Both must read 'charge'. If the first plug-in's reading moved the position for the
        // second, that one would get 'retreat'.
        listener.OnBroadcast(null, code: 1, Vector3.Zero, new(["charge", "retreat"]));
        Assert.Equal(["ready charge", "ready charge"], space.gamePlugins.OfType<Ear>().Select(ear => ear.Heard));
    }

    private sealed class ThreePlugIns : BaseGameSpace
    {
        protected override void OnInit()
        {
            RegisterPlugin(new Ear());
            RegisterPlugin(new Deaf());
            RegisterPlugin(new Ear());
        }
    }

    /// <summary>
    /// This one is a plug-in without any listener interface, so the events have to pass it by
    /// without a failed cast.
    /// </summary>
    private class Deaf : GamePlugin
    {
        public void OnInit(BaseGameSpace space) { }

        public GameService[] GetRequireService() => [];
    }

    private sealed class Ear : Deaf, GameRoomListener, BroadcastListener
    {
        public string Heard { get; private set; } = "";

        public void OnProcessRoom(object?[] data) => Heard += data[0];

        /// <summary>
        /// Takes a single value and leaves the rest unread, which shows where the reader stood when
        /// it arrived.
        /// </summary>
        public void OnBroadcast(GamePlayer? player, byte code, Vector3 position, StreamReader reader) =>
            Heard += $" {reader.ReceiveNext<string>()}";

        public void OnEnterRoom(bool first) { }

        public void OnPlayerJoin(GamePlayer player) { }

        public void OnPlayerLeave(GamePlayer player) { }

        public void OnPlayerRejoin(GamePlayer player) { }

        public void OnFailConnect() { }
    }
}

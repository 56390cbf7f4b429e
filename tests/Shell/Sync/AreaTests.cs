/*
 * Runs object synchronisation against a development centre, with this process as one player and a
 * RawPlayer or a child process as the other. The constructor enters the area through Field.Enter,
 * so a test starts inside it with no notes in the field. Answers come over a socket, so a test
 * acts, waits with Until for a state of the field, its markers or the keeper's received events,
 * and only then asserts. Make is the usual start for a test that needs an object of its own with
 * the keeper looking on.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>Objects in an area of the development centre.</summary>
public sealed class AreaTests : OnlineShellTest
{
    private readonly Field _field;
    private RawPlayer? _keeper;

    public AreaTests() => _field = Field.Enter();

    /// <summary>Another player in the area, from the first use on.</summary>
    private RawPlayer Keeper => _keeper ??= new(Server);
    /// <summary>
    /// This is the field's own list, not a copy. Clearing it makes the test forget its markers
    /// without destroying an object.
    /// </summary>
    private List<Marker> Markers => _field.Markers;

    [Fact]
    public void ObjectsOfAnotherProcessAreFollowedAndAfterTheHandOverThatProcessFollows()
    {
        // Starts the running executable a second time, with the switch and the port as its
        // arguments, so both sides have their own static state.
        using var other = new ChildProcess(Environment.ProcessPath!, OtherPlayer.Switch, $"{Server.EndPoint.Port}");
        Until(() =>
            other.Said("heard") is null && Markers.Count(marker => marker.Esse.syncStatus == SyncStatus.Success) == 2
        );
        SyncService.Broadcast(Vector3.Zero, 1, Vector2.One);
        Until(() => Markers.TrueForAll(marker => marker.IsNear(OtherPlayer.FirstGoal)));
        var first = Markers[0];
        // Health starts at 10 in Marker.InitData, and the child's hit of 3 leaves 7.
        Until(() => Vectors.Angle(first.Object.Rotation, OtherPlayer.Heading) < 1 && first.Health == 7);
        Assert.Equal(("scout", false, false), (first.Name, first.Esse.IsAgent, first.Esse.IsOwner));

        SyncService.Broadcast(Vector3.Zero, 2, Vector2.One);
        // The child sends this broadcast once it has given up both markers, so the assertions
        // below do not race with the hand over.
        Until(() => _field.Heard.Count == 1);
        Assert.All(Markers, marker => Assert.True(marker.Esse is { IsAgent: true, IsOwner: true, IsObserve: true }));
        // Count calls WalkTo on both markers in each poll. TrueForAll would stop at the first one
        // that has not arrived and leave the second standing.
        Until(() => Markers.Count(marker => marker.WalkTo(OtherPlayer.SecondGoal)) == 2);
        first.Hit(2, Vector3.UnitZ);

        Until(() => other.Said("heard") is not null);
        // Both processes play both hits, so health is 10 - 3 - 2 = 5. Only the place of the hand
        // over differs: the child is relieved after hit 3, and this side becomes agent after it.
        Assert.Equal("agent, hit 3 from <1, 0, 0>, relieved, hit 2 from <0, 0, 1>; health 5", other.Said("heard"));
        Until(() => first.Heard.Count == 3);
        Assert.Equal(["hit 3 from <1, 0, 0>", "agent", "hit 2 from <0, 0, 1>"], first.Heard);
    }

    [Fact]
    public void WhoComesLaterGetsTheStateOfNow()
    {
        var marker = Make();
        marker.Object.Rotation = OtherPlayer.Heading;
        Run(frames: 2);
        marker.Position = new(5, 9, -3);
        marker.Hit(4, Vector3.Zero);
        Until(() => marker.Health == 6);
        // Data leaves with the next move or message.
        marker.Position = new(6, 9, -3);
        Run(frames: 2);

        // The old marker is dropped from the list, so the one that appears after the return is
        // built from what the centre sends.
        Markers.Clear();
        SyncService.SwitchArea("elsewhere", SyncMode.Area, vision: 0);
        // Remove is true only when the note has arrived, and takes it out in the same step.
        Until(() => _field.Heard.Remove("switched"));
        SyncService.SwitchArea("area/field", SyncMode.Area, vision: 0);
        Until(() => Markers is [{ Esse.syncStatus: SyncStatus.Success }]);

        var seen = Markers[0];
        // The height is not kept: (6, 9, -3) comes back as (6, 0, -3). Health is 10 - 4 = 6 after
        // one hit.
        Assert.Equal(
            (new Vector3(6, 0, -3), 6, 1),
            (seen.Position, seen.Health, seen.Esse.GetDataInt(Marker.HitsIndex))
        );
        Until(() => Vectors.Angle(seen.Object.Rotation, OtherPlayer.Heading) < 1);
        // The keeper stayed in the area and became agent when the test left it.
        Assert.Equal(Keeper.Id, seen.Esse.agent!.UserId);
    }

    [Fact]
    public void WhatALeaverOwnsEndsAndTheRestIsTakenOver()
    {
        var owned = Keeper.Make(owner: Keeper.Id);
        var free = Keeper.Make(owner: "");
        Until(() => Markers.Count == 2);

        Keeper.Dispose();
        Until(() => Markers is [{ Esse.IsAgent: true }]);
        // The leaver's own object no longer resolves by its id. The other is still the same
        // instance as the one in the field, now with the test as agent.
        Assert.Equal((null, Markers[0].Esse), (SyncService.Get(owned), SyncService.Get(free)));
    }

    [Fact]
    public void ABrokenLineEndsOwnObjectsAndAfterASwitchTheOthersAreBack()
    {
        var theirs = Keeper.Make(owner: Keeper.Id);
        SyncService.InstanceSelf(Field.Plain, 0, Vector3.Zero);
        Until(() => Markers.Count == 2 && Markers.Exists(marker => marker.Esse.IsOwner));

        ConnectManager.SimulateDisconnect();
        Until(() => Markers.Count == 1);
        // One marker is still in the list, yet the keeper's id resolves to nothing until the area
        // is entered again.
        Assert.Null(SyncService.Get(theirs));
        Until(() => ConnectManager.frameStatus);

        SyncService.SwitchArea("area/field", SyncMode.Area, vision: 0);
        Until(() => SyncService.Get(theirs) is { syncStatus: SyncStatus.Success });
        // The keeper hears the end of the test's own object, which was lost with the line.
        Until(() => Keeper.All(SyncEvent.Destroy).Count == 1);
    }

    [Fact]
    public void NobodyActsInAnotherPlayersNameOrOnHisObjects()
    {
        var mine = Make();
        var id = mine.Esse.Id;
        // An id of 0 is how RawPlayer.Make reports that the centre refused, here because the
        // request names another player as owner.
        Assert.Equal(0u, Keeper.Make(owner: OwnId));
        object[] hit = [0, new object[] { 9, new byte[12] }, 0];
        Keeper.Send(SyncEvent.Queue, [new object[] { id, QueueType.Message, 1, hit }]);
        Keeper.Send(SyncEvent.Apply, id, ApplyType.Owner, Keeper.Id);
        Keeper.Send(SyncEvent.Assign, AssignType.Agent, new[] { id }, Keeper.Id);
        Keeper.Send(SyncEvent.Destroy, id);
        // This goes out last and is allowed, so its arrival shows that the forged requests before
        // it have been served. It claims the test's id as sender, but LastCaller below is still
        // the keeper.
        Keeper.Send(SyncEvent.Broadcast, RawPlayer.At(2, 3), 5, Wire.Encode(new[] { new byte[8] }), OwnId);

        Until(() => _field.Heard.Contains("call 5 at <2, 0, 3>: <0, 0>"));
        // Some more frames give a late effect of the forged requests time to show.
        Run(frames: 5);
        Assert.Equal(Keeper.Id, _field.LastCaller!.UserId);
        Assert.Equal([mine], Markers);
        Assert.Equal(["agent"], mine.Heard);
    }

    [Fact]
    public void OnlyChangesLeaveInBatchesAndAnObjectDestroyedBeforeItsIdEndsToo()
    {
        var master = Make();
        for (var made = 1; made < 60; made++)
            SyncService.Instance(Field.Plain, 0, Vector3.Zero, master.Esse);
        // The object is destroyed right after it was made, before the centre has answered with its
        // id. The destroy must still reach the keeper, or the object would live on there.
        SyncService.Destroy(Markers[^1].Esse);
        Until(() => Keeper.All(SyncEvent.Destroy).Count == 1);
        Assert.Equal((59, master.Esse), (Markers.Count, Markers[^1].Esse.belong));
        // Objects that have not changed since they were made send no entries.
        Assert.Empty(Keeper.All(SyncEvent.Queue));

        Markers.ForEach(marker => marker.Position = Vector3.One);
        Until(() => Keeper.All(SyncEvent.Queue).Sum(batch => batch.Count) == 59);
        // 59 moved objects are sent as 25 + 25 + 9, so a batch holds at most 25 entries here.
        Assert.Equal([25, 25, 9], Keeper.All(SyncEvent.Queue).Select(batch => batch.Count));

        Markers[1].Esse.Belong(Markers[2].Object);
        Until(() => Markers[1].Esse.belong == Markers[2].Esse);
        // Destroying a marker removes it from Markers, and a list must not change during its own
        // ForEach, hence the copy.
        Markers.ToList().ForEach(marker => marker.Esse.Destroy());
        // The 59 destroyed here and the one destroyed at the start make 60.
        Until(() => Keeper.All(SyncEvent.Destroy).Sum(batch => batch.Count) == 60);
    }

    [Fact]
    public void ATurnInStepsBelowTheToleranceStillArrives()
    {
        var marker = Make();
        // Twenty steps of 0.4 add up to a turn of 8. If each step were compared with the one
        // before it, and not with the last value sent, none would be large enough to send.
        for (var step = 1; step <= 20; step++)
        {
            marker.Object.Angles = new(0, 0.4f * step, 0);
            Run();
        }
        Run(frames: 2);
        // The broadcast follows the turns on the same line, so once it has arrived the keeper has
        // the turns too.
        SyncService.Broadcast(Vector3.Zero, 1);
        Until(() => Keeper.All(SyncEvent.Broadcast).Count == 1);

        // Takes the rotation out of each batch: first entry, its part at index 3 after id, kind
        // and frame, then the extra values at index 2 of that part.
        var turns = Keeper.All(SyncEvent.Queue).ConvertAll(batch => batch.Nested(0).Nested(3).Nested(2).Bytes(0));
        Assert.InRange(turns.Count, 5, 7);
        var last = (Quaternion)QuaternionSerializeFormatter.instance.Deserialize(turns[^1]);
        Assert.InRange(Vectors.Angle(last, marker.Object.Rotation), 0, 1);
    }

    [Fact]
    public void TimedEventsComeBackAsTheyWereSent()
    {
        // The first use creates the keeper, who must be in the area before the events are sent.
        var keeper = Keeper;
        SyncService.TimeProcess(Vector3.Zero, 1, 2, ["build"]);
        SyncService.TimeMove(Vector3.Zero, 3, 4, ["march"], [new(1, 0, 2), new(3, 0, 4)]);
        Until(() => keeper.All(SyncEvent.Time).Count == 2);
        // The keeper returns the three values untouched, so the field's notes show whether they
        // survive the way out and back.
        keeper.All(SyncEvent.Time).ForEach(body => keeper.Send(SyncEvent.Time, body[0], body[1], body[2]));

        Until(() => _field.Heard.Count == 2);
        Assert.Equal(["build 1-2", "march 3-4 along [<1, 0, 2> <3, 0, 4>]"], _field.Heard);
    }

    public override void Dispose()
    {
        // The keeper goes first, then the test leaves the area and waits for the answer while its
        // connection is still there, and only then the base class cleans up.
        _keeper?.Dispose();
        Answer<bool>(done => AreaConnect.Leave(() => done(true)));
        base.Dispose();
    }

    /// <summary>
    /// Settles the keeper first, so that he is in the area and receives the object's events from
    /// its start. SyncService.Instance adds the marker to the field before it returns, which makes
    /// Markers[^1] the new one, but it becomes agent only later, so the wait is needed.
    /// </summary>
    private Marker Make()
    {
        Keeper.Settle();
        SyncService.Instance(Field.Plain, 0, Vector3.Zero);
        Until(() => Markers[^1].Esse.IsAgent);
        return Markers[^1];
    }
}

/*
 * Drives networked objects without a centre, in two ways: objects made offline, which SyncService
 * completes itself, and remote ones, whose events the tests hand straight to SyncService.Listener.
 * The constructor joins as anna with ben as a second player and enters an area, so a test starts
 * joined. Receive creates Ben's object under the id Remote, and Entry queues a part for that id.
 * Queued parts take effect in a later pass, which Run or AfterFrame brings about. SyncService is
 * static, so Dispose leaves by force before the next test.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using Client = Kiv.Halvex.Client;

/// <summary>Networked entities offline, and with the test in the place of the centre.</summary>
public sealed class EntityTests : ShellTest
{
    /// <summary>
    /// Receive creates Ben's object under this id, and Entry addresses its parts to it.
    /// </summary>
    private const uint Remote = 77;

    private readonly Field _field = new();

    public EntityTests()
    {
        Assert.True(Client.OfflineMode);
        var players = new GamePlayerFactory(() => new(true, "anna"));
        players.OnJoin("ben");
        // The field is handed over before the join, and the area is switched in the join's
        // callback, so an object made in the area finds its listener.
        SyncService.StartInit(_field);
        SyncService.Join(players, online: false, _ => SyncService.SwitchArea("home", SyncMode.Single, vision: 0));
    }

    [Fact]
    public void ListsAreEqualWhenTheirValuesNearlyAre()
    {
        // A difference of 0.005 still counts as equal and one of 0.02 does not. Lists of different
        // lengths differ, and an empty list is not equal to null.
        Assert.True(AreEqual([1, 2f], [1, 2.005f]));
        Assert.False(AreEqual([1, 2f], [1, 2.02f]));
        Assert.False(AreEqual([1, 2f], [1]));
        Assert.False(AreEqual([], null));

        static bool AreEqual(object[] one, object[]? two) => NetworkEsse.AlmostEquals(one, two);
    }

    [Fact]
    public void OfflineAnObjectIsCompleteAtOnceAndRunsOneOfItsMessagesInEachPass()
    {
        SyncService.InstanceSelf(Field.Plain, 0, Vector3.One);
        var marker = _field.Markers.Single();
        Assert.True(marker.Esse is { IsOwner: true, IsAgent: true, IsObserve: true, syncStatus: SyncStatus.Success });

        marker.Hit(1, Vector3.Zero);
        marker.Hit(2, Vector3.Zero);
        // Hit only queues its message, so health is still 10 here.
        Assert.Equal(10, marker.Health);
        // The passes run while the sequence is enumerated: 10 - 1 = 9, then 9 - 2 = 7, then
        // nothing is left to play.
        Assert.Equal([9, 7, 7], Enumerable.Range(0, 3).Select(_ => HealthAfterAPass()));

        SyncService.Leave(force: false);
        Assert.Equal("destroyed", marker.Heard[^1]);

        int HealthAfterAPass()
        {
            // A pass is due every tenth of a second, and the extra millisecond keeps rounding from
            // missing it.
            Run(seconds: 0.101f);
            return marker.Health;
        }
    }

    [Fact]
    public void ManyObjectsGetDifferentIdsAndOneDestroyedTwiceIsNotHandedOutTwice()
    {
        SyncService.Instance(Field.Plain, 0, Vector3.Zero);
        var first = _field.Markers[0].Esse;
        first.Destroy();
        // If the second call gave the id back again, two later objects would share it. Looking
        // each of the 600 up by its id would then find fewer than 600 different ones.
        first.Destroy();
        for (var made = 0; made < 600; made++)
            SyncService.Instance(Field.Plain, 0, Vector3.Zero);
        Assert.Equal(600, _field.Markers.Select(marker => SyncService.Get(marker.Esse.Id)).Distinct().Count());
    }

    [Fact]
    public void AfterAnHourOfRunningThePassesKeepTheirPace()
    {
        SyncService.Leave(force: false);
        // The clock runs on for an hour while nobody is joined, so the new join starts at a large
        // time value.
        DispatchManager.DM!.Update(3600);
        SyncService.Join(new GamePlayerFactory(() => new(true, "anna")), online: false, null);
        SyncService.InstanceSelf(Field.Plain, 0, Vector3.Zero);
        var marker = _field.Markers.Single();
        for (var sent = 0; sent < 50; sent++)
            marker.Hit(1, Vector3.Zero);

        // Fifty frames of 0.02 seconds make one second, which is about ten passes with one message
        // each. The 50 hits queued outlast that second, so the count of hits measures the pace.
        Run(frames: 50, seconds: 0.02f);
        Assert.InRange(marker.Esse.GetDataInt(Marker.HitsIndex), 9, 11);
    }

    [Fact]
    public void ABacklogIsPlayedFasterButNotAllAtOnce()
    {
        var marker = Receive();
        // Each entry has its frame number as x, so each one played changes the position and can be
        // noticed below.
        for (byte frame = 1; frame <= 4; frame++)
            Entry(QueueType.Info, frame, [RawPlayer.At(frame, 0), 0, new object?[] { null }]);

        List<int> playedAt = [];
        for (var millisecond = 0; millisecond < 400; millisecond++)
        {
            var before = marker.Esse.position;
            SyncService.Listener.AfterFrame(3_600_000 + millisecond);
            if (marker.Esse.position != before)
                playedAt.Add(millisecond);
        }
        // The gap grows as the backlog shrinks: 66 ms with three entries waiting, 75 with two and
        // 100, the usual pace, with one.
        Assert.Equal([0, 66, 141, 241], playedAt);
    }

    [Theory]
    [InlineData(null, 3)]
    [InlineData(5, 3)]
    [InlineData(7, 10)]
    public void TheDataThatWasAskedForCountsUnlessAMessageOfAnotherVersionCameFirst(int? messageVersion, int health)
    {
        var marker = Receive();
        // The change shows at once as 10 + 5 = 15, before an answer has come. The entries below
        // decide whether it lasts.
        Assert.Equal(15, marker.Esse.ChangeData(Marker.HealthIndex, 5));
        if (messageVersion is not null)
            Entry(QueueType.Message, 9, [0, new object[] { 1, new byte[12] }, messageVersion]);
        // Record starts the object at data version 5. With no message, or one of version 5, the 3
        // sent here becomes the health. After a message of version 7 it is put aside and health is
        // the record's 10. The entry's frame 9 becomes the version in each case.
        Entry(QueueType.Data, 9, [new object[] { 0 }, new object[] { 3 }]);
        Run();
        Assert.Equal((health, 9, SyncStatus.Success), (marker.Health, marker.Esse.version, marker.Esse.syncStatus));
    }

    [Fact]
    public void WhatAPeerSendsAmissCostsOnlyItself()
    {
        var marker = Receive();
        var notANumber = QuaternionSerializeFormatter.instance.Serialize(new Quaternion(float.NaN, 0, 0, 1));
        Entry(QueueType.Info, 1, [RawPlayer.At(0, 0), 0, new object[] { notANumber }]);
        Entry(QueueType.Info, 1, [RawPlayer.At(0, 0), 0, new object[] { new byte[3] }]);
        Entry(QueueType.Info, 1, ["here"]);
        Entry(QueueType.Data, 1, [new object[] { -1 }, new object[] { 3 }]);
        Entry(QueueType.Message, 1, [1, Array.Empty<object>(), 5]);
        Entry(QueueType.Message, 1, [0, new object[] { 1 }, 5]);
        Entry(QueueType.Message, 1, [0, new object[] { "much", new byte[12] }, 5]);
        Entry(QueueType.Message, 1, [0, new object[] { 1, "there" }, 5]);
        // The one good entry comes after the bad ones, so hearing it shows that they did not block
        // the queue. Its damage is a long, which is accepted for the int parameter.
        Entry(QueueType.Message, 1, [(int)MessageType.Standing, new object[] { 2L, new byte[12] }, 5]);
        // None of these yields a marker: the first is no full record, the second has a template
        // Field does not know, and the third has id 0.
        Accept(SyncEvent.Instance, new object[] { 5 }, Record(Remote + 1, template: 99), Record(0, Field.Plain));
        // The object is Ben's, so this hit leaves no note in the marker.
        marker.Hit(5, Vector3.Zero);

        Run(frames: 3);
        Assert.Equal(["hit 2 from <0, 0, 0>"], marker.Heard);
        Assert.Equal(Quaternion.Identity, marker.Object.Rotation);
        Assert.Single(_field.Markers);
    }

    [Fact]
    public void NoValueInAnyPlaceOfAnEventIsAnError()
    {
        // Values of kinds and sizes that a reader may not expect; each is put in turn into each
        // place of each sample.
        object?[] odd = [null, true, -1, 0, 300, long.MaxValue, 1.5f, "text", new byte[1], Array.Empty<object>()];
        var payload = Wire.Encode(new[] { new byte[8] });
        var place = RawPlayer.At(1, 2);
        object[] info = [place, 0, new object[] { new byte[16] }];
        object[] message = [0, new object[] { 1, new byte[12] }, 5];
        object[] data = [new object[] { 0, 9 }, new object[] { 3, 4 }];
        (SyncEvent What, object?[] Body)[] samples =
        [
            (SyncEvent.Instance, [Record(Remote + 1, Field.Plain)]),
            (SyncEvent.Queue, [new object[] { Remote, 7, 1, info, message, data }]),
            (SyncEvent.Broadcast, [place, 1, payload, "ben"]),
            (SyncEvent.Apply, [Remote, 2, Remote]),
            (SyncEvent.Assign, [1, new object[] { Remote }, "anna"]),
            (SyncEvent.Time, [2, place, new object[] { 1, 2, payload, new object[] { place }, 0, place }]),
            (SyncEvent.Destroy, [new object[] { Remote }]),
        ];
        using var log = PlatformLog.Capture();
        foreach (var (what, sample) in samples)
        {
            foreach (var body in odd.SelectMany(value => WithOneReplaced(sample, value)))
            {
                // A new area and an empty list give each altered body the same start, whatever the
                // one before it did.
                SyncService.SwitchArea("afresh", SyncMode.Single, vision: 0);
                _field.Markers.Clear();
                Receive();
                // As the proxy does.
                NetworkLog.Guard("an event", () => Accept(what, body));
                // Some values are read only when a queued entry is played, so a pass must follow
                // the acceptance.
                SyncService.Listener.AfterFrame(0);
            }
        }
        // At least one body was turned down with a note, which shows that the altered bodies
        // reached the checks.
        Assert.Contains(log.Texts, line => line.Contains("an entry is dropped"));
        Errors.ExpectNone();

        // Yields copies of the array with one place changed, nested arrays included. For [a, [b]]
        // and the value x these are [x, [b]], [a, [x]] and [a, x]. A byte array is not an object
        // array, so it is replaced only as a whole.
        static IEnumerable<object?[]> WithOneReplaced(object?[] items, object? value) =>
            items.SelectMany(
                (item, index) =>
                    (item is object?[] inner ? WithOneReplaced(inner, value) : [])
                        .Append(value)
                        .Select(other => (object?[])[.. items[..index], other, .. items[(index + 1)..]])
            );
    }

    public override void Dispose()
    {
        SyncService.Leave(force: true);
        base.Dispose();
    }

    private static void Accept(SyncEvent what, params object?[] body) =>
        SyncService.Listener.OnAcceptSync((byte)what, body);

    /// <summary>
    /// One entry holds the id, the kind of part, the frame and then the part itself. The queue
    /// sample above shows one entry with several parts.
    /// </summary>
    private static void Entry(QueueType flags, byte frame, object?[] part) =>
        Accept(SyncEvent.Queue, [new object[] { Remote, (byte)flags, frame, part }]);

    /// <summary>
    /// The values are read by position, so their order must stay. The 10 becomes the first data
    /// value, which Marker reads as health, and the first 5 is the data version. Id and template
    /// are open so that tests can send ones that are not accepted.
    /// </summary>
    private static object?[] Record(uint id, int template)
    {
        object[] meta = [template, 0, "raider"];
        object[] info = [QuaternionSerializeFormatter.instance.Serialize(Quaternion.Identity)];
        return [id, RawPlayer.At(0, 0), 0, meta, info, new object[] { 10 }, "ben", 0, 5, "ben", "ben", 0, null, null];
    }

    /// <summary>An object of Ben's, with health 10 and data version 5.</summary>
    private Marker Receive()
    {
        Accept(SyncEvent.Instance, [Record(Remote, Field.Plain)]);
        // Single also checks that the record made exactly one marker, so the field must be empty
        // before the call.
        return _field.Markers.Single();
    }
}

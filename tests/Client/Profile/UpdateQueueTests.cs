/*
 * Checks how the update queue turns states of the profile into batches for the backend, and when
 * it sends them. The queue compares a collected state with its snapshot of what the backend holds,
 * keeps the differences as pending keys, and sends them on a flush or from its own update. The
 * tests run it against a scripted backend and read the batches from the recorded requests. The
 * queue is a singleton, so each test begins by enabling it and clearing its snapshot.
 */
namespace Hexmarch.Tests.Profile;

using Hexmarch.Engine;
using Kiv;
using Kiv.Ashwyrm;

public sealed class UpdateQueueTests : ProfileTest
{
    private const string UpdatePath = "/auth/updateUserData";

    private readonly ScriptedBackend _backend;

    public UpdateQueueTests()
    {
        // The base constructor has already logged in without an account; the backend brings one.
        _backend = new();
        Queue.Enabled = true;
        Queue.SetSnapshot(null);
    }

    private static UpdateQueueManager Queue => UpdateQueueManager.single;

    /// <summary>
    /// The data of each update request in order of arrival, with single quotes so that the expected
    /// texts stay readable.
    /// </summary>
    private List<string> Batches =>
        _backend.RequestsTo(UpdatePath).ConvertAll(request => request.Body["data"].ToString().Replace('"', '\''));

    public override void Dispose()
    {
        // The backend goes first, which restores the settings before the base class tears the game
        // down.
        _backend.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// A key the snapshot lacks is sent whole. Inside a known key each changed member is sent under
    /// a dotted path, and a missing one as null: with x 1 and y 2 stored, x 1 and z 3 give a.z 3
    /// and a.y null. Deeper changes send the whole second level. The order of members makes no
    /// difference, and a value that changes and returns is still sent.
    /// </summary>
    [Theory]
    [InlineData("{'a':{'x':1,'y':2}}", "[{'a':{'x':1,'z':3}}]", "{'a.z':3,'a.y':null}")]
    [InlineData("{'a':1}", "[{'b':2}]", "{'b':2}")]
    [InlineData("{'a':[1,2],'b':{'n':2,'m':1}}", "[{'a':[1,2],'b':{'m':1,'n':2}}]", null)]
    [InlineData("{'a':{'x':{'deep':1,'same':2}}}", "[{'a':{'x':{'deep':3,'same':2}}}]", "{'a.x':{'deep':3,'same':2}}")]
    [InlineData("{'a':{'x':1}}", "[{'a':{'x':2}},{'a':{'x':1}}]", "{'a.x':1}")]
    [InlineData("{}", "[{'a':{'x':1}},{'a':{'x':2}}]", "{'a':{'x':2}}")]
    public void OnlyDifferencesAreSent(string snapshot, string states, string? batch)
    {
        Queue.SetSnapshot(Tree(snapshot));
        foreach (var state in Tree(states))
            Queue.CollectUpdates(state);

        Assert.True(Succeeds(Queue.FlushUpdates));

        // A null batch means that no request was made, although the flush still reports success.
        Assert.Equal(batch, Batches.SingleOrDefault());
        // After a flush the last state counts as held by the backend, so collecting it again
        // leaves nothing to send.
        Queue.CollectUpdates(Tree(states).Last());
        Assert.False(Queue.HasPendingUpdates());
    }

    [Fact]
    public void TheCallersTreesMayChangeAfterwards()
    {
        var data = Tree("{'a':{'x':1}}");
        Queue.SetSnapshot(data);
        // If the snapshot shared this tree it would change along with it, and the next line would
        // find no difference.
        data["a"]["x"] = Tree("[2]");
        Queue.CollectUpdates(data);
        Queue.QueueUpdate("b", data["a"]);
        // Comes after the queueing, so the 3 must not appear in the batch.
        data["a"]["x"].Add(3);

        Assert.True(Succeeds(Queue.FlushUpdates));

        Assert.Equal(["{'a.x':[2],'b':{'x':[2]}}"], Batches);
    }

    [Fact]
    public void TheWholeProfileIsLoadedAsWhatTheBackendHolds()
    {
        _backend.Answer("/auth/getUserData", Tree("{'a':1}"));
        // This pending change is dropped by the load, since the loaded profile replaces what was
        // known before.
        Queue.QueueUpdate("b", 2);
        Json? loaded = null;
        Queue.LoadFullData((data, _) => loaded = data);
        Frames.Until(() => loaded is not null);

        AssertJson("{'a':1}", loaded!);
        Assert.False(Queue.HasPendingUpdates());
        Queue.CollectUpdates(Tree("{'a':1}"));
        Assert.False(Queue.HasPendingUpdates());
    }

    /// <summary>
    /// Nine keys are still waiting after 4.5 seconds and are sent by 5.5, while ten go without any
    /// wait.
    /// </summary>
    [Theory]
    [InlineData(9, 4.5f, false)]
    [InlineData(9, 5.5f, true)]
    [InlineData(10, 0f, true)]
    public void FewKeysWaitForTheIntervalAndManyGoAtOnce(int keys, float seconds, bool isSent)
    {
        var data = Json.Object();
        for (var key = 0; key < keys; key++)
            data[$"k{key}"] = key;
        Queue.OnInit();

        Queue.CollectUpdates(data);
        Stage.Clock.Advance(seconds);
        Queue.OnUpdate();

        // The log line shows that OnUpdate itself began the submission. The flush below then
        // brings both cases to exactly one batch.
        Assert.Equal(isSent, LogLines.Any(line => line.Contains("开始批量提交")));
        Assert.True(Succeeds(Queue.FlushUpdates));
        Assert.Single(Batches);
    }

    [Fact]
    public void AFlushDuringASubmissionAnswersWhenItsOwnKeysHaveArrived()
    {
        var outcomes = new List<bool>();
        // With the answers held, the first submission is still under way when k changes to 2.
        _backend.Hold("");
        Queue.UpdateKey("k", 1, immediate: true);
        Queue.CollectUpdates(Tree("{'k':2}"), outcomes.Add);
        Queue.FlushUpdates(outcomes.Add);
        Frames.Until(() => Batches.Count == 1);
        // Neither caller may hear of success yet, for the request on its way carries the old value
        // 1.
        Assert.Empty(outcomes);

        _backend.Release();
        Frames.Until(() => outcomes.Count > 0);

        Assert.Equal([true, true], outcomes);
        Assert.Equal(["{'k':1}", "{'k':2}"], Batches);
    }

    [Fact]
    public void AFailureIsPassedOnAndItsKeysGoAgain()
    {
        _backend.Refuse(UpdatePath, "busy");
        Queue.QueueUpdate("a", 1);
        Assert.False(Succeeds(Queue.FlushUpdates));

        _backend.Answer(UpdatePath, true);
        Queue.QueueUpdate("b", 2);
        // No flush is called here: the queue sends by itself, and the refused key a goes along
        // with b.
        Frames.Until(() => !Queue.HasPendingUpdates());

        Assert.Equal(["{'a':1}", "{'a':1,'b':2}"], Batches);
    }

    /// <summary>The answer to the first attempt to load it may be lost, and the backend would then take old values.</summary>
    [Fact]
    public void AfterPlayOnAnotherDeviceNothingIsSentUntilTheProfileIsLoaded()
    {
        _backend.Refuse(UpdatePath, UpdateQueueManager.PlayedElsewhere);
        Queue.QueueUpdate("old", 1);
        Assert.False(Succeeds(Queue.FlushUpdates));
        _backend.Answer(UpdatePath, true);
        // The backend would accept now, but the queue refuses on its own. The list of batches
        // below shows no second attempt with the old key.
        Assert.False(Succeeds(Queue.FlushUpdates));

        // Setting a snapshot, even null, ends the refusal and discards the old key.
        Queue.SetSnapshot(null);
        Queue.QueueUpdate("new", 2);
        Assert.True(Succeeds(Queue.FlushUpdates));
        Assert.Equal(["{'old':1}", "{'new':2}"], Batches);
    }

    [Fact]
    public void OneAccountsChangesNeverReachTheNext()
    {
        Queue.QueueUpdate("gold", 5);
        // The pending gold belongs to ann, so a flush under bob fails and sends nothing.
        Auth.UserId = "bob";
        Assert.False(Succeeds(Queue.FlushUpdates));

        Queue.SetSnapshot(Tree("{'gold':7}"));
        Queue.CollectUpdates(Tree("{'gold':7}"));

        Assert.True(Succeeds(Queue.FlushUpdates));
        Assert.Empty(Batches);
    }

    [Fact]
    public void WithoutAnAccountNothingIsSent()
    {
        Auth.Logout();
        // Logs in again after the logout, so that the profile is loaded for a player without an
        // account.
        LogIn();

        Profile.FinishGuide(1);
        Assert.True(Succeeds(Profile.SyncUserDataNow));
        Assert.True(Succeeds(done => Profile.SaveUserName("Ada", done)));

        Assert.False(Queue.HasPendingUpdates());
        Assert.Empty(_backend.RequestsTo(""));
    }
}

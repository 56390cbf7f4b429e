/*
 * Starts the game's managers without a window for each test, logs in a new local player and puts
 * the shared state back afterwards. The constructor loads the content, the base bundle and the
 * global tables in that order, sets a page that collects messages, and logs in. Derived tests
 * reach the managers through the static properties and turn callback requests into plain values
 * with Answer. Since the managers are singletons, Dispose must undo whatever a test leaves in
 * them.
 */
namespace Hexmarch.Tests.Profile;

using Game.Defines;
using Game.Managers;
using Hexmarch.Engine;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex;

/// <summary>
/// The game after start-up, without a window. A new local player is logged in and has a data folder of their own.
/// </summary>
public abstract partial class ProfileTest : IDisposable
{
    protected const int GoldId = 1;
    protected const int StartGold = 9999;

    /// <summary>
    /// Field initialisers run before the constructor body, so the slots are saved and the log is
    /// captured before start-up touches anything.
    /// </summary>
    private readonly Action _restoreSlots = SaveSlots();
    private readonly LogCapture _log = PlatformLog.Capture();

    protected ProfileTest()
    {
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        Stage.Begin();
        GameCenter.Init();
        var loaded = false;
        Project.LoadBundle(project.game.Global.BaseBundle(), _ => loaded = true, _ => { });
        // The bundle reports through a callback, so frames are run until it has arrived;
        // Global.OnInit comes only after that.
        Frames.Until(() => loaded);
        project.game.Global.OnInit();

        var page = new BasePage();
        page.Receive(SystemMessage.HalvexError, (string text) => Shown.Add(text));
        Project.SetPage(page);
        LogIn();
    }

    protected DataFolder Folder { get; } = new();

    /// <summary>The messages that reached the page for the player to read.</summary>
    protected List<string> Shown { get; } = [];
    protected IEnumerable<string> LogLines => _log.Texts;

    protected static GameSingleManager Profile => GameSingleManager.single;
    protected static GameCoreManager Tables => GameCoreManager.single;
    protected static string StoreFile => Path.Combine(Machine.DataFolder, PlayerCache.FileName);

    protected static int Gold
    {
        get => Profile.GetUserAttr(GoldId);
        set => Profile.SetUserAttr(GoldId, value);
    }

    public virtual void Dispose()
    {
        // Logs out of the account before the queue is enabled again and its snapshot dropped.
        Auth.Logout();
        UpdateQueueManager.single.Enabled = true;
        UpdateQueueManager.single.SetSnapshot(null);
        // The listeners belong to the finished test and would otherwise be called during the next
        // one.
        Profile.RegisterUserChange(null);
        Profile.RegisterUserGetReward(null);
        Profile.Logout();
        Stage.End();
        Project.SetPage(null);
        ProjectUpdateManager.single.Queue.Clear();
        Resource.Reset();
        Resources.Clear();
        LocalTools.Clear();
        _restoreSlots();
        _log.Dispose();
        // The folder goes after the logout and the resets above, when the profile is no longer in
        // use.
        Folder.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Reads the player's store from the disk again, as a restart does, and applies the backend's copy.
    /// </summary>
    protected static void LogIn(Json? backendCopy = null)
    {
        // The local store is read first, because LoadUserData then applies the backend's copy to
        // it. Without a copy an empty object is passed.
        CacheTools.LoadPlayer("player");
        Profile.LoadUserData(backendCopy ?? Json.Object());
    }

    /// <summary>What a request answers, at once or after some frames.</summary>
    protected static T Answer<T>(Action<Action<T>> request)
    {
        var answers = new List<T>();
        request(answers.Add);
        // A request may answer at once, in which case the list is filled already, or only after
        // some frames.
        Frames.Until(() => answers.Count > 0);
        // Fails if the callback has been called twice by now.
        return Assert.Single(answers);
    }

    protected static bool Succeeds(Action<Action<bool>> request) => Answer(request);

    protected static Json Read(Action<Action<Json>> request) => Answer(request);

    /// <summary>JSON written with single quotes.</summary>
    protected static Json Tree(string json) => Json.Parse(json.Replace('\'', '"'));

    /// <summary>
    /// Both sides are compared as text printed by Json, so spacing in the expected string does not
    /// matter. A null actual value fails.
    /// </summary>
    protected static void AssertJson(string expected, Json? actual) =>
        Assert.Equal(Tree(expected).ToString(), actual?.ToString());

    protected static object?[] Triples(string json) => Profile.ParseRelationArray(Tree(json))!;

    protected static ChallengeMap CampaignMap(int id, global::Core.Defines.AiMode mode = default)
    {
        var map = (ChallengeMap)Tables.GetChallengeMap(id)!.ForMatch();
        map.AiMode = mode;
        return map;
    }

    protected static void WriteArchive(string path, string content = "land")
    {
        var archive = new SavedMap { ["note"] = System.Text.Encoding.UTF8.GetBytes(content) };
        SafeFile.Write(path, archive.ToFile());
    }

    protected static string MapFile(Json entry) => Game.Global.LocalMapWithId(entry["id"].Text);

    /// <summary>
    /// Copies the replaceable delegates now and returns an action that puts them back. The
    /// connection and room hooks are not copied but set to null. A new static slot that tests
    /// replace belongs in this list.
    /// </summary>
    private static Action SaveSlots()
    {
        var source = BuiltIn.Source;
        var findText = Texts.Find;
        var loadAsset = GameCoreManager.LoadAsset;
        var loadBundle = GameCoreManager.LoadBundle;
        return () =>
        {
            BuiltIn.Source = source;
            Texts.Find = findText;
            GameCoreManager.LoadAsset = loadAsset;
            GameCoreManager.LoadBundle = loadBundle;
            ConnectManager.OnError = null;
            RoomDataSerializer.SerializeRoom = RoomDataSerializer.SerializePlayer = null;
            RoomDataSerializer.DeserializeRoom = RoomDataSerializer.DeserializePlayer = null;
        };
    }
}

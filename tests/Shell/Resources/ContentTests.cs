/*
 * Checks how Resource finds, fetches and loads content, using real folders and a local file
 * server. The constructor writes a program with old content under "content" and a newer version
 * under "server", while what the program saves lands under "data". Start imitates a new launch
 * over the same folders, Check asks the server for news, Resource.Update fetches it, and Load and
 * Text show which version is in use. Many tests run these steps several times, because most
 * effects of an update show only after the next Start.
 */
namespace Hexmarch.Tests;

using System.Text;
using Hexmarch.Engine;
using Kiv;

/// <summary>A program with content of its own, and a server with newer content.</summary>
public sealed class ContentTests : IDisposable
{
    private readonly DataFolder _folder = new();
    /// <summary>
    /// The folder is static state of Machine, so the old value is kept for Dispose.
    /// </summary>
    private readonly string _contentFolder = Machine.ContentFolder;
    private readonly FileServer _server;
    private readonly List<string> _heard = [];

    public ContentTests()
    {
        Stage.Begin();
        // The server must exist before the settings below are written, because its address goes
        // into them.
        _server = new(Directory.CreateDirectory(_folder.At("server")).FullName);
        Machine.ContentFolder = _folder.At("content");
        Pack(
            _folder.At("content/Namespace"),
            [Bundle("Common", "name", "old common"), Bundle("Local_Data", "build", "old build", "Common")]
        );
        Write("content/manifest.json", """{"version":"1.0","date":"2026-12-01"}""");
        Write(
            "content/manifest_namespace.json",
            """{"main":{"date":"2026-12-01","version":"20261201","local":true}}"""
        );
        Write(
            "content/settings/AppMainifestSettings.json",
            $$"""{"Update":true,"Auto":true,"AppInfoPath":"{{_server.Address}}"}"""
        );

        // Common is the same as in the program, so an update has just two bundles to fetch:
        // Local_Data, which changed, and Extra, which is new.
        var newer = Pack(
            _folder.At("server/v2"),
            [
                Bundle("Common", "name", "old common"),
                Bundle("Local_Data", "build", "new build", "Common"),
                Bundle("Extra", "extra", "extra"),
            ]
        );
        // The program version and date match the installed ones, so that Check finds newer content
        // and not a newer program.
        Write("server/manifest.json", """{"version":"1.0","date":"2026-12-01"}""");
        // The size given here is the true number of bytes that Pack wrote.
        Write(
            "server/1.0/namespace/main.json",
            $$"""{"version":"20261226","url":"{{_server.Address}}v2","androidSize":{{newer}}}"""
        );
        Start();
    }

    /// <summary>
    /// The static parts are reset before the folder is deleted, and the server stops first because
    /// it serves files from that folder.
    /// </summary>
    public void Dispose()
    {
        _server.Dispose();
        Resource.Reset();
        Resources.Clear();
        BuiltIn.Source = null;
        Stage.End();
        Machine.ContentFolder = _contentFolder;
        _folder.Dispose();
    }

    [Fact]
    public void NewerContentComesWithItsProgressAndAScenesBundlesGoWithIt()
    {
        Assert.Equal("newer content", Check());
        Assert.True(Resource.IsNewInstall());
        Frames.RunToEnd(Resource.Update(Hear));
        // Each report holds the number of bundles still to come and the one at hand. The last is 0
        // with an empty name.
        Assert.Equal(["2 local_data", "1 extra", "0 "], _heard);
        Load("Local_Data");
        Load("Extra");
        // Common was not loaded by name: its text comes in as a dependency of Local_Data. The
        // three spellings show that case, folder and extension may vary.
        Assert.Equal(["old common", "new build", "extra"], [Text("name"), Text("BUILD"), Text("extra.txt")]);
        Assert.Equal(
            "20261226",
            Json.Parse(File.ReadAllText(_folder.At("data/manifest_namespace.json")))["main"]["version"].Text
        );

        Pack(_folder.At("content/Namespace"), [Scene("first"), Scene("second")]);
        // Without the saved manifest the next start goes by the program's own content, which now
        // holds the two scene bundles.
        File.Delete(_folder.At("data/manifest_namespace.json"));
        Start();
        Check();
        Load("Second");
        // Second is loaded below the pushed level and First inside it, so First should go when the
        // level is popped and Second should stay.
        Resource.PushBundle();
        Load("First");
        // Asking twice must give the same object and not a newly read picture.
        Assert.Same(Resource.GetTexture("first"), Resource.GetTexture("first"));
        Assert.NotNull(Resource.GetTexture("second"));
        Resource.PopBundle();
        Resource.PushBundle();
        Assert.Null(Resource.GetTexture("first"));
        Assert.NotNull(Resource.GetTexture("second"));
        Resource.PopBundle();
        // This is the third pop for two pushes. The surplus one must not take away Second, which
        // was loaded before any push here.
        Resource.PopBundle();
        Assert.NotNull(Resource.LoadAsset<Texture>("Texture/second"));
    }

    [Fact]
    public void WithoutAServerTheGameStartsWithWhatItHas()
    {
        Check();
        // What is in use stays as it is until the next start.
        Load("Local_Data");
        // The update runs to its end after Local_Data was loaded, so the new build is on disk but
        // not yet visible.
        Frames.RunToEnd(Resource.Update(Hear));
        Assert.Equal("old build", Text("build"));

        _server.Dispose();
        Start();
        // The check fails without a server, yet the content fetched before the restart is used.
        Assert.Equal("failed", Check());
        Assert.False(Resource.IsNewInstall());
        Load("Local_Data");
        Assert.Equal(["old common", "new build"], [Text("name"), Text("build")]);

        // With the fetched bundles gone, the loader falls back on those that came with the
        // program, although the saved manifest was not touched.
        Directory.Delete(_folder.At("data/bundles"), recursive: true);
        Start();
        Load("Local_Data");
        Assert.Equal(["old common", "old build"], [Text("name"), Text("build")]);

        // A saved manifest that nobody can read counts as none.
        Write("data/manifest.json", "{\"vers");
        Start();
        Check();
        Assert.True(Resource.IsNewInstall());
        Errors.Expect("is no date");
    }

    [Fact]
    public void ASceneKeepsItsBundlesWhenTheNextOneCannotBeOpened()
    {
        Pack(_folder.At("content/Namespace"), [Bundle("Menu", "title", "the menu")]);
        GameCenter.Init();
        // This content has no tables.
        Errors.Allow("cannot be used: it is missing");
        var failures = new List<string>();
        var page = new BasePage();
        page.Receive(SystemMessage.Error, (string text) => failures.Add(text));
        Project.SetPage(page);
        Check();
        // Menu is loaded inside a pushed level, so a scene change that popped it too early would
        // lose the title.
        Resource.PushBundle();
        Load("Menu");

        History.Jump("Nowhere");
        // The failure arrives some frames after the jump, so the test steps until the page has
        // heard it.
        Frames.Until(() => failures.Count > 0);

        // The page is static and is taken away before the checks below, so that a failing check
        // does not leave it to later tests.
        Project.SetPage(null);
        Errors.Expect("there is no scene");
        Assert.Equal([History.ChangeFailed], failures);
        Assert.Equal("the menu", Text("title"));
    }

    /// <summary>
    /// Covers the server's bundle list and one bundle, each either missing altogether or broken off
    /// during the transfer.
    /// </summary>
    [Theory]
    [InlineData("Android/Android", false)]
    [InlineData("Android/Android", true)]
    [InlineData("extra_", false)]
    [InlineData("extra_", true)]
    public void WhenTheServerBreaksOffTheOldContentGoesOn(string file, bool isMissing)
    {
        if (isMissing)
        {
            File.Delete(
                Directory
                    .GetFiles(_folder.At("server/v2"), "*", SearchOption.AllDirectories)
                    .Single(path => path.Contains(file))
            );
        }
        else
        {
            _server.Broken = file;
        }

        Assert.Equal("newer content", Check());
        Frames.RunToEnd(Resource.Update(Hear));
        Assert.Equal("0 ", _heard[^1]);
        // An update counts as a whole or not at all. Local_Data may have arrived before Extra
        // fails, but the old version stays in the manifest and the old build is what loads.
        Assert.Equal("20261201", Resource.GetNamespace("").Version);
        Load("Local_Data");
        Assert.Equal(["old common", "old build", null], [Text("name"), Text("build"), Text("extra")]);
        Assert.Equal(
            "20261201",
            Json.Parse(File.ReadAllText(_folder.At("data/manifest_namespace.json")))["main"]["version"].Text
        );
    }

    [Fact]
    public void AFileIsFetchedOnceAVersionAndABadAnswerIsNotKept()
    {
        Write("content/manifest_namespace.json", """{"main":{"date":"2026-12-01","version":"20261201"}}""");
        Start();
        Check();
        Write("server/1.0/namespace/main/maps/sea", "a sea map");
        _server.Broken = "sea";
        // One file breaks off and the other does not exist; both give null. The first must come
        // through once the server is whole again, so a failure may not be remembered.
        Assert.Equal([null, null], [Download("maps/sea"), Download("maps/none")]);
        _server.Broken = null;
        Assert.Equal("a sea map", Download("maps/sea"));
        var served = _server.Served;
        Assert.Equal("a sea map", Download("maps/sea"));
        // An unchanged count means that the second download was answered from the local copy.
        Assert.Equal(served, _server.Served);
        // One file in the folder shows that neither failed download left a remnant.
        Assert.Single(Directory.GetFiles(_folder.At("data/download")));
    }

    [Fact]
    public void WithoutBundlesTheSameContentLiesInPlainFolders()
    {
        // No server is running at this address. The answer is still "up to date" and not "failed".
        Write(
            "content/settings/AppMainifestSettings.json",
            """{"CStatus":true,"Update":true,"AppInfoPath":"http://127.0.0.1:1"}"""
        );
        Write("content/Bundle/LocalData/build.txt", "plain build");
        Start();
        Assert.Equal("up to date", Check());
        // Even plain folders have to be loaded by name before their assets can be found.
        Assert.Null(Text("build"));
        Load("LocalData");
        Assert.Equal("plain build", Text("build"));
    }

    /// <summary>
    /// Forgets what is loaded and registers the program's folder again. The files under "data" and
    /// "server" stay, which is what carries an update over to the next launch.
    /// </summary>
    private void Start()
    {
        Resource.Reset();
        Resources.Clear();
        Resources.AddFolder(Machine.ContentFolder);
        _heard.Clear();
    }

    /// <summary>
    /// Turns the three callback values into one word: a failure outweighs the rest, and a newer
    /// program outweighs newer content. The word is appended, so a callback that ran twice would
    /// give a doubled text and fail the comparison.
    /// </summary>
    private string Check()
    {
        var answer = "";
        Frames.RunToEnd(
            Resource.InitApp(
                (program, content, isFine) =>
                    answer += (isFine, program, content) switch
                    {
                        (false, _, _) => "failed",
                        (_, true, _) => "newer program",
                        (_, _, true) => "newer content",
                        _ => "up to date",
                    }
            )
        );
        return answer;
    }

    private void Hear(int rest, string bundle) => _heard.Add($"{rest} {bundle}");

    /// <summary>
    /// The load callback is ignored; a bundle that did not load shows itself by Text returning
    /// null.
    /// </summary>
    private static void Load(string bundle) => Frames.RunToEnd(Resource.LoadBundle(bundle, "", (_, _) => { }));

    private static string? Text(string asset) => Resource.LoadAsset<TextAsset>(asset)?.Text;

    /// <summary>
    /// Null means that the callback was given no bytes or never ran.
    /// </summary>
    private static string? Download(string file)
    {
        byte[]? got = null;
        Frames.RunToEnd(Resource.Download(file, bytes => got = bytes));
        return got is null ? null : Encoding.UTF8.GetString(got);
    }

    private void Write(string file, string text) =>
        FileTools.SaveByteFile(_folder.At(file), Encoding.UTF8.GetBytes(text), append: true);

    /// <summary>
    /// Returns the sum of the bytes of all packed files, which the constructor passes on as the
    /// download size.
    /// </summary>
    private static int Pack(string folder, BundleFile[] bundles)
    {
        var package = BundleManifest.Pack(bundles);
        foreach (var (path, bytes) in package)
            FileTools.SaveByteFile(Path.Combine(folder, path), bytes, append: true);
        return package.Values.Sum(bytes => bytes.Length);
    }

    private static BundleFile Bundle(string name, string asset, string text, params string[] needs)
    {
        var bundle = new BundleFile { Name = name };
        bundle.Dependencies.AddRange(needs);
        // The folder is the bundle name in lower case: Local_Data with "build" becomes
        // bundle/local_data/build.txt, which Text finds by the short name alone.
        bundle.Add($"bundle/{name.ToLowerInvariant()}/{asset}.txt", Encoding.UTF8.GetBytes(text));
        return bundle;
    }

    /// <summary>
    /// Packs one small drawing named after the scene, so whether that texture can be found tells
    /// whether the bundle is loaded.
    /// </summary>
    private static BundleFile Scene(string name)
    {
        var bundle = new BundleFile { Name = name };
        bundle.Add(
            $"bundle/{name}/texture/{name}.svg",
            "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 8 8'><path d='M0 0h8v8z'/></svg>"u8.ToArray()
        );
        return bundle;
    }
}

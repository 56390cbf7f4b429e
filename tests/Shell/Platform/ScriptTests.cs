namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Network;
using Kiv.ScriptVmExt;
using Kiv.ScriptVmExt.Adapt;

/// <summary>A content update on a server on this machine brings the assembly of tests/SampleScript.</summary>
public sealed class ScriptTests : ShellTest
{
    private const string ScriptFile = "Project/" + Project.MainProject;
    private const string SamplePage = "project.game.page.SamplePage";

    private readonly byte[] _script = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "SampleScript.dll"));
    private readonly FileServer _server;

    public ScriptTests()
    {
        _server = new(Directory.CreateDirectory(Folder.At("host")).FullName);
        foreach (var (path, bytes) in BundleManifest.Pack([]))
            Serve(path, bytes);
        Serve(ScriptFile, _script);
        Resource.Settings.ScriptVmLocal = false;
    }

    public override void Dispose()
    {
        Resource.Settings.ScriptVmLocal = true;
        Resource.Settings.Update = false;
        base.Dispose();
        Project.Shutdown();
        _server.Dispose();
    }

    [Fact]
    public void AScriptSuppliesAPageAndLoadsAgainAfterARestartWithoutTheServer()
    {
        var prepared = 0;
        Projects.OnInitialize += () => prepared++;
        Assert.Null(Project.Instance(SamplePage, [new BasePage()]));
        UpdateContent(Digest.Of(_script));
        Assert.True(Load());
        Assert.True(Load());
        Assert.Single(Projects.Domain.Assemblies);

        var page = new BasePage();
        History.InitScene("Sample");
        Project.SetPage(page, runtime: true);
        page.Send(SystemMessage.Error, "hello");
        Assert.Same(Projects.GetType(SamplePage), page.rootPage!.GetType());
        Assert.Contains("\"heard\":\"hello\"", page.state.ToString());

        Restart();
        _server.Dispose();
        Assert.True(Load());
        Assert.NotNull(Project.Instance(SamplePage, [new BasePage()]));
        Assert.Equal(1, prepared);
    }

    [Fact]
    public void AnyObjectOfAScriptStandsForAListenerAndAComponent()
    {
        var listener = Adaptor.Of<NamespaceListener>(new Plain());
        Assert.Equal([(byte)5, "x"], listener.OnEvent(5, ["x"])!);
        listener.OnDisconnect();
        Assert.Equal("", Adaptor.Of<NodeComponent>(new Plain()).GetKey());

        var place = new SceneObject("place");
        var script = SceneScriptAdapter.AddComponent(place, typeof(Plain));
        Run(2);
        Assert.Equal("Awake Update Update ", ((Plain)script).Steps);
        Assert.Same(script, SceneScriptAdapter.GetComponent(place, typeof(Plain)));
        Assert.Null(SceneScriptAdapter.GetComponent(place, typeof(object)));
    }

    [Fact]
    public void ATamperedScriptIsRefusedAndTheNextTryFetchesItAgain()
    {
        UpdateContent(Digest.Of(_script));
        // With a byte behind its end the assembly would still load.
        Serve(ScriptFile, [.. _script, 0]);
        Assert.False(Load());
        Errors.Expect("does not match the digest");
        Assert.Empty(Projects.Domain.Assemblies);

        Serve(ScriptFile, _script);
        Assert.True(Load());
    }

    [Theory]
    [InlineData("https://files.test/main.json", true)]
    [InlineData("http://files.test/main.json", false)]
    public void AServerThatAnOfferNamedIsTrustedNoMoreThanThatOffer(string firstSource, bool isLoaded)
    {
        Resource.Settings.Update = true;
        Resource.GetNamespace("").TakeOffer(Offer("20980101", digest: ""), firstSource);
        Frames.RunToEnd(Resource.Update((_, _) => { }));
        Restart();

        // The next offer is asked of the server that the first one named.
        File.WriteAllText(Folder.At("host/v2.json"), Offer("20990101", Digest.Of(_script)).ToString());
        Resource.Settings.Update = true;
        Frames.RunToEnd(Resource.Update((_, _) => { }));

        Errors.Allow("does not match the digest");
        Assert.Equal(("20990101", isLoaded), (Resource.GetNamespace("").Version, Load()));
    }

    [Theory]
    [InlineData(false, "does not match the digest")]
    [InlineData(true, "BadImageFormatException")]
    public void AScriptWithoutADigestAndAFileThatIsNoAssemblyAreRefused(bool hasDigest, string error)
    {
        var file = hasDigest ? "no assembly"u8.ToArray() : _script;
        Serve(ScriptFile, file);
        UpdateContent(hasDigest ? Digest.Of(file) : "");

        Assert.False(Load());
        Errors.Expect(error);
    }

    [Fact]
    public void ScriptsAreOffUnlessTheSettingsSaySo()
    {
        UpdateContent(Digest.Of(_script));
        Resource.Settings.ScriptVmLocal = new AppMainifestSettings().ScriptVmLocal;

        Assert.True(Load());
        Assert.Empty(Projects.Domain.Assemblies);
    }

    [Fact]
    public void ACallbackThatThrowsIsNotCalledAgain()
    {
        UpdateContent(Digest.Of(_script));
        var answers = new List<bool>();
        Frames.RunToEnd(Projects.Load(Project.MainProject, Throw));

        Assert.Equal([true], answers);
        Errors.Expect("the caller's own fault");

        void Throw(bool success)
        {
            answers.Add(success);
            throw new InvalidDataException("the caller's own fault");
        }
    }

    [Theory]
    [InlineData("https://files.test/main.json", true)]
    [InlineData("http://127.0.0.1:9100/main.json", true)]
    [InlineData("http://files.test/main.json", false)]
    [InlineData("http://127.0.0.1.files.test/main.json", false)]
    public void DigestsCountOnlyFromAnAuthenticatedSource(string url, bool isTrusted) =>
        Assert.Equal(isTrusted, Digest.IsTrustedSource(url));

    private static bool Load() => Frames.Answer<bool>(done => Project.LoadProject(Project.MainProject, done));

    private static void Restart()
    {
        Project.Shutdown();
        Resource.Reset();
        Resource.Settings.ScriptVmLocal = false;
    }

    private Json Offer(string version, string digest) =>
        Json.Object()
            .With("version", version)
            .With("url", _server.Address + "v2")
            .With("sha256", Json.Object().With(ScriptFile, digest));

    private void UpdateContent(string digest)
    {
        File.WriteAllText(Folder.At("host/main.json"), Offer("20990101", digest).ToString());
        Resource.Settings.Update = true;
        Resource.GetNamespace("").url = _server.Address + "main";
        Frames.RunToEnd(Resource.Update((_, _) => { }));
    }

    private void Serve(string path, byte[] bytes) => SafeFile.Write(Folder.At("host/v2/" + path), bytes);

    /// <summary>It derives from nothing of the game, and has only the methods that it needs.</summary>
    private sealed class Plain
    {
        public string Steps = "made ";

        public object?[] OnEvent(byte number, object?[] values) => [number, .. values];

        public void Awake() => Steps += "Awake ";

        public void Update() => Steps += "Update ";
    }
}

/*
 * Checks in which order a scene starts, what outlives it on the shared page and what a failed
 * start leaves behind. Open clones a template whose root is a NotingSpace, and that space calls
 * the ScriptedStartUp set in BaseUISpace.StartUp. Both write their steps into one static list,
 * which is compared as a whole. Flow only keeps its callback, so a test decides when the project
 * is ready by calling FinishFlow.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>Scene after scene on the one page of the run.</summary>
public class SceneRootTests : ShellTest
{
    /// <summary>
    /// Static because the template makes the NotingSpace, so a test has no chance to hand it a
    /// list. The constructor must clear it, or steps of the previous test would remain.
    /// </summary>
    private static readonly List<string> Steps = [];

    /// <summary>
    /// Read by a field initializer, which runs before the constructor's body puts the scripted
    /// start in its place. Dispose gives it back, since StartUp is static.
    /// </summary>
    private readonly ISceneStartUp? _before = BaseUISpace.StartUp;
    private readonly ScriptedStartUp _startUp = new();

    public SceneRootTests()
    {
        Steps.Clear();
        BaseUISpace.StartUp = _startUp;
    }

    public override void Dispose()
    {
        BaseUISpace.StartUp = _before;
        base.Dispose();
    }

    [Theory]
    [InlineData(false, "before, enter, init, controller, after, flow, login")]
    [InlineData(true, "before, enter, flow, init, controller, after, login")]
    public void TheTreeIsBoundBeforeTheFlowUnlessTheSceneNeedsTheProject(bool needProject, string order)
    {
        var scene = Open(needProject);
        Run();
        // "Main" travels from EnterScene's parameter through page.param into page.state, which the
        // label reads. A scene that needs the project has not come to its controller before the
        // flow ends, so its label is still empty.
        Assert.Equal(needProject ? "" : "Main", scene.Find<Text>()!.Content);
        _startUp.FinishFlow!();
        Run();
        Assert.Equal("Main", scene.Find<Text>()!.Content);
        Assert.Equal(order, string.Join(", ", Steps));
    }

    [Fact]
    public void AGlobalComponentIsMadeOnceAndAnswersInEveryScene()
    {
        var first = Open(needProject: false);
        var page = first.Get<BaseUISpace>()!.Page;
        page.On(SystemEvent.Logout, () => Steps.Add("of the first scene"));
        first.DestroyNow();
        Assert.Same(page, Open(needProject: false).Get<BaseUISpace>()!.Page);

        Steps.Clear();
        page.Trigger(SystemEvent.Logout);
        page.Trigger(SystemEvent.Online);
        // The first scene's Logout handler went with its scene, while the global component still
        // answers. One line also shows that it was neither started nor registered a second time.
        Assert.Equal(["global, started 1 time"], Steps);
    }

    [Fact]
    public void AFailedStartIsLoggedAndLeavesTheSceneWithoutAPage()
    {
        _startUp.Started = Task.FromException(new InvalidOperationException("no channel"));
        Open(needProject: false);
        Run();
        // Not even InitBefore has run, so the start-up's own Init has to succeed before the space
        // takes its first step.
        Assert.Empty(Steps);
        Errors.Expect("no channel");
    }

    private static SceneObject Open(bool needProject) =>
        Templates
            .Read(
                "test.xml",
                $"<screen Id='nodes'><NotingSpace sceneName='Main' Node='#nodes' needProject='{needProject}' /><label bind='scene' /></screen>"
            )
            .Clone();

    private sealed class NotingSpace : BaseUISpace
    {
        public override void InitBefore() => Steps.Add("before");

        public override void Init() => Steps.Add("init");

        public override void InitAfter() => Steps.Add("after");
    }

    private sealed class GlobalPart(BasePage page) : GlobalNodeComponent
    {
        private int _starts;

        public bool IsInitialized => _starts > 0;

        public string GetKey() => "global";

        public Json GetState() => Json.Object();

        public void OnPage(BasePage next) { }

        public void OnDestroy() { }

        public void OnInit()
        {
            _starts++;
            // The count is read when the event fires, so a second start would show in the text as
            // well as in a second line.
            page.On(SystemEvent.Online, () => Steps.Add($"global, started {_starts} time"));
        }
    }

    private sealed class ScriptedStartUp : ISceneStartUp
    {
        public Task Started { get; set; } = Task.CompletedTask;
        public Action? FinishFlow { get; private set; }

        public Task Init() => Started;

        public void CheckLogin(bool needLogin) => Steps.Add("login");

        public void AttachGlobalComponents(BasePage page)
        {
            // The manager gives null until a part has been registered with it. Later scenes leave
            // here, which keeps the component to a single OnInit.
            if (GlobalComponentManager.single.GetOrCreate<GlobalPart>(page) is not null)
                return;
            var part = new GlobalPart(page);
            page.RegisterGlobalComponent(part, part.GetState());
            GlobalComponentManager.single.Register(part);
        }

        public (Json Parameter, string Previous) EnterScene(string sceneName)
        {
            Steps.Add("enter");
            return (Json.Object().With("scene", sceneName), "");
        }

        public void CreateController(BasePage page, string pageProject)
        {
            Steps.Add("controller");
            page.state = page.param;
        }

        public void Flow(Action afterInit)
        {
            Steps.Add("flow");
            FinishFlow = afterInit;
        }
    }
}

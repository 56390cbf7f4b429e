namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The root of a scene's interface. It takes the run's page, makes the scene's page controller, binds the node tree to the
/// page and updates the page late in every frame. Scenes derive their roots from it.
/// </summary>
public class BaseUISpace : Component
{
    public string sceneName = "";
    public NodeHelper? Node;
    public bool needLogin = true;

    /// <summary>The page controller is made after the start-up flow instead of before it.</summary>
    public bool needProject;

    /// <summary>The project part of the controller's class name; empty for the default.</summary>
    public string pageProject = "";

    /// <summary>The program supplies it before the first scene opens.</summary>
    public static ISceneStartUp? StartUp { get; set; }

    /// <summary>There from <see cref="InitBefore"/> on.</summary>
    public BasePage Page { get; private set; } = null!;

    public event Action? OnUiFinishEvent;

    public virtual void InitBefore() { }

    public virtual void InitAfter() { }

    public virtual void Init() { }

    public virtual void Connect() => OnConnect();

    public virtual void Reconnect() => OnReconnect();

    public virtual void OnConnect() { }

    public virtual void OnReconnect() { }

    public virtual void LoadUiRef() { }

    public virtual BasePage InitPage() => GlobalComponentManager.single.GetOrCreatePage();

    public virtual void StartPlay() { }

    public virtual void EndPlay() { }

    public void UiFinish() => OnUiFinishEvent?.Invoke();

    protected override void WhenCreated() => _ = StartScene();

    protected override void EachLateFrame() => Page?.Update();

    protected override void WhenDestroyed()
    {
        if (Page is null)
            return;
        GameCenter.single.OnLanguageEvent -= Page.RefreshUI;
        Page.Destroy();
    }

    private async Task StartScene()
    {
        try
        {
            var startUp = StartUp ?? throw new InvalidOperationException("the program has supplied no scene start-up");
            await startUp.Init();
            if (!IsGone)
                SetUpPage(startUp);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"the scene \"{sceneName}\" could not start");
        }
    }

    private void SetUpPage(ISceneStartUp startUp)
    {
        Page = InitPage();
        GameCenter.single.OnLanguageEvent += Page.RefreshUI;
        startUp.AttachGlobalComponents(Page);
        InitBefore();
        var (parameter, previous) = startUp.EnterScene(sceneName);
        Page.param = parameter;
        LogTools.Log("prev:" + Page.PrevScene);
        Page.PrevScene = previous;
        Project.SetPage(Page);
        if (!needProject)
            BindPage(startUp);
        startUp.Flow(() => AfterFlow(startUp));
    }

    private void AfterFlow(ISceneStartUp startUp)
    {
        if (needProject)
        {
            LogTools.Log("needProject");
            BindPage(startUp);
        }
        startUp.CheckLogin(needLogin);
    }

    private void BindPage(ISceneStartUp startUp)
    {
        Init();
        startUp.CreateController(Page, pageProject);
        InitAfter();
        if (Node is not null)
            Page.BindNode(Node);
    }
}

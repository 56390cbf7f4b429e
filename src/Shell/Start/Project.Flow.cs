namespace Kiv;

using Game.Defines;
using Hexmarch.Engine;
using Kiv.ScriptVmExt;

/// <summary>The state of one stage of start-up.</summary>
public enum LoadProcess
{
    None,
    Process,
    Finish,
    Fail,
}

/// <summary>The state of start-up as a whole.</summary>
public enum FlowProcess
{
    None,
    Process,
    ReProcess,
    Finish,
}

// Start-up in four stages: app (is there a newer program or content?), project (base bundles and the game's hooks),
// social and connect. Each pass starts what is due; a stage that ends runs the next pass.
public static partial class Project
{
    /// <summary>The number of counted steps at which start-up is complete.</summary>
    public const int End = 5;

    private const float RetrySeconds = 1.9f;

    private static readonly HashSet<string> projects = [];

    /// <summary>The retry timer. It runs while a stage has failed.</summary>
    private static LoopTimer? t;
    private static Action? finishAction;
    private static int initProcess;
    private static bool _isConnectCounted;
    private static FlowProcess flowFinish;
    private static LoadProcess appFinish;
    private static LoadProcess projectFinish;
    private static LoadProcess socialFinish;
    private static LoadProcess connectFinish;

    public static bool FinishInit => initProcess >= End;

    /// <summary>The damaged bundles or tables of the installed game. With one of them it cannot be played.</summary>
    public static IReadOnlyCollection<string> DamagedContent =>
        Resource.DamagedBundles.Count > 0
            ? Resource.DamagedBundles
            : [.. GameCoreManager.single.DamagedTables.Union(Define.DamagedTables)];

    private static bool AreAllStagesFinished =>
        new[] { appFinish, projectFinish, socialFinish, connectFinish }.All(stage => stage == LoadProcess.Finish);

    /// <summary>
    /// Starts the stages that are due. <paramref name="afterInit"/> runs when all are finished, unless a later scene has
    /// brought a callback of its own by then.
    /// </summary>
    public static void Flow(Action? afterInit, bool force = false)
    {
        LogTools.Log("init{0}->{1}->{2}->{3}->{4}", [init, appFinish, projectFinish, socialFinish, connectFinish]);
        if (!init)
            return;
        if (AreAllStagesFinished)
        {
            finishAction = null;
            flowFinish = FlowProcess.Finish;
            afterInit?.Invoke();
            SendStepKey("flowFinish");
            return;
        }

        finishAction = afterInit;
        flowFinish = flowFinish == FlowProcess.Process ? FlowProcess.ReProcess : FlowProcess.Process;
        if (appFinish == LoadProcess.None)
            StartAppStage();
        else
            StartProjectStage();
        if (socialFinish == LoadProcess.None)
            StartSocialStage();
        if (connectFinish == LoadProcess.None)
            RunConnectStage();
    }

    /// <summary>Loads a project's script assembly once. With scripts off its classes are compiled into the program.</summary>
    public static void LoadProject(string project, Action<bool> callback)
    {
        if (!Resource.ScriptVm || projects.Contains(project))
            callback(true);
        else
            GameCenter.single.StartRoutine(Projects.Load(project, OnLoaded));

        void OnLoaded(bool success)
        {
            if (success)
                projects.Add(project);
            callback(success);
        }
    }

    private static void RunPass() => Flow(finishAction);

    private static void StartAppStage()
    {
        appFinish = LoadProcess.Process;
        SendStepCount();
        GameCenter.single.StartRoutine(Resource.InitApp(OnAppChecked));
    }

    private static void OnAppChecked(bool hasNewerApp, bool hasNewerContent, bool success)
    {
        if (!success)
        {
            // The update server is away. The game is played offline too, so it goes on with the installed content.
            AnalyticsManager.Event("appFail");
            FinishAppStage("appFinish", steps: 2);
            return;
        }
        LogTools.Info("app status:" + hasNewerApp);
        LogTools.Info("resource status:" + hasNewerContent);
        if (hasNewerApp)
        {
            AnalyticsManager.Event("appNeedUpgrade");
            CurrentPage?.Send(SystemMessage.AppNeedUpgrade);
        }
        else if (hasNewerContent)
        {
            UpdateContent();
        }
        else
        {
            FinishAppStage("appFinish", steps: 2);
        }
    }

    private static void UpdateContent()
    {
        AnalyticsManager.Event("resourceDownload");
        CountStep("resourceDownload");
        var max = 0;
        GameCenter.single.StartRoutine(Resource.Update(OnBundleArrived));

        void OnBundleArrived(int remaining, string bundle)
        {
            max = Math.Max(max, remaining);
            if (remaining == 0)
                FinishAppStage("resourceFinish", steps: 1);
            else
                CurrentPage?.Send(SystemMessage.InitResource, (max - remaining) / (float)max);
        }
    }

    private static void FinishAppStage(string key, int steps)
    {
        AnalyticsManager.Event(key);
        appFinish = LoadProcess.Finish;
        CountStep(key, steps);
        RunPass();
    }

    private static void StartProjectStage()
    {
        if (projectFinish != LoadProcess.None)
            return;
        projectFinish = LoadProcess.Process;
        LoadProject(MainProject, OnProjectLoaded);
    }

    private static void OnProjectLoaded(bool success)
    {
        if (!success)
        {
            FailProjectStage();
        }
        else if ((BundleLoad[]?)CallHook("BaseBundle") is { Length: > 0 } bundles)
        {
            ProjectUpdateManager.single.LoadBundle(
                bundles,
                _ => FinishProjectStage(),
                progress => CurrentPage?.Send(SystemMessage.LoadingProject, progress),
                FailProjectStage
            );
        }
        else
        {
            FinishProjectStage();
        }
    }

    private static void FinishProjectStage()
    {
        AnalyticsManager.Event("projectSuccess");
        Localization.Instance.Update();
        CallHook("OnInit");
        GameCoreManager.single.LoadResources();
        if (DamagedContent.Count > 0)
        {
            // Trying again cannot help, so the stage stays open and the page tells the player.
            SendStepKey("contentDamaged");
            return;
        }
        projectFinish = LoadProcess.Finish;
        CountStep("projectFinish");
        RunPass();
    }

    private static void FailProjectStage()
    {
        projectFinish = LoadProcess.Fail;
        FailStage("projectFail");
    }

    private static void StartSocialStage()
    {
        socialFinish = LoadProcess.Process;
        SocialManager.Init(FinishSocialStage, force: true);
    }

    private static void FinishSocialStage()
    {
        socialFinish = LoadProcess.Finish;
        CallHook("OnSocial");
        CountStep("socialInit");
        // While the project stage is still to end, its end runs the pass.
        if (projectFinish == LoadProcess.Finish)
            RunPass();
    }

    private static void RunConnectStage()
    {
        if (!_isConnectCounted)
            initProcess++;
        _isConnectCounted = true;
        connectFinish = LoadProcess.Finish;
        SendStepKey("connectSingle");
        ResolveBackend();
        if (AreAllStagesFinished)
            RunPass();
    }

    private static void FailStage(string key)
    {
        t?.Resume();
        SendStepKey(key);
        AnalyticsManager.Event(key);
        RunPass();
    }

    private static void Retry()
    {
        if (flowFinish == FlowProcess.Finish && AreAllStagesFinished)
        {
            t?.Stop();
        }
        else if (!GameCenter.single.CheckNetwork())
        {
            CurrentPage?.Send(SystemMessage.NetworkOffline, Stage.Clock.Time);
        }
        else
        {
            Restart(ref projectFinish);
            Restart(ref connectFinish);
            RunPass();
        }

        static void Restart(ref LoadProcess stage)
        {
            if (stage == LoadProcess.Fail)
                stage = LoadProcess.None;
        }
    }

    private static void CountStep(string key, int steps = 1)
    {
        initProcess += steps;
        SendStepKey(key);
        SendStepCount();
    }

    private static void SendStepKey(string key) => CurrentPage?.Send(SystemMessage.InitAppKey, key);

    private static void SendStepCount() => CurrentPage?.Send(SystemMessage.InitApp, initProcess);

    private static void ResetFlow()
    {
        t = null;
        projects.Clear();
        finishAction = null;
        initProcess = 0;
        _isConnectCounted = false;
        _zoneRecovery = new();
        flowFinish = FlowProcess.None;
        appFinish = projectFinish = socialFinish = connectFinish = LoadProcess.None;
    }
}

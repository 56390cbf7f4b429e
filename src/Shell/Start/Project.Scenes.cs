namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

public static partial class Project
{
    /// <summary>Loads the bundles that the game names for a scene, then opens it. <see cref="History"/> calls it.</summary>
    /// <param name="failed">Runs when the scene will not open; the cause is in the error log.</param>
    internal static void ChangeScene(string scene, Json? param, Action failed)
    {
        try
        {
            CurrentPage?.Send(SystemMessage.LoadingScene, 0);
            if ((BundleLoad[]?)CallHook("OnScene", scene, param) is { Length: > 0 } bundles)
            {
                ProjectUpdateManager.single.LoadBundle(bundles, OnBundlesLoaded, SendProgress, failed);
                return;
            }
            LogTools.Log("empty load scene" + scene);
            Open(null);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"the change to the scene \"{scene}\" failed");
            failed();
        }

        static void SendProgress(float progress) => CurrentPage?.Send(SystemMessage.LoadingScene, progress);

        void OnBundlesLoaded(Bundle? last)
        {
            Localization.Instance.Update();
            LogTools.Log($"list load scene{scene}:{last?.Name}");
            Open(last?.SceneNames.Any() == true ? last : null);
        }

        void Open(Bundle? bundleOfScenes)
        {
            CurrentPage?.Send(SystemMessage.LoadedScene);
            ProjectUpdateManager.single.LoadScene(scene, bundleOfScenes, failed);
        }
    }
}

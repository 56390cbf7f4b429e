namespace Hexmarch;

using Game;
using Game.Defines;
using Hexmarch.Backend;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// The composition root of the shell: gives the lower layers what they need of this one, such as content, texts and
/// managers.
/// </summary>
public static partial class Composition
{
    /// <summary>The managers of the client project, which lies above the shell. The program fills the slot.</summary>
    public static GameManager[] ClientManagers { get; set; } = [];

    /// <summary>The managers of a room host, in place of all of a client's.</summary>
    public static GameManager[] ServerManagers { get; set; } = [];

    public static void Connect()
    {
        if (Directory.Exists(Machine.ContentFolder))
            Resources.AddFolder(Machine.ContentFolder);
        BackendHost.Current = new ShellBackendHost();
        // The players of a ranked match and its room host need the same rules.
        Manager.settings.csVersion = Machine.VersionNumber;
        Texts.Find = key => Localization.Instance.GetLocalValue(key);
        Global.UpperManagers = () =>
            Global.IsServerMode
                ? ServerManagers
                :
                [
                    UpdateQueueManager.single,
                    ProjectUpdateManager.single,
                    .. ClientManagers,
                    GlobalComponentManager.single,
                ];
        PlayGameCore.RoomRuntime = () => Kiv.Halvex.Client.RoomRuntimeAction;
        CacheTools.SaveFailed = SaveWarning.OnFailed;
        GameCoreManager.LoadAsset = Resource.LoadAsset<TextAsset>;
        GameCoreManager.LoadBundle = (names, done) =>
            Project.LoadBundle([.. names.Select(name => new BundleLoad(name))], _ => done(), _ => { });
    }
}

/*
 * Takes a scene's root page through start-up, mostly by handing each step to Project, History or
 * the component manager, and keeps no state of its own. The login check is the one longer path: it
 * fetches the account's platform names and passes them on to a silent login.
 */
namespace Kiv;

using Hexmarch;
using Kiv.Halvex.Logic;

/// <summary>Runs the shell's start-up steps for the root of a scene's UI.</summary>
public sealed class SceneStartUp : ISceneStartUp
{
    public Task Init() => Project.Init(Hexmarch.Engine.Scenes.Current);

    public void AttachGlobalComponents(BasePage page)
    {
        // Only a null answer leads to a component built here, which both the page and the manager
        // must then be given.
        if (GlobalComponentManager.single.GetOrCreate<BaseEventComponent>(page) is not null)
            return;
        var component = new BaseEventComponent(page);
        page.RegisterGlobalComponent(component, component.GetState());
        GlobalComponentManager.single.Register(component);
    }

    /// <summary>
    /// The tuple is evaluated left to right, so InitScene runs before Prev; a null parameter
    /// becomes Json.Missing.
    /// </summary>
    public (Json Parameter, string Previous) EnterScene(string sceneName) =>
        (History.InitScene(sceneName) ?? Json.Missing, History.Prev());

    public void CreateController(BasePage page, string pageProject) =>
        Project.SetPage(page, runtime: true, pageProject);

    public void Flow(Action afterInit) => Project.Flow(afterInit, force: true);

    public void CheckLogin(bool needLogin)
    {
        LogTools.Log($"login: {AuthConnect.IsLogin}, needlogin: {needLogin}");
        if (!needLogin || AuthConnect.IsLogin || Project.Single || Project.IsLocalLogin)
            return;
        // The names are handled through the main thread's queue.
        Project.AuthFlow(
            "",
            _ => AuthConnect.OauthList(ProjectUpdateManager.single.OnMainThread<string[]>(LogInToPlatform))
        );
    }

    /// <summary>Logs in silently to the first platform that both the account and the channel have.</summary>
    private static void LogInToPlatform(string[] boundNames)
    {
        var channel = Project.Channel;
        if (string.IsNullOrEmpty(channel.id))
            return;
        // The account's order decides: with names A and B, and only B's platform in the channel, B
        // is used. Without a social list nothing matches.
        foreach (var name in boundNames)
        {
            if (
                SocialManager.LocalPlatform.TryGetValue(name, out var platform)
                && channel.social?.Contains(platform) == true
            )
            {
                SocialManager.SilenceLogin(platform, null, null);
                return;
            }
        }
    }
}

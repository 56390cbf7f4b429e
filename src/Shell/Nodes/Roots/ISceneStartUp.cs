namespace Kiv;

using Hexmarch;

/// <summary>What the root of a scene's interface needs of the program's start-up, in the order in which it asks.</summary>
public interface ISceneStartUp
{
    /// <summary>Done when the program has started; only the first scene of a run waits.</summary>
    Task Init();

    /// <summary>Attaches the global event component to the page, and makes it in the first scene.</summary>
    void AttachGlobalComponents(BasePage page);

    /// <summary>Notes the scene in the history: the parameter that it was opened with, and the scene before it.</summary>
    (Json Parameter, string Previous) EnterScene(string sceneName);

    /// <summary>Makes the scene's page controller, which registers itself with the page.</summary>
    void CreateController(BasePage page, string pageProject);

    /// <summary>Runs the start-up stages that are still open, then the callback.</summary>
    void Flow(Action afterInit);

    /// <summary>Starts the login when the scene needs a player and nobody is logged in.</summary>
    void CheckLogin(bool needLogin);
}

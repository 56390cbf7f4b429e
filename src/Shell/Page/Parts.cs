namespace Kiv;

using Hexmarch;

/// <summary>
/// The root of a scene's interface: the page's state is laid onto it, and from it the player's actions come back.
/// </summary>
public interface IPageRoot
{
    void SetData(Json data);

    /// <summary>Whatever happens in this tree is told to the page: its clicks, changes and events.</summary>
    void BindEvent(BasePage page);

    /// <summary>
    /// Hands on the means to make parts of the tree refreshable by themselves: a key and what refreshes that part.
    /// </summary>
    void OnRefresh(Action<string, Action> register);
}

/// <summary>The controller of a scene's page.</summary>
public interface NodePage
{
    void OnInit();
    void OnDestroy();
}

/// <summary>A part of a page that owns one object of the page's state.</summary>
public interface NodeComponent
{
    string GetKey();
    void OnInit();
    void OnDestroy();
}

namespace project.core.component;

using Hexmarch;
using Kiv;

/// <summary>
/// A component that stays for the whole run, attached to the page of each scene in turn. A page gets it with the class's <c>Of</c>.
/// </summary>
/// <param name="page">the page of the scene that needs it first</param>
/// <param name="state">what templates show of it, under its key</param>
public abstract class SharedComponent(BasePage page, string key, Json state) : GlobalNodeComponent
{
    public bool IsInitialized { get; private set; }

    protected BasePage Page { get; private set; } = page;
    protected Json State { get; } = state;

    public string GetKey() => key;

    public Json GetState() => State;

    public virtual void OnPage(BasePage page) => Page = page;

    public abstract void OnInit();

    public virtual void OnDestroy() { }

    /// <summary>Ends each constructor, since it binds the component's handlers.</summary>
    protected void Register()
    {
        Page.RegisterGlobalComponent(this, State);
        GlobalComponentManager.single.Register(this);
        IsInitialized = true;
    }
}

namespace Core.Spaces;

using Kiv;
using project.core.page;

/// <summary>The root of the title's interface.</summary>
public sealed class LoginSpace : BaseUISpace
{
    /// <summary>The world behind the title, if it needs starting.</summary>
    public BaseGameSpace? centerGameSpace;

    public override void InitBefore() => _ = new LoginPage(Page);

    public override void Init() => centerGameSpace?.Init();
}

namespace Core.Spaces;

using Kiv;
using project.core.page;

/// <summary>The root of the start-up scene's interface.</summary>
public sealed class ReadySpace : BaseUISpace
{
    public override void InitBefore() => _ = new ReadyPage(Page);
}

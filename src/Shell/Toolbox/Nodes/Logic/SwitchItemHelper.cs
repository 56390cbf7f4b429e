namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>A further button that presses a switch.</summary>
public class SwitchItemHelper : NodeHelper
{
    public SwitchHelper? SwitchHelper;

    protected override void WhenStarted() => SceneObject.GetOrAdd<Button>().clicked.Add(() => SwitchHelper?.Switch());
}

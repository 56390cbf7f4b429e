namespace Flowgrid.Nodes;

using Core.Defines;

/// <summary>
/// Like <see cref="Attack"/>, for a building with several enemies. An exposed barracks may become a tower.
/// </summary>
public sealed class Defense : Attack
{
    /// <summary>The number of neighbours from which a building counts as exposed.</summary>
    public int _num = 4;

    protected override string? NextForm(string key) => key == "watch" ? "bunker" : GrowByItself(key);

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var total = AddValueInput<int>("total");
        var enemies = AddValueInput<int>("ETotal");
        AddValueInput<int>("ZTotal");
        var partners = AddValueInput<int>("PTotal");
        var changeType = AddFlowOutput("ChangeType");
        LevelUp = AddFlowOutput("LevelUp");
        PowerUp = AddFlowOutput("PowerUp");
        Wait = AddFlowOutput("Wait");
        Fight = AddFlowOutput("Fight");
        AddFlowInput(() =>
        {
            var isExposed = partners.Value == 1 && (total.Value >= _num || enemies.Value == 1);
            var canConvert = Agent.brain == 100 && Build.ParentKey == BuildFamily.Train && IsFree(Build);
            var exit = isExposed && canConvert ? changeType : Develop(Build);
            exit.Call();
        });
    }
}

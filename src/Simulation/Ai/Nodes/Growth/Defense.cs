/*
 * Chooses between a change of kind and the growth rules inherited from Attack: Develop picks the
 * exit unless a lonely barracks of a player with brain 100 is free to change.
 */
namespace Flowgrid.Nodes;

using Core;
using Core.Defines;
using Game;
using Game.Basics;
using Game.Defines;
using Hexmarch.Flow;

/// <summary>A building among several enemies: a barracks may better be a tower.</summary>
public sealed class Defense : Attack
{
    /// <summary>So many neighbours are a crowd.</summary>
    public int _num = 4;

    /// <summary>
    /// Skips the overrides of the base classes, so only "watch" is special here.
    /// </summary>
    protected override string? NextForm(string key) => key == "watch" ? "bunker" : GameLogicModule.NextForm(key);

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var total = AddValueInput<int>("total");
        var enemies = AddValueInput<int>("ETotal");
        AddValueInput<int>("ZTotal");
        var partners = AddValueInput<int>("PTotal");
        var changeType = AddFlowOutput("ChangeType");
        // Develop returns these four, and Attack's own registration doesn't run.
        LevelUp = AddFlowOutput("LevelUp");
        PowerUp = AddFlowOutput("PowerUp");
        Wait = AddFlowOutput("Wait");
        Fight = AddFlowOutput("Fight");
        AddFlowInput(() =>
        {
            // With _num = 4, one partner counts as lonely beside three enemies or one, but not
            // beside two.
            var isLonely = partners.Value == 1 && (total.Value >= _num || enemies.Value == 1);
            (
                isLonely && Agent.brain == 100 && Build.ParentKey == BuildFamily.Train && IsFree(Build)
                    ? changeType
                    : Develop(Build)
            ).Call();
        });
    }
}

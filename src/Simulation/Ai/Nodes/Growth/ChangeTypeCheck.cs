/*
 * Maps a building's family to the type it turns into, stores that in _type and fires "Success" if
 * the building can pay for it, otherwise "Fail".
 */
namespace Flowgrid.Nodes;

using Core;
using Core.Defines;
using Game;
using Game.Basics;
using Game.Defines;
using Hexmarch.Flow;

/// <summary>Turns barracks into towers and towers into houses.</summary>
public sealed class ChangeTypeCheck : GrowthNode
{
    /// <summary>Troops that may still be missing.</summary>
    public int _num;

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var success = AddFlowOutput("Success");
        var fail = AddFlowOutput("Fail");
        AddFlowInput(() =>
        {
            var other = Build.ParentKey switch
            {
                BuildFamily.Train => "guard",
                BuildFamily.Tower => "house",
                _ => null,
            };
            // CanPay prices _type, so this must come first. Other families keep the former type
            // and fail.
            _type = other ?? _type;
            (other is not null && CanPay(Build, _num) ? success : fail).Call();
        });
    }
}

namespace Game.Elements;

using Game.Basics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>What a building shows around itself: its range, its vision, its orders, its fire.</summary>
public partial class BuildElement
{
    /// <summary>In cells. Without it, an army or a hero who strikes from afar would be seen too late to send help.</summary>
    private const int SightBeyondRange = 2;

    private (AutoOrder? Order, Vector2Int? MachineTarget) _shownOrders;

    private void RefreshPlugins()
    {
        var sight = State.View + SightBeyondRange;
        _vision.Set(State.GivesVision, State.Cell, sight);
        Keep(ref FogOfWar, nameof(FogOfWar), State.GivesVision)?.radius = sight;

        var range = Keep(ref ShowRange, nameof(ShowRange), State.Family is BuildFamily.Tower or BuildFamily.TeamTower);
        range?.SetSize(State.View);
        range?.SetColor(SideLook.Colour(State.Identity, State.Relation));

        var wasBurning = Damage is not null;
        var fire = Keep(ref Damage, nameof(Damage), State.Status == GameBuildStatus.Damage);
        if (!wasBurning)
            fire?.Open();
        RefreshGuides();
    }

    private void RefreshGuides()
    {
        var order = State.OwnOrder;
        var machineTarget = State.IsSelf ? State.MachineTarget : null;
        if (_shownOrders == (order, machineTarget))
            return;
        _shownOrders = (order, machineTarget);

        var start = Cells.Centre(State.Cell);
        if (Keep(ref ShowGuide, nameof(ShowGuide), order is not null) is { } guide && order is { } given)
        {
            // A template may have a look for each value, or only one for the kind of order.
            guide.SetType($"{given.Type}");
            guide.SetType($"{given.Type}{given.Value}");
            guide.SetPositions(start, Cells.Centre(given.Target));
        }
        Keep(ref TargetGuide, nameof(TargetGuide), machineTarget is not null)
            ?.SetPositions(start, Cells.Centre(machineTarget!.Value));
    }

    private void ShowWaveRoads()
    {
        foreach (var way in State.WaveWays)
        {
            if (ObjectService.single.MakeBase<RoadShow>("AreaRoad") is not { } road)
                return;
            road.SetPath(RoadService.single.GetRoad(way));
            _waveRoads.Add(road);
        }
    }

    private void ClearPlugins()
    {
        ClearPlugin(ref FogOfWar);
        ClearPlugin(ref ShowRange);
        ClearPlugin(ref ShowGuide);
        ClearPlugin(ref TargetGuide);
        ClearPlugin(ref Damage);
        _shownOrders = default;
        foreach (var road in _waveRoads)
            ObjectService.single.DestroyObj(road.SceneObject);
        _waveRoads.Clear();
    }

    /// <summary>Makes or removes a plug-in, and answers it while it is there.</summary>
    private T? Keep<T>(ref T? slot, string name, bool isWanted)
        where T : Component
    {
        if (isWanted)
            SetPlugin(ref slot, name);
        else
            ClearPlugin(ref slot);
        return slot;
    }
}

namespace Fog;

using Hexmarch.Engine;

/// <summary>Reveals the ground around its object. Buildings and units of the local side carry one.</summary>
public class FogOfWar : Component
{
    /// <summary>From the centre of a cell to the centre of the next.</summary>
    private const float CellWidth = 0.866f;

    /// <summary>In cells.</summary>
    public float radius = 2;

    private FogOfWarTeam? _team;

    /// <summary>It reaches over the last cell's far edge, where the fog thickens.</summary>
    public FogOfWarShape Shape => new(SceneObject.Position, new((radius + 1.2f) * CellWidth));

    protected override void WhenShown()
    {
        if (!_team.Exists())
            _team = Scenes.Find<FogOfWarTeam>();
        _team?.Viewers.Add(this);
    }

    protected override void WhenHidden() => _team?.Viewers.Remove(this);
}

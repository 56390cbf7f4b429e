namespace Game.Spaces;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Moves its object along a closed path in a loop: troops, boats, airships and clouds of the menu's stage.
/// </summary>
public sealed class StageWalker : Component
{
    private const float TurnRate = 3;

    private int _leg;
    private float _alongLeg;

    /// <summary>At least two places; from the last one it goes on to the first.</summary>
    public List<Vector3> way = [];
    public float speed = 0.4f;

    /// <summary>The initial distance along the path.</summary>
    public float start;

    /// <summary>The player whose colour it wears; 0 leaves it as it is.</summary>
    public int side;

    /// <summary>It faces where it is going.</summary>
    public bool turns = true;

    protected override void WhenStarted()
    {
        if (side > 0)
            MapModel.Paint(SceneObject, MapModel.MaterialOf(side));
        SceneObject.Find<AnimationPlayer>()?.Play("Walk");
        Advance(start, turn: 1);
    }

    protected override void EachFrame() =>
        Advance(speed * Stage.Clock.Delta, Math.Min(1, TurnRate * Stage.Clock.Delta));

    private void Advance(float distance, float turn)
    {
        _alongLeg += distance;
        while (_alongLeg >= Leg().Length())
        {
            _alongLeg -= Leg().Length();
            _leg = (_leg + 1) % way.Count;
        }
        var heading = Vector3.Normalize(Leg());
        SceneObject.LocalPosition = way[_leg] + heading * _alongLeg;
        if (turns)
        {
            var facing = Vectors.LookRotation(heading with { Y = 0 });
            SceneObject.LocalRotation = Quaternion.Slerp(SceneObject.LocalRotation, facing, turn);
        }
    }

    private Vector3 Leg() => way[(_leg + 1) % way.Count] - way[_leg];
}

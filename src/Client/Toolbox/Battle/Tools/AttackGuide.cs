/*
 * Aims either at a living target, with a line from the caster, or at a place, with a coloured
 * ground marker; _aimsAtPosition tells which. Init, both Set methods and then Target or Position
 * supply what is drawn. The line follows moving ends only as often as OnUpdate is called.
 */
namespace Game.Scripts;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>Shows where a skill is aimed: a line to its target, or a marker on the ground.</summary>
public class AttackGuide : Component
{
    public Ribbon line = null!;

    /// <summary>The markers for the ranges 1 and 2.</summary>
    public SceneObject area1 = null!,
        area2 = null!;
    public Vector3 areaOffset;
    public Colour green,
        blue,
        red;

    private SkillDefine? skill;
    private Cast? self;
    private Life? target;
    private SceneObject? _area;
    private Relation _relation;
    private bool _aimsAtPosition;

    public void Init(Cast caster) => self = caster;

    public void Set(SkillDefine aimed) => skill = aimed;

    public void Set(Relation relation) => _relation = relation;

    public bool HasTarget() => target is not null;

    /// <summary>Whether the aim still holds.</summary>
    public bool Check() => _aimsAtPosition || target?.IsLive() == true;

    public void Target(Life aimed)
    {
        target = aimed;
        _aimsAtPosition = false;
        OnUpdate();
    }

    /// <summary>Only a skill that takes time to prepare announces its place.</summary>
    public void Position(Vector3 point)
    {
        // The pattern also turns away a missing skill, so skill is not null below.
        if (skill is not { readyTime: > 0 })
            return;
        _aimsAtPosition = true;
        if (skill.range is 1 or 2)
        {
            // The old marker goes off before the switch, or going from range 1 to 2 would leave
            // both visible.
            _area?.Active = false;
            _area = skill.range == 1 ? area1 : area2;
        }
        if (_area is null)
            return;
        _area.Position = point + areaOffset;
        _area.Active = true;
        Change(_area);
    }

    public void OnUpdate()
    {
        if (!_aimsAtPosition && self is not null && target is not null)
            line.SetPoints(self.GetPosition(), target.GetPosition());
    }

    public void Change(SceneObject marker)
    {
        // Without a relation the marker keeps the colour it has.
        if (_relation == Relation.None)
            return;
        marker
            .Get<MeshRendererBase>()
            ?.Material.Colour = _relation switch
            {
                Relation.Self => green,
                Relation.Partner => blue,
                _ => red,
            };
    }

    /// <summary>
    /// Caster, skill and relation are kept, so the next aim needs only Target or Position.
    /// </summary>
    public void Clear()
    {
        target = null;
        _aimsAtPosition = false;
        line.Clear();
        _area?.Active = false;
    }
}

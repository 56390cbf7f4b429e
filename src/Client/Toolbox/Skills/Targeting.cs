namespace Kiv;

using System.Numerics;
using global::Core.Defines;

/// <summary>Which targets and positions a skill's row allows in the scene. The simulation has its own rules.</summary>
public static class Targeting
{
    public static bool AllowCast(SkillDefine skill, Cast master, Life target) =>
        skill.targetRelation switch
        {
            TargetRelation.None => true,
            TargetRelation.Self => ReferenceEquals(master, target),
            TargetRelation.Partner => target.GetData() is { } data && master.GetData()?.IsPartner(data) == true,
            TargetRelation.Enemy => target.GetData() is { } data && master.GetData()?.IsEnemy(data) == true,
            _ => false,
        };

    public static bool AllowCast(SkillData skill, EntityData master, EntityData target) =>
        skill.targetRelation switch
        {
            TargetRelation.None => true,
            TargetRelation.Self => master.id == target.id,
            TargetRelation.Partner => master.IsPartner(target),
            TargetRelation.Enemy => master.IsEnemy(target),
            _ => false,
        };

    public static bool AllowStatus(SkillDefine skill, Life? target) =>
        target is not null && target.IsLive() == (skill.targetStatus == TargetStatus.Live);

    /// <summary>Within both the caster's radius and the skill's distance, to two decimals.</summary>
    public static bool AllowRange(SkillDefine skill, Cast cast, Vector3 point)
    {
        var distance = (float)Math.Round(Vector3.Distance(cast.GetPosition(), point), 2);
        return distance <= cast.GetCastRadius() && distance <= skill.distance;
    }

    /// <summary>A new list, the nearest first. Equal distances keep their order.</summary>
    public static List<T> SortObjects<T>(IEnumerable<T> elements, Vector3 position)
        where T : EngineObject => [.. elements.OrderBy(element => Vector3.Distance(element.GetPosition(), position))];
}

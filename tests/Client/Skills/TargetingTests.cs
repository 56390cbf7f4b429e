/*
 * Checks whom a skill may be cast on and how far. Targeting decides the first from entity data,
 * comparing relation, id and identity, and the second from the caster's radius and the skill's
 * distance. One test takes its data from real fighters, to show that their ids differ.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core.Defines;
using Kiv;

public class TargetingTests : SceneTest
{
    [Theory]
    [InlineData(TargetRelation.None, true, true, true)]
    [InlineData(TargetRelation.Self, true, false, false)]
    [InlineData(TargetRelation.Partner, true, true, false)]
    [InlineData(TargetRelation.Enemy, false, false, true)]
    public void ASkillsRelationChoosesItsTargets(TargetRelation relation, params bool[] selfPartnerEnemy)
    {
        // The first entry is also the caster. The second shares its identity and is a partner, the
        // third is an enemy. Partner includes the caster itself.
        EntityData[] targets =
        [
            new() { id = 1, identity = 1 },
            new() { id = 2, identity = 1 },
            new() { id = 3, identity = 2 },
        ];
        var skill = new SkillData { targetRelation = relation };

        Assert.Equal(selfPartnerEnemy, targets.Select(target => Targeting.AllowCast(skill, targets[0], target)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ASelfCastSkillTellsTheEntitiesOfTwoElementsApart(bool isRefreshed)
    {
        var skill = new SkillData { targetRelation = TargetRelation.Self };
        var caster = DataOfElement(slot: 0);
        // Both fighters stand at the same place, so only their data can tell them apart; with
        // equal ids the other one would pass as the caster.
        var other = DataOfElement(slot: 1);

        Assert.True(Targeting.AllowCast(skill, caster, caster));
        Assert.False(Targeting.AllowCast(skill, caster, other));

        EntityData DataOfElement(int slot)
        {
            var fighter = Fighter.At(Vector3.Zero);
            fighter.Init(slot);
            // A refresh writes the entity's data anew and must keep the two distinct.
            if (isRefreshed)
                fighter.RefreshEntityData();
            return ObjectService.EntityWorld.Get<EntityData>(fighter.GetEntity());
        }
    }

    [Theory]
    [InlineData(3, 5, 3.004f, true)]
    [InlineData(3, 5, 3.01f, false)]
    [InlineData(5, 3, 3.004f, true)]
    [InlineData(5, 3, 3.01f, false)]
    public void TheShorterOfRadiusAndDistanceLimitsACast(float radius, int distance, float away, bool isAllowed)
    {
        var caster = Fighter.At(Vector3.Zero);
        caster.CastRadius = radius;

        // The limit is 3 whichever of the two values is the shorter. A small tolerance lies on
        // top: 3.004 is accepted, 3.01 is not.
        Assert.Equal(isAllowed, Targeting.AllowRange(new() { distance = distance }, caster, new(away, 0, 0)));
    }
}

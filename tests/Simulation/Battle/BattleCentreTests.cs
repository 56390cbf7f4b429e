/*
 * Drives whole battles through the Arena helper and compares its log of casts, hits, damage and
 * buff events with exact times. Units are added first, then Run advances the clock in frames of
 * 200 ms and asks a callback for the commands of each frame. Other tests skip the commands and
 * call the arena's Center directly. The last test concerns the static buff look-up in BuffCenter,
 * which arenas share, so the life of one arena can touch another.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Core.Basics;
using global::Core.Defines;

public class BattleCentreTests
{
    [Fact]
    public void AnArrowHitsEachTargetAfterItsFlightAndItsPoisonTicksAndExpires()
    {
        var arena = new Arena();
        arena.Add("archer", 0, 0, side: 1);
        arena.Add("near", 0, 3, side: 2);
        var far = arena.Add("far", 3, 4, side: 2);
        var weak = arena.Add("weak", 6, 8, side: 2, health: 6);
        // The distances 3, 5 and 10 give 1.1, 1.5 and 2.5 s, which round up to 1200, 1600 and 2600
        // ms after the cast at 200. Poison first ticks 1 s after the hit. The hit on weak is cut
        // to its 6 health, and no tick for it follows.
        arena.Run(3200, frame => frame is 1 or 2 ? [new object?[] { "archer", Arena.Arrow, null }] : []);

        // The second shot is on cooldown. A hit takes 0.5 s to cast and 1 s per 5 cells, rounded up to whole frames.
        Assert.Equal(
            [
                "200 archer casts 11 at near,far,weak",
                "1400 near SubHealth 10",
                "1400 near health",
                "1400 near loses 10 by archer",
                "1400 near buffAbility",
                "1800 far SubHealth 10",
                "1800 far health",
                "1800 far loses 10 by archer",
                "1800 far buffAbility",
                "2400 near SubHealth 4",
                "2400 near health",
                "2400 near loses 4 by near",
                "2400 near buffAbility",
                "2800 weak SubHealth 6",
                "2800 weak health",
                "2800 weak loses 6 by archer",
                "2800 weak buffAbility",
                "2800 far SubHealth 4",
                "2800 far health",
                "2800 far loses 4 by far",
                "2800 far buffAbility",
            ],
            arena.Log
        );
        // One hit of 10 and one tick of 4 leave 86 of 100.
        Assert.Equal((86, 0), (far.BattleProp.Health, weak.BattleProp.Health));

        // Run takes an end time on the arena's clock, not a duration, so this continues the same
        // battle up to 6000.
        arena.Run(6000);
        // Poison ends 3 s after the hit. At that moment the buff is only removed, without a third
        // tick, so far takes 4 twice, at 2800 and 3800.
        Assert.Equal(["4400 near buffAbility", "4800 far buffAbility"], arena.Log[^2..]);
        Assert.Empty(far.AbilityProp.BuffAbilityExtend.List);
        Assert.Equal(100 - 10 - 2 * 4, far.BattleProp.Health);
    }

    [Theory]
    [InlineData((int)SkillPlan.Shoot, 5, 0.5f, 1600)]
    [InlineData((int)SkillPlan.Shoot, 0, 0.5f, 600)]
    [InlineData((int)SkillPlan.Laser, 5, 0.4f, 400)]
    [InlineData((int)SkillPlan.Laser, 5, float.PositiveInfinity, 0)]
    // Unknown plans whose low byte equals Shoot have no flight either.
    [InlineData(256, 5, 0f, 0)]
    [InlineData(-256, 5, 0f, 0)]
    public void OnlyProjectilesAddTheirFlightToTheCastTime(int plan, int speed, float castTime, int delay)
    {
        // The points are 5 apart. At speed 5 that adds 1000 ms to the 500 ms cast, and 1500 rounds
        // up to 1600. Speed 0 adds no flight, leaving 500, which becomes 600; an infinite cast
        // time gives 0.
        var skill = new SkillDefine
        {
            skillPlan = plan,
            speed = speed,
            castTime = castTime,
        };

        Assert.Equal(delay, new CenterModule().CalcDirectDelay(skill, new(0, 0), new(3, 4)));
    }

    [Fact]
    public void AnAttackBuffRaisesDamageUntilItExpires()
    {
        var arena = new Arena();
        arena.Add("a", 0, 0, side: 1);
        var b = arena.Add("b", 1, 0, side: 2);
        // Frame 1 is 200 ms. The first hit gives b the buff, so its answer at 400 does 15 instead
        // of 10. By frame 13, at 2600, the buff is gone and the damage is 10 again.
        object?[] Hit(string who, string whom) => [new object?[] { who, Arena.Laser, whom }];
        // The laser also gives its target the attack buff.
        arena.Run(
            3000,
            frame =>
                frame switch
                {
                    1 => Hit("a", "b"),
                    2 or 13 => Hit("b", "a"),
                    _ => [],
                }
        );
        Assert.Equal(
            ["200 a casts 12 at b", "400 b casts 12 at a", "2600 b casts 12 at a"],
            arena.Log.Where(line => line.Contains("casts"))
        );
        Assert.Equal(
            ["200 b SubHealth 10", "400 a SubHealth 15", "2600 a SubHealth 10"],
            arena.Log.Where(line => line.Contains("SubHealth"))
        );
        // The base attack is still 10, so the buff left no lasting change.
        Assert.Equal(10, b.AbilityProp.Attr.Attack);
    }

    [Fact]
    public void ATrapPoisonsTroopsThatEnterUntilItExpires()
    {
        // The clock is moved to 200 first, so that the end at 1200 shows a lifetime of 1000
        // counted from the placing and not from zero.
        var arena = new Arena().Run(200);
        var hunter = arena.Add("hunter", 0, 0, side: 1);
        var prey = arena.Add("prey", 5, 0, side: 2);
        arena.Center.ExecuteDirect(arena.Direct(Arena.Trap), hunter, new Node(new(4, 0)), null);
        var trap = Assert.Single(arena.Areas);
        Assert.Equal(
            (new Vector2Int(4, 0), 1, 1, 0b101, 1200),
            (trap.GetPosition(), trap.GetIdentity(), trap.GetAccountId(), trap.LogicMode, (int)trap.EndTime)
        );

        // The prey stands one cell beside the trap, and the touch is reported by hand, so this
        // checks the effect of entering and not its detection.
        arena.Center.TouchArea(trap, prey);
        Assert.True(prey.AbilityProp.BuffAbilityExtend.Has(Arena.Poison));
        // The trap is still there at 1000 and gone once the frame at 1200, its exact end time, has
        // run.
        arena.Run(1000);
        Assert.Single(arena.Areas);
        arena.Run(1200);
        Assert.Empty(arena.Areas);
    }

    [Fact]
    public void ACustomDirectOnlyAffectsValidTargets()
    {
        var arena = new Arena();
        var singer = arena.Add("singer", 0, 0, side: 1);
        var friend = arena.Add("friend", 1, 0, side: 1);
        var foe = arena.Add("foe", 2, 0, side: 2);
        // No frame has run, so the log shows time 0. The call for foe leaves no entry, because foe
        // is on another side.
        foreach (var listener in new[] { friend, foe })
            arena.Center.ExecuteDirect(Arena.Praise, singer, listener, null);
        Assert.Equal(["0 singer praise=loud at friend"], arena.Log);
    }

    [Fact]
    public void AnAreaOpensAndClosesOnItsCycle()
    {
        var arena = new Arena();
        // The first opening comes in the first frame without any wait. Each later one follows the
        // last closing by 1000, so a full cycle takes 1400: 200, 1600, 3000.
        arena.Areas.Add(new("gate") { OpenWaitTime = 1000, OpenSustainedTime = 400 });
        arena.Run(3500);
        Assert.Equal(
            [
                "200 gate OnOpen",
                "600 gate OnClose",
                "1600 gate OnOpen",
                "2000 gate OnClose",
                "3000 gate OnOpen",
                "3400 gate OnClose",
            ],
            arena.Log
        );
    }

    [Fact]
    public void TwoPeersFightTheSameBattle()
    {
        Arena Fight(int frames)
        {
            var arena = new Arena(seed: 77);
            for (var i = 0; i < 12; i++)
                arena.Add($"{i}", i * 3 % 7, i * 5 % 11, side: 1 + i % 3, health: 500000);
            // Each fight has its own generator with the same seed. The spread draws all commands
            // of a frame at once, in a fixed order, so both arenas receive identical input. A
            // generator shared by the two would give them different battles.
            var random = new SeededRandom(1);
            return arena.Run(
                frames * 200,
                _ =>
                    [
                        .. Enumerable
                            .Range(0, random.Next(4))
                            .Select(_ =>
                                new object?[]
                                {
                                    $"{random.Next(12)}",
                                    Arena.Arrow + random.Next(3),
                                    $"{random.Next(12)}",
                                }
                            ),
                    ]
            );
        }
        var one = Fight(2000);
        var other = Fight(2000);
        Assert.Equal(one.Hash(), other.Hash());
        Assert.Equal(one.Log, other.Log);
        // Equal hashes would prove little if nobody had fought, so at least one living unit must
        // have lost over 1000 health.
        Assert.Contains(one.Units, unit => unit.BattleProp.Health is > 0 and < 499000);
    }

    [Fact]
    public void EndingOneMatchKeepsTheBuffLookUpOfOthers()
    {
        var first = new Arena();
        var second = new Arena();
        // Buffs granted by abilities have no row attached, so it is looked up.
        int Rage(Arena arena)
        {
            var unit = arena.Add("a", 0, 0, side: 1);
            // MakeBuff gets only the number of the buff. UpdateEffect has to find its definition
            // through the static look-up before the attack bonus of 5 can appear.
            unit.AbilityProp.BuffAbilityExtend.Replace([BuffCenter.MakeBuff(Arena.Rage, unit)]);
            unit.AbilityProp.BuffAbilityExtend.UpdateEffect();
            return unit.AbilityProp.AttrAbilityExtend["attack"];
        }
        // The first arena ends while the second, created after it, is still in use.
        first.End();
        Assert.Equal(5, Rage(second));
        Assert.Equal(Arena.Rage, BuffCenter.GetBuffDefine!(Arena.Rage)!.Id);
        // Here the newest arena ends, the reverse order of the case above, and the older one must
        // still find its buffs.
        var third = new Arena();
        third.End();
        Assert.Equal(5, Rage(second));
    }
}

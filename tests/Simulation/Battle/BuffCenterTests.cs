/*
 * Tests how a BuffCenter decides which buffs stay, which of several duplicates is active, and
 * which directs the remaining buffs grant. Info builds a buff with its definition row already
 * attached, so these tests need no look-up by number. Add applies the group and level rules,
 * whereas writing to List directly passes them by and needs UpdateEffect afterwards.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Core.Basics;
using global::Core.Defines;

public class BuffCenterTests
{
    private static readonly Unit Bearer = new();

    private static BuffInfo Info(int id, int define, int level, int start, int end) =>
        BuffCenter.MakeBuff(id, Bearer) with
        {
            StartTime = start,
            Time = end,
            Buff = new()
            {
                Id = id,
                define = define,
                defineLevel = level,
            },
        };

    [Theory]
    // first buff: id, group, level; second: the same; who stays
    [InlineData(1, 5, 2, 2, 5, 1, "1")]
    [InlineData(1, 5, 1, 2, 5, 2, "2")]
    [InlineData(1, 5, 1, 2, 6, 1, "1,2")]
    [InlineData(1, 0, 2, 1, 0, 1, "1")]
    [InlineData(1, 0, 1, 2, 0, 9, "1,2")]
    public void TheHigherLevelOfAGroupWinsAndKeepsTheStartTime(
        int id,
        int group,
        int level,
        int id2,
        int group2,
        int level2,
        string stays
    )
    {
        // Within a group the higher level stays. When the second buff wins it keeps the start of
        // the first, 100, but brings its own end, 1300. Group 0 means no group, so there even
        // level 9 replaces nothing.
        var buffs = new BuffCenter();
        buffs.Add(Info(id, group, level, 100, 900));
        buffs.Add(Info(id2, group2, level2, 300, 1300));
        Assert.Equal(stays, string.Join(',', buffs.GetBuffIds()));
        Assert.Equal(100, buffs.List[0].StartTime);
        Assert.Equal(stays == "2" ? 1300 : 900, buffs.List[0].Time);
    }

    [Theory]
    [InlineData(5000, 3000, 5000)]
    [InlineData(3000, 5000, 5000)]
    [InlineData(5000, 0, 0)]
    [InlineData(0, 5000, 5000)]
    public void OfDuplicateBuffsTheLongerOneIsActive(int first, int second, int holds)
    {
        var buffs = new BuffCenter();
        // Add is bypassed so that two entries with the same id can stand side by side.
        buffs.List.AddRange([Info(1, 0, 0, 1, first), Info(1, 0, 0, 2, second)]);
        buffs.UpdateEffect();
        // The later end wins between two set times. If one of them is 0, the second entry is
        // active.
        Assert.Equal(holds, buffs.Valid[1].Time);
    }

    [Fact]
    public void BuffsGrantDirectsAndOnlyTheHighestLevelCounts()
    {
        var defines = new DefineModule();
        (int Id, int Group, int Level)[] rows = [(8, 7, 1), (9, 0, 0), (7, 7, 2), (6, 7, 2)];
        defines.Register(
            rows.Select(row => (object?)new object?[] { row.Id, row.Group, row.Level }).ToArray(),
            row => new DirectDefine
            {
                Id = (int)row[0]!,
                Define = (int)row[1]!,
                DefineLevel = (int)row[2]!,
            }
        );
        var ability = new AbilityProp(Bearer, defines);
        BuffInfo Lends(int id, params int[] directs)
        {
            var info = Info(id, 0, 0, 1, 0);
            info.Buff!.DependEffect.DirectIds.AddRange(directs);
            return info;
        }
        ability.BuffAbilityExtend.Add(Lends(1, 8, 9));
        ability.BuffAbilityExtend.Add(Lends(2, 7, 8, 6, 404));
        // Each direct is listed once, in the order first granted, even 404, which has no
        // definition.
        Assert.Equal([8, 9, 7, 6, 404], ability.DirectIdsExtend!);
        ability.UpdateDirectIds(null);
        // In group 7 level 2 beats the level 1 of direct 8, and of the equal 7 and 6 the first
        // stays. Direct 9 has no group and is kept; 404 is dropped.
        Assert.Equal([9, 7], ability.DirectIds);

        // Replace removes only the buffs granted by abilities.
        ability.BuffAbilityExtend.Replace([BuffCenter.MakeBuff(3, Bearer)]);
        ability.BuffAbilityExtend.Replace([]);
        Assert.Equal([1, 2], ability.BuffAbilityExtend.List.Select(info => info.BuffId));
    }
}

/*
 * Runs small hand-built rule groups through AttrModule and checks what each group type yields:
 * triggers, a transformed skill or attribute changes. Logic writes one rule as a raw row, Rules
 * registers such rows as group 1 on a fresh module, and Context supplies the battle objects.
 * Execute then needs an event with the group's number and a context taken from the same module.
 * Rules answer through numbered variables: 0 carries the value, while the effect of 1 depends on
 * the group type.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Core.Basics;
using global::Core.Defines;

public class AttrRuleTests
{
    private const int Equal = (int)AttrComputeAction.Equal;
    private const int Value = (int)AttrComputeTarget.Value;

    /// <summary>Sets variables by number when the condition holds.</summary>
    private static object?[] Logic(object[] param, object?[]? condition, params (int Var, int Value)[] sets) =>
        [
            param,
            condition is null ? null : new object?[] { condition },
            sets.Select(set => (object?)new object?[] { set.Var, Equal, Value, set.Value }).ToArray(),
        ];

    private static AttrModule Rules(byte type, params object?[][] logics)
    {
        var rules = new AttrModule();
        rules.OnInit();
        var group = new AttrGroupDefine();
        group.FromData([1, type, 3, logics]);
        rules.RegisterGroup(group);
        return rules;
    }

    private static AttrContext Context(AttrModule rules, bool second = true, object? result = null)
    {
        var context = rules.GetContext();
        context.First = new BattleObject(new Unit());
        context.Second = second ? new BattleObject(new Unit()) : null;
        context.Result = result;
        return context;
    }

    [Fact]
    public void TriggersFireInOrderUntilOneStopsTheGroup()
    {
        // Parameter 2 aims a trigger at Second, an empty list at First. The second rule sets
        // variable 1, which stops the group before 13.
        object?[][] logics = [Logic([], null, (0, 11)), Logic([2], null, (0, 12), (1, 1)), Logic([], null, (0, 13))];
        var rules = Rules(1, logics);
        Assert.Equal(
            [new(AttrTarget.First, 11, 0), new(AttrTarget.Second, 12, 0)],
            rules.Execute(new AttrEventRuntime(1, []), Context(rules)).Triggers
        );
        // Without a second object nothing fires, not even 11, which is aimed at First.
        Assert.Empty(rules.Execute(new AttrEventRuntime(1, []), Context(rules, second: false)).Triggers);
        Assert.Empty(rules.Execute(new AttrEventRuntime(404, []), Context(rules)).Triggers);

        // Type 3 reads the same rows differently: all three fire at Second, and variable 1 stops
        // nothing.
        var schedule = Rules(3, logics);
        Assert.Equal(
            [new(AttrTarget.Second, 11, 0), new(AttrTarget.Second, 12, 0), new(AttrTarget.Second, 13, 0)],
            schedule.Execute(new AttrEventRuntime(1, []), Context(schedule)).Triggers
        );
    }

    [Fact]
    public void TheFirstRuleThatHoldsTransformsTheSkill()
    {
        // Variable 2 is 0 at first and carries over to the next rule.
        object?[] Is(int value) => [(int)AttrConditionTarget.Var, 2, (int)AttrConditionCompute.EQUAL, value];
        // The first rule fails, the second holds but sets only variable 2, so the search goes on;
        // the third now sees 1 and yields 22 before 23 is reached.
        var rules = Rules(
            0,
            Logic([], Is(1), (0, 21)),
            Logic([], Is(0), (2, 1)),
            Logic([], Is(1), (0, 22)),
            Logic([], null, (0, 23))
        );
        Assert.Equal(
            22,
            rules.Execute(new AttrEventRuntime(1, []), Context(rules, second: false, result: 5)).TransformedSkill
        );
        Assert.Null(
            rules.Execute(new AttrEventRuntime(1, []), Context(rules, second: false, result: true)).TransformedSkill
        );
    }

    [Fact]
    public void AnUnrecordedChangeIsReusedWithItsSpecialList()
    {
        int type = (int)ChangeType.AddAttr;
        int unknown = 77;
        // The unknown type 77 records no change, but its special entry 4 stays and is joined by 5.
        // The last rule sets nothing, so 31 and 9 come from the variables left by the second.
        var rules = Rules(
            2,
            Logic([1, unknown, 4], null, (0, 30)),
            Logic([1, type, 5], null, (0, 31), (1, 9)),
            Logic([0, type, 6], null),
            Logic([2, type, 0, 1], null)
        );
        var context = Context(rules, result: true);
        context.IsSwitch = true;
        var changes = rules.Execute(new AttrEventRuntime(1, []), context).Changes;
        Assert.Equal(
            [(AttrTarget.First, ChangeMode.BB, 31, 9), (AttrTarget.Second, ChangeMode.BA, 31, 9)],
            changes.Select(info => (info.Target, info.Mode, info.Change.value, info.Change.index))
        );
        Assert.Equal([4, 5], changes[0].Change.specialList);
        Assert.Empty(changes[1].Change.specialList);
    }
}

/*
 * Checks how DefineModule turns MessagePack tables into definitions, and how those definitions
 * behave once loaded. Most tests call Tables, which starts a new module, loads the shared
 * attributes and then the tables of the test, so no test sees the rows of another. Node and Build
 * supply complete rows in which a test varies only the columns it is about. Columns are found by
 * position, so inserting one shifts the meaning of those after it.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Core.Defines;
using MessagePack;

public class DefineModuleTests
{
    /// <summary>
    /// Attributes are addressed by id, by key or by index in this list: attack is id 7 and index 0.
    /// The second row has no key and is reached as "8". The last column is the default, 30 for
    /// attack.
    /// </summary>
    private static readonly object?[] Attributes =
    [
        new object?[] { 7, 2, "attack", false, true, 30 },
        new object?[] { 8, 2, "", false, false, 5 },
        new object?[] { 9, 2, "speed", false, true, 0 },
    ];

    /// <summary>
    /// OnInit has to run before the first table is loaded. The attributes go in before the tables
    /// of the test, whose levels and effects refer to them.
    /// </summary>
    private static DefineModule Tables(params (string Name, object?[] Rows)[] tables)
    {
        var module = new DefineModule();
        module.OnInit();
        module.LoadResource("attr.bytes", MessagePackSerializer.Serialize(Attributes));
        foreach (var (name, rows) in tables)
            module.LoadResource(name, MessagePackSerializer.Serialize(rows));
        return module;
    }

    /// <summary>
    /// A null type is replaced by 1, so this helper cannot produce a row without a type.
    /// </summary>
    private static object?[] Node(int id, string? key, object? type = null) =>
        [id, key, type ?? 1, 0, null, 0, null, null, null, null];

    private static object?[] Build(object? levels, params object?[] rest)
    {
        object?[] row =
        [
            3,
            "house",
            1,
            0,
            0,
            0,
            true,
            levels,
            null,
            null,
            null,
            0,
            Array.Empty<object>(),
            0,
            null,
            "house",
            1,
            "never read",
            0,
        ];
        return [.. row, .. rest];
    }

    [Fact]
    public void RowsAreFoundByIdAndKeyAndTheFirstDuplicateWins()
    {
        // The null row is skipped and the null key becomes an empty one, which leaves four nodes.
        // Id 1 and the key "tree" each occur twice: Get returns the first row for both.
        var module = Tables(("node", [Node(1, "tree"), null, Node(1, "rock"), Node(2, "tree"), Node(4, null)]));

        Assert.Equal(["tree", "rock", "tree", ""], module.GetAll<NodeDefine>().Select(node => node.Key));
        Assert.Equal("tree", module.Get<NodeDefine>(1)!.Key);
        Assert.Equal(1, module.Get<NodeDefine>("tree")!.Id);
        Assert.Equal(4, module.Get<NodeDefine>("")!.Id);
        Assert.False(module.Has<NodeDefine>(3));
        Assert.Null(module.Get<UnitDefine>(1));
        // In the target maps the last duplicate wins.
        Assert.Equal(2, module.ResolveKeyToId(DefineType.NodeByte, "tree"));
        // A key that is not in the table of the given kind resolves to 0, not to an error.
        Assert.Equal(0, module.ResolveKeyToId(DefineType.BuildByte, "tree"));
        Assert.Equal("rock", module.TargetKeyMap[DefineType.NodeByte][1]);
    }

    [Fact]
    public void AnInvalidRowNamesItsColumnAndLeavesTheTableUnchanged()
    {
        var module = Tables(("node", [Node(1, "tree")]));
        // Row 0 is valid, yet it must not be stored either: a table is taken whole or not at all.
        // The message counts rows and columns from 0, so the type is column 2.
        var error = Assert.Throws<FormatException>(() =>
            module.Register<NodeDefine>([Node(5, "new"), Node(6, "bad", type: 300)])
        );
        Assert.Equal("NodeDefine, row 1: column 2: 300 is not a number from 0 to 255", error.Message);
        Assert.Equal("tree", Assert.Single(module.GetAll<NodeDefine>()).Key);
        Assert.Null(module.Get<NodeDefine>(5));
    }

    [Fact]
    public void AnEmptyOrMissingTableIsLoggedAndLoadingContinues()
    {
        using var log = PlatformLog.Capture();
        var module = new DefineModule();
        module.LoadResource("node", null);
        module.LoadResource("unit", MessagePackSerializer.Serialize(Array.Empty<object>()));
        module.LoadResource(
            "relationGroup",
            MessagePackSerializer.Serialize<object?[]>([new object?[] { true, "a", null, null, "t" }])
        );
        // A missing table reports -1 for both numbers. An empty one is a single byte with 0 rows.
        // The table with one row is logged as well.
        Assert.Equal(
            [
                "[DefineLoad] node: 数据异常 size=-1 rows=-1",
                "[DefineLoad] unit: 数据异常 size=1 rows=0",
                "[DefineLoad] relationGroup: 数据异常 size=9 rows=1",
            ],
            log.Texts
        );
        // The row that was logged is still loaded, and its id of true is read as 1.
        Assert.True(module.Has<RelationGroupDefine>(1));
        Errors.Expect("数据异常");
    }

    [Fact]
    public void NewStoresGetTheDefaultsWhichMergeDoesNotCarry()
    {
        var module = Tables();
        // Row "8" sits at index 1 whether it is asked for by text or by number. An unknown key, or
        // an index past the last attribute, gives -1.
        Assert.Equal(
            (1, 1, -1, -1),
            (module.AttrIndex("8"), module.AttrIndex(8), module.AttrIndex("health"), module.AttrId(3))
        );

        var store = module.CreateAttr([8, 4]);
        // The pair 8, 4 replaces the default of 5, while attack keeps its default of 30.
        Assert.Equal((30, 4, 0), (store["attack"], store["8"], store["speed"]));
        var other = module.CreateAttr();
        other["speed"] = 150;
        other.Merge(store);
        // Attack stays 30 and does not become 60, because the default in the merged store is not
        // added again. Object lists ids and values in turn.
        Assert.Equal([7, 30, 8, 4, 9, 150], other.Object());
        other.CopyFrom([1, 2, 3, 4, 5]);
        // This dictionary is keyed by index, not by id. It still holds the values set and merged
        // before, which CopyFrom does not touch.
        Assert.Equal(new Dictionary<int, int> { [2] = 150, [1] = 4 }, other.ToDictionary());
        other.Set(5, 1);
        // CopyFrom took only as many values as there are attributes, 1 2 3, and dropped 4 and 5.
        // Setting index 5 then extends the array and fills the gap with zeros.
        Assert.Equal([1, 2, 3, 0, 0, 1], other.ToArray());
    }

    [Fact]
    public void AChangeReadsWhatItHasWritten()
    {
        var change = new Change
        {
            type = ChangeType.SubHealth,
            specialList = [3, 4],
            value = 12,
            values = [5, 7],
        };
        // The strict comparison goes through the members by value, so a field lost on the way out
        // or back fails the test.
        Assert.Equivalent(change, Change.Parse(change.Object()), strict: true);
    }

    [Fact]
    public void ALevelWithoutEffectColumnHasAnEmptyEffectAndAnEmptyView()
    {
        // These 14 columns end just before the effect, which the second case below appends as
        // column 14.
        object?[] level = [null, true, 2, 3000, 0, 0, 1, null, null, null, null, null, null, null];
        // Only the first two entries count: 12 is added to attack, and the text "5" is read as
        // direct 5. The buff has no third element and the attribute "?" is unknown, so both are
        // passed over without an error.
        object?[] effect =
        [
            new object?[] { "attr", 7, 12 },
            new object?[] { "direct", "5", 0 },
            new object?[] { "buff", 1 },
            new object?[] { "attr", "?", 1 },
        ];
        BuildDefine Load(object? levels) => Tables(("build", [Build(levels)])).Get<BuildDefine>("house")!;

        var plain = Load(new object[] { level }).Levels[0];
        var own = Load(new object[] { (object?[])[.. level, effect] }).Levels[0];
        // Without the column, Attr shows 0 although the effect still carries the default of 30.
        // With it, both show 30 + 12 = 42.
        Assert.Equal((0, 30), (plain.Attr.Attack, plain.Effect.Attrs["attack"]));
        Assert.Equal((42, 42), (own.Attr.Attack, own.Effect.Attrs["attack"]));
        Assert.Equal([5], own.Effect.DirectIds);
        Assert.Empty(own.Effect.BuffIds);
        // An empty list of levels still yields one level, number 0, while null in that column is
        // refused.
        Assert.Equal(0, Assert.Single(Load(Array.Empty<object>()).Levels).Level);
        Assert.Throws<FormatException>(() => Load(null));
    }

    /// <summary>
    /// Mask 0 sets no limit. Mask 4 accepts the same group or the same identity, so group 0 with
    /// identity 1 passes. Mask 8 accepts group 2 but not the partner in group 1. Mask 1 accepts the
    /// target with group 0 and identity 0, and refuses side 2.
    /// </summary>
    [Theory]
    // mask, target group, target identity, passes for a user of group 1 and identity 1
    [InlineData(0, 2, 2, true)]
    [InlineData(4, 1, 2, true)]
    [InlineData(4, 0, 1, true)]
    [InlineData(4, 2, 2, false)]
    [InlineData(8, 2, 2, true)]
    [InlineData(8, 1, 2, false)]
    [InlineData(1, 0, 0, true)]
    [InlineData(1, 2, 2, false)]
    [InlineData(2, 1, 1, false)]
    public void ADirectTargetsTheSidesInItsMask(int mask, int group, int identity, bool passes) =>
        Assert.Equal(
            passes,
            new DirectDefine { TargetIdentity = (TargetIdentityDefine)mask }.ValidIdentity(1, group, 1, identity)
        );

    [Fact]
    public void DirectsResolveTargetKeysInTheirOwnTables()
    {
        // The id is followed by 24 empty columns, which puts the targets in column 25. Each target
        // pairs a kind with a list of ids, and null in place of the list accepts every key of that
        // kind.
        object?[] direct =
        [
            1,
            .. new object?[24],
            new object?[] { new object?[] { 5, new object[] { 3 } }, new object?[] { 6, null } },
        ];
        direct[13] = (int)DirectMode.Transmit;
        var replay = Tables(("build", [Build(Array.Empty<object>())]), ("direct", [direct]));
        // The second module has no buildings. If the direct looked up its target in the tables
        // loaded last, id 3 would no longer lead to "house".
        Tables(); // another match starts later, with other tables

        var loaded = replay.Get<DirectDefine>(1)!;
        Assert.True(loaded.ValidTarget(DefineType.BuildByte, "house"));
        Assert.False(loaded.ValidTarget(DefineType.BuildByte, "tower"));
        Assert.True(loaded.ValidTarget(DefineType.UnitByte, "anything"));
        // A kind that is not among the targets is refused.
        Assert.False(loaded.ValidTargetType(DefineType.AreaByte));
    }
}

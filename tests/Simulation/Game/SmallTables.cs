/*
 * Builds the rows of a small set of game tables by hand, as plain object arrays, and registers
 * them with a GameDefineModule. Fill is the entry point and calls one helper for each kind of row.
 * Most cells go through Row, which looks up the column of a member by reflection, while a few are
 * written by a column number. Rows refer to each other by id and to attributes by their place in
 * Attributes, so changing an id or that order affects other rows.
 */
namespace Hexmarch.Tests;

using System.Reflection;
using global::Core.Defines;
using global::Game.Defines;

/// <summary>The few rows that a <see cref="Match"/> plays with when it does not load the game's content.</summary>
internal static class SmallTables
{
    /// <summary>
    /// These two are constants because ColumnOf uses them as switch patterns.
    /// </summary>
    private const string Id = nameof(DefineBase.Id);
    private const string Key = nameof(DefineBase.Key);

    /// <summary>Longer than any row: a column that is not named stays empty.</summary>
    private const int RowLength = 26;

    /// <summary>The tables' attributes. An attribute's id is its 1-based position.</summary>
    private static readonly string[] Attributes =
    [
        "health",
        "allHealth",
        "maxHealth",
        "attack",
        "defense",
        "speed",
        "view",
        "shieldHealth",
        "allShieldHealth",
        "groupHealth",
        "recoveryValue",
        "machineType",
        "fixedLevel",
        "aloneOne",
        "bindGroup",
        "need",
        "boss",
        "voluntary",
    ];

    public static void Fill(GameDefineModule tables)
    {
        tables.SetAttrs([.. Attributes.Select(AttributeRow)]);
        // Family and level set what a building can become: a hall (base 1) leads to a castle (base
        // 2), and a camp (train 1) to barracks (train 2).
        tables.Register<BuildDefine>([
            Building(
                1,
                "house",
                family: "house",
                level: 1,
                ("allHealth", 100),
                ("attack", 3),
                ("defense", 2),
                ("recoveryValue", 5)
            ),
            Building(2, "hall", family: "base", level: 1, ("allHealth", 200)),
            Building(3, "castle", family: "base", level: 2, ("allHealth", 300)),
            Building(4, "camp", family: "train", level: 1, ("allHealth", 120)),
            Building(5, "barracks", family: "train", level: 2, ("allHealth", 160)),
            Building(6, "tower", family: "tower", level: 1, ("allHealth", 50), ("allShieldHealth", 20)),
            Building(7, "yard", family: "machine", level: 1, ("machineType", 1)),
            Building(8, "stone", family: "custom", level: 1, ("allHealth", 10)),
            Building(9, "shrine", family: "house", level: 1, ("allHealth", 10), ("aloneOne", 1), ("bindGroup", 1)),
        ]);
        tables.Register<UnitDefine>([Soldier()]);
        // One row with one cell, which pairs the name with its list of values.
        tables.Register<Config>([List([List("game_xp", List(100, 250))])]);
        tables.Register<Card>([CardRow(1), CardRow(2), CardRow(3)]);
        tables.Register<AttrGroupDefine>([Hit()]);
        tables.Register<SkillDefine>([Volley()]);
        tables.Register<BuffDefine>([Rage()]);
        // The first fires the volley alone, the second also applies buff 1.
        tables.Register<DirectDefine>([Direct(1, buffId: 0), Direct(2, buffId: 1)]);
        tables.Register<DefineItemTemplate>([
            Row<DefineItemTemplate>(
                (Id, 1),
                (Key, "rocks"),
                (nameof(DefineItemTemplate.ItemId), 1),
                (nameof(DefineItemTemplate.Health), 30)
            ),
        ]);
        tables.Register<ItemDefine>([Row<ItemDefine>((Id, 1), (Key, "bigRock"), (nameof(ItemDefine.Type), 1))]);
    }

    private static object?[] AttributeRow(string key)
    {
        const int type = (int)AttrInfoType.NUMBER;
        const bool isData = false;
        const bool isBattle = true;
        // No row in these tables sets a speed, so without this default it would be 0 for
        // everything.
        var defaultValue = key == "speed" ? 1500 : 0;
        return [AttributeId(key), type, key, isData, isBattle, defaultValue];
    }

    private static object?[] Building(int id, string key, string family, int level, params (string, int)[] values)
    {
        // Goes into the second level only. A tower thus has the recover times 0 and 5000, and the
        // other buildings have 0 and 0.
        var repairTime = family == "tower" ? 5000 : 0;
        return Row<BuildDefine>(
            (Id, id),
            (Key, key),
            (nameof(BuildDefine.Type), 1),
            (nameof(BuildDefine.CanDestroy), true),
            (nameof(BuildDefine.Levels), List(Level(recoverTime: 0), Level(repairTime))),
            (nameof(BuildDefine.Name), $"name of {key}"),
            (nameof(BuildDefine.Modes), List()),
            (nameof(BuildDefine.ParentKey), family),
            (nameof(BuildDefine.ParentLevel), level)
        );

        // Both levels of a building carry the same attribute values and differ at most in their
        // recover time.
        object?[] Level(int recoverTime) =>
            Row<BuildLevel>(
                (nameof(BuildLevel.CanDefense), true),
                (nameof(BuildLevel.RecoverTime), recoverTime),
                (nameof(BuildLevel.BuildTime), 1000),
                (nameof(BuildLevel.Effect), Effect(values))
            );
    }

    private static object?[] Soldier()
    {
        // Written by number and not through a member name, so it has to be changed by hand if the
        // columns of UnitLevel move.
        const int effectColumn = 13;
        var level = Row<UnitLevel>((nameof(UnitLevel.Level), 1), (nameof(UnitLevel.CanDefense), true));
        level[effectColumn] = Effect(("attack", 1), ("view", 260));
        return Row<UnitDefine>(
            (Id, 1),
            (Key, "soldier"),
            (nameof(UnitDefine.Type), 1),
            (nameof(UnitDefine.CanDestroy), true),
            (nameof(UnitDefine.CanAi), true),
            (nameof(UnitDefine.Levels), List([level]))
        );
    }

    /// <summary>
    /// Each card taken adds 10 capacity to buildings. As a start buff, a card sets their attack to its id.
    /// </summary>
    private static object?[] CardRow(int id)
    {
        return Row<Card>(
            (Id, id),
            (nameof(Card.TargetEffect), OnBuildings(Effect(("attack", id)))),
            (nameof(Card.Levels), List(Level(0), Level(1), Level(2))),
            (nameof(Card.Show), true)
        );

        // The levels 0, 1 and 2 give an allHealth of 0, 10 and 20.
        static object?[] Level(int level) =>
            Row<CardLevel>(
                (Id, level),
                (nameof(CardLevel.Level), level),
                (nameof(CardLevel.TargetEffect), OnBuildings(Effect(("allHealth", 10 * level))))
            );
    }

    /// <summary>The target loses as many troops as the caster has attack.</summary>
    private static object?[] Hit()
    {
        // The slot that links the two steps: readAttack stores the caster's attack in it, and
        // result takes that amount from the target's troops. With an attack of 3 the target loses
        // 3.
        const int variable = 0;
        const int specialId = 9;
        const object? noConditions = null;
        object?[] result = [(int)AttrTarget.Second, (int)ChangeType.SubHealth, variable, specialId];
        object?[] readAttack =
        [
            variable,
            (int)AttrComputeAction.Equal,
            (int)AttrComputeTarget.First,
            AttributeId("attack"),
        ];
        // The result stands first in the row although it uses the value that the last part
        // computes.
        object?[] logic = [result, noConditions, List([readAttack])];
        return Row<AttrGroupDefine>(
            (Id, 1),
            (nameof(AttrGroupDefine.type), 2),
            (nameof(AttrGroupDefine.varLength), 2),
            (nameof(AttrGroupDefine.logicList), List([logic]))
        );
    }

    /// <summary>A skill that hits at once.</summary>
    private static object?[] Volley()
    {
        // Must equal the id of the row that Hit makes, the only group registered.
        const int hitGroupId = 1;
        const object? noParameters = null;
        object?[] hit = [hitGroupId, noParameters];
        // The event list is nested: the outer list holds one list, which holds the single pair of
        // group id and parameters.
        return Row<SkillDefine>(
            (Id, 1),
            (nameof(SkillDefine.number), 1),
            (nameof(SkillDefine.skillPlan), (int)SkillPlan.Laser),
            (nameof(SkillDefine.openEvent), true),
            (nameof(SkillDefine.attrEvent), List([List([hit])]))
        );
    }

    /// <summary>
    /// Pairs attribute id 4, the place of "attack" in Attributes, with the value 1.
    /// </summary>
    private static object?[] Rage() =>
        Row<BuffDefine>(
            (Id, 1),
            (nameof(BuffDefine.sustainedTime), 5),
            (nameof(BuffDefine.attrEffect), List([List(AttributeId("attack"), 1)])),
            (nameof(BuffDefine.openEvent), true)
        );

    /// <summary>Fires the volley at troops and applies the buff, if any, to its targets.</summary>
    private static object?[] Direct(int id, int buffId)
    {
        const int castColumn = 20;
        // Index 25 is the last cell of a row, so RowLength cannot go below 26.
        const int targetsColumn = 25;
        const int volleyId = 1;
        var row = Row<DirectDefine>((Id, id), (nameof(DirectDefine.TargetMode), (int)TargetModeDefine.Range));
        // A skill id followed by a buff id, where 0 means no buff. Both ids must match the rows of
        // Volley and Rage.
        row[castColumn] = List(volleyId, buffId);
        row[targetsColumn] = Every(DefineType.UnitByte);
        return row;
    }

    /// <summary>
    /// "attack" is at index 3 and gets the id 4. A name that is not in the list gives 0 and no
    /// exception, because IndexOf returns -1.
    /// </summary>
    private static int AttributeId(string key) => Array.IndexOf(Attributes, key) + 1;

    /// <summary>
    /// Each value becomes a list of three: ("attack", 3) turns into "attr", 4, 3.
    /// </summary>
    private static object?[] Effect(params (string Attribute, int Value)[] values) =>
        [.. values.Select(value => List("attr", AttributeId(value.Attribute), value.Value))];

    /// <summary>
    /// One entry that pairs the targets, all buildings, with the effect they get.
    /// </summary>
    private static object?[] OnBuildings(object?[] effect) => [List(Every(DefineType.BuildByte), effect)];

    /// <summary>A target list that names a kind of object and no ids.</summary>
    private static object?[] Every(int dataType) => [List(dataType, null)];

    /// <summary>
    /// A single argument that is itself an object array is taken as the whole list and not wrapped.
    /// List(level) would return level, so callers write List([level]) to get a list with one row in
    /// it.
    /// </summary>
    private static object?[] List(params object?[] values) => values;

    /// <summary>A table row with each value in the column that its member of <typeparamref name="T"/> reads.</summary>
    private static object?[] Row<T>(params (string Member, object? Value)[] cells)
    {
        // Cells that are not named stay null. If a member is named twice, the later value wins.
        var row = new object?[RowLength];
        foreach (var (member, value) in cells)
            row[ColumnOf(member)] = value;
        return row;

        // Id is always column 0, the key's column comes from an attribute on the type, and the
        // others come from an attribute on the member. A name that is not a public member of the
        // type, or a member without that attribute, throws here, so a renamed column shows up when
        // the tables are filled.
        static int ColumnOf(string member) =>
            member switch
            {
                Id => 0,
                Key => typeof(T).GetCustomAttribute<KeyColumnAttribute>()!.Index,
                _ => typeof(T).GetMember(member)[0].GetCustomAttribute<ColumnAttribute>()!.Index,
            };
    }
}

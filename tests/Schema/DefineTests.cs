/*
 * Checks how Define turns positional records into keyed ones and back, and how it fills and reads
 * its stores of tables. Most tests declare a small schema in _fields, pass a literal record
 * through Parse, Refresh, Compact or LoadRefererData, and compare the result as JSON. The schema
 * belongs to one test case, because xUnit creates the class anew for each, but the stores and the
 * asset loader are static. Damaged tables and rows do not throw; they are reported, and the test
 * has to expect those errors.
 */
namespace Hexmarch.Tests;

using global::Game.Defines;
using Kiv;
using MessagePack;

/// <summary>The engine, on small schemas of its own.</summary>
public class DefineTests : RecordTest
{
    private readonly FieldList _fields = new();

    /// <summary>
    /// Elements are matched by position, and the ignored b still uses up position 1. A null element
    /// gives c its zero, while an element missing from the end gives null. The default of e applies
    /// when the element is absent and also when false is sent. Surplus elements are dropped.
    /// </summary>
    [Theory]
    [InlineData("null", "null")]
    [InlineData("[]", "{}")]
    [InlineData("['x']", "{'a': 'x', 'b': null, 'c': null, 'd': null, 'e': true}")]
    [InlineData("['x', 5, null, null]", "{'a': 'x', 'b': null, 'c': 0, 'd': null, 'e': true}")]
    [InlineData("['x', 5, 7, 8, false, 'extra']", "{'a': 'x', 'b': null, 'c': 7, 'd': 8, 'e': true}")]
    public void ShortAndLongRecordsAreRead(string elements, string expected)
    {
        _fields.String("a", "");
        _fields.Int("b", "").Ignore();
        _fields.Int("c", "");
        _fields.Int("d", "").AllowNull();
        _fields.Boolean("e", "").Default(true);

        AssertJson(expected, Parse(_fields, elements));
    }

    [Fact]
    public void ADamagedRecordNamesTheFieldButNotItsValue()
    {
        _fields.List("players", "", [new Field { key = "level", type = FieldType.Int }]);

        // The path joins the list and the field of its element with a dot, and the message gives
        // the type that was found in place of the value. ToString is checked too, because it
        // includes inner exceptions.
        var error = Assert.Throws<ConversionException>(() => Parse(_fields, "[[[1], ['secret']]]"));

        Assert.Equal("players.level: cannot read String as Int32", error.Message);
        Assert.DoesNotContain("secret", error.ToString());
        Assert.Throws<ConversionException>(() => Parse(_fields, "'no array'"));
    }

    [Fact]
    public void FieldsLookIntoTheStoresAndFollowThemOnARefresh()
    {
        var type = _fields.String("type", "");
        var id = _fields.Int("id", "");
        var ids = _fields.List("ids", "", Field.Int);
        _fields.Struct("row", "").Row("things", id);
        _fields.List("rows", "").Rows("things", ids);
        _fields.Int("owned", "").Relation(type, id);
        _fields.Int("rich", "").When(record => record["owned"].Int > 0).Default(1);
        _fields.Int("mark", "").Ignore();

        // Parsed before the stores are filled, so the lookups find nothing and owned is 0, which
        // makes When leave rich out altogether. The refresh looks again: 7 finds its row and 40
        // coins, rich appears with its default, 8 stays null in its place, and the mark set by
        // hand survives.
        var before = Parse(_fields, "['coins', 7, [8, 7]]").With("mark", 3);
        Define.SetRefererData("things", Tree("{'7': {'name': 'seven'}}"));
        Define.SetRelationData("coins", Tree("{'7': 40}"));
        var after = Define.Refresh(_fields, before);

        AssertHas("{'row': null, 'rows': [null, null], 'owned': 0}", before);
        Assert.False(before.Has("rich"));
        AssertHas("{'rows': [null, {'name': 'seven'}], 'owned': 40, 'rich': 1, 'mark': 3}", after);
        Assert.Same(Define.GetRefererData("things", "7"), after["row"]);
    }

    [Fact]
    public void ARefreshReachesNestedRecords()
    {
        var nested = new FieldList();
        var value = nested.Int("value", "");
        nested.Int("twice", "").Computed(record => 2 * record[value].Int);
        _fields.Struct("one", "", nested);
        _fields.Struct("none", "", nested);
        _fields.List("list", "", nested);
        _fields.Map("map", "", nested);
        _fields.List("absent", "", nested);
        var record = Tree(
            "{'one': {'value': 1}, 'none': null, 'list': [{'value': 2}, 'odd'], 'map': {'k': {'value': 3}}}"
        );

        var refreshed = Define.Refresh(_fields, record);

        AssertJson(
            "{'one': {'value': 1, 'twice': 2}, 'none': null, 'list': [{'value': 2, 'twice': 4}, 'odd'], 'map': {'k': {'value': 3, 'twice': 6}}, 'absent': []}",
            refreshed
        );
        // Nested lists are refreshed in place and shared by both records, even the empty one made
        // for the absent field, so a change through one record shows in the other.
        Assert.Same(record["list"], refreshed["list"]);
        Assert.Same(record["absent"], refreshed["absent"]);
    }

    [Fact]
    public void CompactingWritesPlainFieldsWithTheirWireTypes()
    {
        _fields.Int("int", "");
        _fields.BigInt("big", "");
        _fields.Byte("byte", "");
        _fields.Float("float", "");
        _fields.List("list", "", Field.Int);
        _fields.Map("numbers", "", Field.Int);
        _fields.Map("texts", "", Field.String);
        _fields.Times("time", "");
        _fields.Int("ignored", "").Ignore();
        _fields.Int("computed", "").Computed(_ => 1);
        _fields.Struct("wrongKind", "", _fields);
        _fields.Int("missing", "");
        var record = Tree(
            "{'int': '7', 'big': 5, 'byte': 257, 'float': 0.5, 'list': [1, null], 'numbers': {'a': 1}, 'texts': {'a': 1}, 'time': 9, 'ignored': 1, 'computed': 1, 'wrongKind': 3}"
        );

        // A field that is not written still leaves null at its position: time, ignored, computed,
        // wrongKind and missing give the five nulls at the end. The byte 257 wraps to 257 - 256 =
        // 1, and the number in the list is written as text.
        var compact = Define.Compact(_fields, record)!;

        Assert.Equal([7, 5.0, (byte)1, 0.5f], compact[..4]);
        Assert.Equal(
            """[["1",null],{"a":1},{"a":"1"},null,null,null,null,null]""",
            MessagePackSerializer.SerializeToJson(compact[4..])
        );
        Assert.Null(Define.Compact(_fields, Json.Null));
    }

    [Fact]
    public void ATypedListKeepsEveryPosition()
    {
        int[] ids = [5, 7];

        // 7 has no result but keeps its place as null, so positions still match the ids.
        AssertJson("[5, null]", Define.List(ids, id => id == 5 ? (Json)id : null));
        Assert.False(Define.List<int>(null, id => id).Exists);
    }

    [Fact]
    public void RecordsAreGroupedByTwoKeys()
    {
        _fields.String("group", "");
        _fields.Int("id", "");

        var groups = Define.Map(
            Raw("[['a', 1], ['b', 1], ['a', 2]]"),
            "group",
            "id",
            row => Define.Parse(_fields, row)
        );

        Assert.Equal(["a", "b"], groups.Keys);
        Assert.Equal(["1", "2"], groups["a"].Keys);
    }

    [Fact]
    public void ATableIsKeyedAndLosesOnlyItsDamagedRows()
    {
        _fields.String("key", "").AllowNull();
        _fields.Int("value", "");
        // Rows 2 and 4 are damaged and dropped. The second 'a' replaces the first where it stood,
        // so its value is 6, but the two rows with a null key do not replace each other.
        UseTable("things", "[['a', 1], ['b', 'damaged'], ['c'], 7, [null, 4], [null, 5], ['a', 6]]");

        Define.LoadRefererData("things", "key", _fields);

        AssertJson(
            "[{'key': 'a', 'value': 6}, {'key': 'c', 'value': null}, {'key': null, 'value': 4}, {'key': null, 'value': 5}]",
            Json.List(Define.GetRefererData("things"))
        );
        Errors.Expect("table things: record 2 is damaged: Kiv.ConversionException: value: cannot read String");
        Errors.Expect("table things: record 4 is damaged");
    }

    [Fact]
    public void AMissingTableIsReportedAndStaysEmpty()
    {
        using var log = PlatformLog.Capture();
        LogTools.settings.error = true;

        Define.LoadRefererData("nowhere", "id", _fields);
        LogTools.settings.error = false;

        AssertJson("{}", Define.GetRefererData("nowhere"));
        Assert.Contains(log.Texts, line => line.Contains("[Define] LoadData 资源缺失: nowhere"));
        Errors.Expect("The menus' table \"nowhere\" cannot be used");
    }

    [Fact]
    public void AnUnreadableTableDoesNotStopTheOthers()
    {
        var before = GameCoreManager.LoadAsset;
        // The loader is static. It returns two bytes that cannot be read as a table, and the
        // former one is put back before the assertions, so that a failure does not leave it in
        // place.
        GameCoreManager.LoadAsset = name => new(name, [0x93, 0x01]);
        Define.LoadRefererData("torn", "id", _fields);
        GameCoreManager.LoadAsset = before;

        AssertJson("{}", Define.GetRefererData("torn"));
        Assert.Contains("torn", Define.DamagedTables);
        Errors.Expect("The menus' table \"torn\" cannot be used");
    }

    [Fact]
    public void RegistrationsListNestedKeysWithDots()
    {
        _fields.Struct("user", "U", [new Field { key = "id", label = "I" }]);

        Define.AddRef("TestRecord", "R", _fields);

        // The struct's own entry is expected twice, then its field with keys and labels each
        // joined by a dot.
        Assert.Equal(["-", "user-U", "user-U", "user.id-U.I"], RefData.GetRefList("TestRecord"));
        Assert.Contains("TestRecord-R", RefData.GetRefList("dataKey"));
    }
}

/*
 * Checks how a Field converts one raw element by its type, apart from any record, and how a sample
 * record is made from a schema. Value either returns the converted Json or throws a
 * ConversionException. Collections hand their elements to the field's parse function, which is
 * Field.Int in these tests where one is set.
 */
namespace Hexmarch.Tests;

using Kiv;
using Kiv.Halvex;

/// <summary>How single elements are read.</summary>
public class FieldTests : RecordTest
{
    /// <summary>
    /// Halves round to the even neighbour, so 2.5 gives 2 but 3.5 gives 4. A null is zero for Int
    /// and empty for String, but stays null for a List, although a null inside the list is read by
    /// Field.Int as 0.
    /// </summary>
    [Theory]
    [InlineData(FieldType.String, "null", "''")]
    [InlineData(FieldType.String, "true", "'True'")]
    [InlineData(FieldType.String, "1.5", "'1.5'")]
    [InlineData(FieldType.String, "[1, ['a', 300]]", "'1,a,300'")]
    [InlineData(FieldType.Int, "null", "0")]
    [InlineData(FieldType.Int, "' 12 '", "12")]
    [InlineData(FieldType.Int, "2.5", "2")]
    [InlineData(FieldType.Int, "3.5", "4")]
    [InlineData(FieldType.Int, "true", "1")]
    [InlineData(FieldType.BigInt, "4294967296", "4294967296")]
    [InlineData(FieldType.Float, "0.1", "0.10000000149011612")]
    [InlineData(FieldType.Boolean, "0", "false")]
    [InlineData(FieldType.Boolean, "'TRUE'", "true")]
    [InlineData(FieldType.Struct, "[]", "{}")]
    [InlineData(FieldType.List, "null", "null")]
    [InlineData(FieldType.List, "[1, '2', null]", "[1, 2, 0]")]
    [InlineData(FieldType.Map, "{'b': '1', 'a': 2}", "{'b': 1, 'a': 2}")]
    [InlineData(FieldType.MapList, "{'a': ['1'], 'b': null}", "{'a': [1], 'b': null}")]
    [InlineData(FieldType.ListList, "[['1', 2], null]", "[[1, 2], null]")]
    [InlineData(FieldType.None, "7", "null")]
    public void AnElementIsConvertedByTheTypeOfItsField(FieldType type, string element, string expected) =>
        AssertJson(expected, new Field { type = type, parse = Field.Int }.Value(Raw(element)));

    /// <summary>
    /// Numbers out of range are refused, not wrapped: 4294967296 does not fit an Int, nor 300 a
    /// Byte. The timestamp is in milliseconds, and its 9000000000 seconds exceed an Int as well.
    /// </summary>
    [Theory]
    [InlineData(FieldType.Int, "'abc'")]
    [InlineData(FieldType.Int, "4294967296")]
    [InlineData(FieldType.Int, "[1]")]
    [InlineData(FieldType.Byte, "300")]
    [InlineData(FieldType.Boolean, "'yes'")]
    [InlineData(FieldType.Vector2, "null")]
    [InlineData(FieldType.Timestamp, "9000000000000")]
    [InlineData(FieldType.Struct, "[1]")]
    [InlineData(FieldType.List, "'text'")]
    [InlineData(FieldType.Map, "[1]")]
    public void WhatDoesNotFitIsAnError(FieldType type, string element) =>
        Assert.Throws<ConversionException>(() => new Field { type = type }.Value(Raw(element)));

    [Theory]
    [InlineData(new byte[0], "")]
    [InlineData(new byte[] { 9 }, "0,0")]
    [InlineData(new byte[] { 3, 129 }, "3,-1")]
    public void ACellIsReadAsText(byte[] bytes, string expected) => Assert.Equal(expected, Field.Vector2(bytes).Text);

    /// <summary>
    /// Times are seconds and Timestamps milliseconds, both returned in seconds: 5999 - 2500 = 3499
    /// gives 3. Zero stays zero and is not moved.
    /// </summary>
    [Theory]
    [InlineData(FieldType.Times, 1000, 2500, 998)]
    [InlineData(FieldType.Times, 1000, -2500, 1002)]
    [InlineData(FieldType.Times, 0, 2500, 0)]
    [InlineData(FieldType.Timestamp, 5999, 2500, 3)]
    [InlineData(FieldType.Timestamp, 0, 2500, 0)]
    public void ServerTimesAreMovedToTheLocalClock(FieldType type, int time, long serverAhead, int expected)
    {
        // Only a server's answer to a ping sets the offset.
        var offset = typeof(Kiv.Halvex.Network.Client).GetProperty(nameof(ConnectManager.GameClient.DiffTimestamp))!;
        offset.SetValue(ConnectManager.GameClient, serverAhead);

        var local = new Field { type = type }.Value(time);
        // The client is shared, so the offset returns to zero before the assertion can fail.
        offset.SetValue(ConnectManager.GameClient, 0L);

        Assert.Equal(expected, local.Int);
    }

    [Fact]
    public void CollectionsBuiltInProcessAreReadLikeDecodedOnes()
    {
        var list = new Field { type = FieldType.List, parse = Field.Int };
        var map = new Field { type = FieldType.Map, parse = Field.Int };

        AssertJson("[1, 2]", list.Value(new List<int> { 1, 2 }));
        AssertJson("{'a': 1}", map.Value(new Dictionary<string, int> { ["a"] = 1 }));
        // Maps need text keys, and a byte array is not taken for a list of numbers.
        Assert.Throws<ConversionException>(() => map.Value(new Dictionary<int, int> { [1] = 1 }));
        Assert.Throws<ConversionException>(() => list.Value(new byte[] { 1, 2 }));
    }

    [Fact]
    public void ASampleRecordUsesTheSamplesOfItsFields()
    {
        var fields = new FieldList();
        fields.String("plain", "");
        fields.String("avatar", "").Sample("b_06");
        fields.String("refused", "").Sample("false");
        fields.Struct("nested", "", [new Field { key = "flag", type = FieldType.Boolean }]);
        // Computed from the finished samples: "b_06" has 4 characters. The sample "false" is not
        // used, so that field falls back to '123' like the plain one.
        fields.Int("computed", "").Computed(record => record["avatar"].Text.Length);

        AssertJson(
            "{'plain': '123', 'avatar': 'b_06', 'refused': '123', 'nested': {'flag': true}, 'computed': 4}",
            Define.Mock(fields)
        );
    }
}

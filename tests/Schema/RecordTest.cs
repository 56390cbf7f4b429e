namespace Hexmarch.Tests;

using global::Game.Defines;
using Kiv;
using MessagePack;
using project.core.request;
using project.game.define;

/// <summary>The base of the tests: the game's schemas are installed, and each test has stores and tables of its own.</summary>
public abstract class RecordTest : IDisposable
{
    protected const string Gold = "1";

    private static readonly Func<string, TextAsset?> GameTables = StartGame();

    protected RecordTest() => GameCoreManager.LoadAsset = GameTables;

    public void Dispose()
    {
        LocalTools.Clear();
        GameCoreManager.LoadAsset = GameTables;
        GC.SuppressFinalize(this);
    }

    /// <summary>What start-up and login load.</summary>
    protected static void LoadContent()
    {
        GameSchemas.LoadTables();
        CoreRequest.Config(_ => { });
    }

    /// <summary>Makes this the only table that there is.</summary>
    protected static void UseTable(string name, string rows) =>
        GameCoreManager.LoadAsset = asset => asset == name ? new(name, Encode(rows)) : null;

    /// <summary>A raw value as the decoder delivers it, from JSON with single quotes.</summary>
    protected static object? Raw(string json) => MessagePackSerializer.Deserialize<object?>(Encode(json));

    protected static Json Parse(IReadOnlyList<Field> fields, string json) => Define.Parse(fields, Raw(json));

    /// <summary>A long record of which only a few elements matter.</summary>
    protected static Json Parse(IReadOnlyList<Field> fields, params (Field Field, string Json)[] elements)
    {
        var given = elements.ToDictionary(element => element.Field, element => Raw(element.Json));
        object?[] row = [.. fields.Select(field => given.GetValueOrDefault(field, Blank(field)))];
        return Define.Parse(fields, row);
    }

    /// <summary>The emptiest element that a field accepts: a cell cannot be null.</summary>
    protected static object? Blank(Field field) =>
        field.type == FieldType.Vector2 || field.custormType is not null ? Array.Empty<byte>() : null;

    protected static Json Tree(string json) => Json.Parse(json.Replace('\'', '"'));

    /// <summary>Compares as text, so the order of members counts.</summary>
    protected static void AssertJson(string expected, Json actual) =>
        Assert.Equal(Tree(expected).ToString(), actual.ToString());

    /// <summary>Compares only the members that are expected.</summary>
    protected static void AssertHas(string expected, Json actual)
    {
        var members = Json.Object();
        foreach (var key in Tree(expected).Keys.Where(actual.Has))
            members[key] = actual[key];

        AssertJson(expected, members);
    }

    protected static void GiveGold(int amount) =>
        Define.SetRelationData(RelationData.USER, Json.Object().With(Gold, amount));

    /// <summary>A positional cost of so much gold, with its error text.</summary>
    protected static string Cost(int gold, string error = "poor") =>
        $"['user', '{Gold}', {gold}, '', '', '', '{error}']";

    /// <summary>A positional condition that the player has at least so much gold, in the form with two formats.</summary>
    protected static string Condition(int gold, string error = "locked") =>
        $"['user', '{Gold}', {gold}, 3, '', '', '', '{error}']";

    /// <summary>The same in the form with only an error text.</summary>
    protected static string TextCondition(int gold, string error = "locked") =>
        $"['user', '{Gold}', {gold}, 3, '', '{error}']";

    private static byte[] Encode(string json) => MessagePackSerializer.ConvertFromJson(json.Replace('\'', '"'));

    private static Func<string, TextAsset?> StartGame()
    {
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        GameSchemas.Install();
        return GameCoreManager.LoadAsset;
    }
}

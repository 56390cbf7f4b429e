/*
 * Lays down which cells of a text row each table reads and at which position each value is
 * written. A TableForm holds either a list of columns or a Row function that makes the whole row,
 * and also says which bundle carries the table. TableForms.All is built once, when the class is
 * initialised; its columns are functions that run later, with a row and the loaded tables. The
 * helpers below All make columns for shapes that several tables share. Some columns look into
 * other tables, for ids or for matching strengthen rows, so those tables must be loaded before a
 * row is written.
 */
namespace Hexmarch.Content;

using global::Core.Defines;
using Kiv;
using static Hexmarch.Content.Columns;

/// <summary>A table of the game: its columns in the order in which the game reads them.</summary>
public sealed record TableForm(string Name, params Column[] Columns)
{
    /// <summary>For a table whose rows are no list of columns.</summary>
    public Func<TextRow, ContentTables, object?[]>? Row { get; init; }

    /// <summary>The bundle that carries the table. The room host does without "Common".</summary>
    public string Bundle { get; init; } = "LocalData";

    /// <summary>The game calls "mapSingle" the table "singleMap".</summary>
    public string GameName => Name.StartsWith("map") ? $"{char.ToLowerInvariant(Name[3])}{Name[4..]}Map" : Name;

    /// <summary>The table also stands among the resources that come with the program.</summary>
    public bool BuiltIn { get; init; }
}

/// <summary>
/// Every table with its columns. A new column is a word here and in the game's row class; one that the game does not
/// read is <c>Always(null)</c>.
/// </summary>
public static class TableForms
{
    /// <summary>Stands before the next forms of a building that only its player may choose.</summary>
    private const string ByHand = "choose";

    /// <summary>
    /// Static fields are initialised in the order in which they are written, so this column and the
    /// shared ones after it must stay above All. Placed below it, they would still be null when All
    /// copies them into its forms, and the failure would show only when a row is written. The
    /// minimum of 1 keeps 0 out of the ids, and other code counts on that: AreaText.Features takes
    /// 0 for "no direct" or "no buff", and Thing gives 0 for an element without a thing.
    /// </summary>
    private static readonly Column Id = Number("id", min: 1);
    /// <summary>
    /// Renaming a key touches more than its own row. StrengthenList compares the key with the
    /// category cell of the strengthen rows, CardText.Levels builds its text names from it, and
    /// ConfigText.Values chooses by it how a config row is read. Two tables depart from the usual
    /// use: relationGroup splits the same cell into two columns instead of placing this one, and
    /// config starts with the key because it has no id column.
    /// </summary>
    private static readonly Column Key = Word("key");
    /// <summary>
    /// The element table does not place this column directly but goes through NameOfElement, which
    /// calls it when the row has a name of its own or no thing. Without a name, a thing "tower"
    /// that TableOf finds in build is called "build.tower".
    /// </summary>
    private static readonly Column Name = Words("name");
    /// <summary>
    /// Unlike the name, the description is not borrowed from the thing in the element table: there
    /// too it comes from the row's own desc cell.
    /// </summary>
    private static readonly Column Desc = Words("desc");
    /// <summary>
    /// The direct table puts a second column, iconType, right behind this one, with "direct" as its
    /// default. The map tables built on MapText.Head get their icon column from there, so a change
    /// here does not reach them.
    /// </summary>
    private static readonly Column Icon = Word("icon");
    /// <summary>
    /// Holds a position open with null. Values are told apart by position alone, so leaving one out
    /// would move all that follow: in node, range stands at index 3, this at 4 and logicRange at 5,
    /// and without it logicRange would slip to 4. To fill such a place, put the new column in its
    /// stead rather than beside it.
    /// </summary>
    private static readonly Column Nothing = Always(null);
    /// <summary>
    /// A false that no cell can change, whereas a Flag column takes its value from the row. Use a
    /// Flag in its place when rows should be able to decide.
    /// </summary>
    private static readonly Column Never = Always(false);
    /// <summary>
    /// A constant text where Nothing would write null. The unit table places it between two of
    /// those, so the two must not be swapped for each other.
    /// </summary>
    private static readonly Column Empty = Always("");

    /// <summary>
    /// The order of columns within a form is the layout of the written row, so a new column in the
    /// middle shifts the ones behind it. Some cells feed two columns. In relationGroup the key
    /// "user-gold" gives "gold" in the second column and "user" in the fifth; a key without a
    /// hyphen gives the same text in both. In build, the next cell "choose tower wall" gives the
    /// list of forms through NextForms and then true, because its first word is ByHand. The form
    /// attrGroup has no columns, since RuleText.Write gathers a rule from a row and its
    /// continuation rows.
    /// </summary>
    public static readonly TableForm[] All =
    [
        // Attributes and the rules that calculate with them
        new("attr", Id, Choice<AttrInfoType>("kind", AttrInfoType.NUMBER), Key, Never, Always(true), Always(0)),
        new("attrGroup") { Row = RuleText.Write },
        new(
            "relationGroup",
            Id,
            Read("key", (text, _) => text.Split('-')[^1], ""),
            Name,
            Desc,
            Read("key", (text, _) => text.Split('-')[0], "")
        ),
        // What stands and moves on the map
        new(
            "build",
            Id,
            Key,
            Byte("kind"),
            Short("range"),
            Choice<TargetModeDefine>("aim"),
            Number("ring"),
            Flag("canFall", true),
            Levels.OfBuilding,
            Name,
            Desc,
            Nothing,
            Number("logicRange"),
            Always(Array.Empty<object?>()),
            Byte("construction"),
            Nothing,
            Word("family"),
            Number("level"),
            StrengthenList("build"),
            Row("strengthen", "strengthen"),
            Read("next", NextForms, Array.Empty<string>()),
            Read("next", (text, _) => Cell.Words(text)[0] == ByHand, false)
        ),
        new(
            "unit",
            Id,
            Key,
            Choice("category", "troops", "machine", "hero"),
            Byte("kind"),
            Short("range"),
            Choice<TargetModeDefine>("aim"),
            Flag("canFall", true),
            Flag("ai", true),
            Levels.OfTroops,
            Name,
            Desc,
            Nothing,
            Nothing,
            Empty,
            Nothing
        ),
        new(
            "node",
            Id,
            Key,
            Always(0),
            Short("range"),
            Nothing,
            Number("logicRange"),
            Nothing,
            Nothing,
            Nothing,
            Nothing
        ),
        new(
            "area",
            Id,
            Key,
            Always(0),
            Short("range"),
            Number("logicRange"),
            Never,
            Nothing,
            Nothing,
            Nothing,
            Nothing
        ),
        new(
            "item",
            Id,
            Key,
            Always(0),
            Short("range"),
            Flag("defends"),
            Byte("defendRange"),
            Nothing,
            Flag("fades"),
            Nothing,
            Name,
            Always(""),
            Nothing,
            Nothing,
            Nothing,
            Nothing
        ),
        // What they can do
        new(
            "skill",
            Id,
            Word("effect", null),
            Number("distance"),
            Number("range"),
            Number("speed"),
            Number("angle"),
            Number("number", 1),
            Choice<EaseType>("ease"),
            Seconds("ready"),
            Seconds("cast"),
            Seconds("cool"),
            Seconds("interval"),
            Seconds("lasts"),
            Choice<SkillHandleType>("handle"),
            Choice<TargetRelation>("whom"),
            Choice<TargetStatus>("state"),
            Choice<SkillCastNeed>("needs"),
            Choice<SkillPlan>("plan"),
            Choice<SkillCastType>("casting"),
            Number("call"),
            Number("calls"),
            Always(true),
            Does(SKILL_ATTR_EVENT.Hit),
            Attributes("casterGets"),
            Attributes("targetGets")
        ),
        new(
            "buff",
            Id,
            Word("effect", null),
            Number("every"),
            Number("lasts"),
            Flag("overlay"),
            Attributes("attributes"),
            Always(true),
            Does(BUFF_ATTR_EVENT.Trigger),
            Nothing,
            Nothing,
            Number("family"),
            Number("level"),
            Numbers("groups"),
            Flag("endsWithDeath", true),
            Flag("saved"),
            Flag("reset"),
            Byte("caster"),
            Byte("target"),
            Effect("grants")
        ),
        new(
            "direct",
            Id,
            Icon,
            Word("iconType", "direct"),
            Number("range"),
            Byte("distance"),
            Flag("autoMove"),
            Time("cool"),
            Time("ready"),
            Time("cast"),
            Time("lasts"),
            Time("every"),
            Byte("targets"),
            Flags<TargetIdentityDefine>("whom"),
            Choice<DirectMode>("mode"),
            Byte("auto"),
            Byte("autoType"),
            Choice<TargetModeDefine>("aim", TargetModeDefine.Single),
            Number("operation"),
            Choice<ReleaseType>("release"),
            Texts("params"),
            DirectText.Arguments,
            Number("trigger"),
            Nothing,
            Name,
            Desc,
            Read("at", (text, tables) => EffectText.Whom(text, tables), null),
            Number("family"),
            Number("rank"),
            DirectText.Transmit,
            Effect("hands"),
            Word("use", null),
            Requirements()
        ),
        // What maps are made of
        new(
            "buildTemplate",
            Id,
            Key,
            Always(""),
            Number("level", 1),
            Row("build", "build"),
            Effect(),
            Number("troops"),
            Row("character", "character"),
            Number("characterLevel"),
            Custom()
        ),
        new(
            "areaTemplate",
            Id,
            Key,
            Name,
            Row("area", "area"),
            Number("range"),
            Number("lasts"),
            Time("every"),
            Time("open"),
            Time("closed"),
            Always(""),
            AreaText.Features,
            Flag("moves"),
            Effect(),
            Custom()
        ),
        new(
            "unitTemplate",
            Id,
            Key,
            Always(""),
            Number("level", 1),
            Row("unit", "unit"),
            Effect(),
            Always(0),
            Custom()
        ),
        new("unitTemplateGroup", Id, Amounts("units", "unitTemplate")),
        new("itemTemplate", Id, Key, Row("item", "item"), Number("troops")),
        new(
            "element",
            Id,
            Key,
            NameOfElement,
            Desc,
            Word("palette"),
            (row, tables) => (int)Thing(row, tables).DataType,
            (row, tables) => Thing(row, tables).Id,
            Features(),
            Flag("show", true)
        ),
        // What players collect and bring along
        new(
            "tool",
            Id,
            Name,
            Desc,
            Icon,
            Word("category"),
            Word("type"),
            Number("level", 1, 1, 3),
            Number("buy"),
            Number("sell"),
            Row("direct", "direct"),
            Requirements(),
            Nothing,
            Targets(),
            Number("levelUp"),
            Flag("show", true),
            Never
        ),
        new(
            "card",
            Id,
            Name,
            Desc,
            Icon,
            Number("quality", 1),
            Word("type"),
            Nothing,
            Nothing,
            Targets(),
            CardText.Levels,
            Flag("show", true),
            Never,
            Nothing,
            Nothing,
            Always(0)
        ),
        new(
            "trick",
            Id,
            Name,
            Desc,
            Key,
            Icon,
            Word("type"),
            Word("category"),
            Number("quality", 1),
            Targets(),
            Costs("buy")
        ),
        new(
            "character",
            Id,
            Name,
            Desc,
            Key,
            Icon,
            Number("level", 1),
            Row("direct", "direct"),
            Effect(),
            Amounts("tricks", "trick"),
            Row("unit", "unit"),
            Costs("buy"),
            Words("directDesc"),
            Targets("small"),
            Targets("middle"),
            Targets("large"),
            Flag("show", true),
            StrengthenList("character")
        ),
        new(
            "hero",
            Id,
            Name,
            Desc,
            Key,
            Icon,
            Number("level", 1),
            Row("unit", "unit"),
            Costs("buy"),
            Rows("active", "trick"),
            Rows("passive", "trick"),
            Rows("attribute1", "trick"),
            Rows("attribute2", "trick"),
            Row("strengthen", "trick"),
            Flag("show", true),
            StrengthenList("hero")
        ),
        new(
            "strengthen",
            Id,
            Name,
            Desc,
            Key,
            Icon,
            Word("type"),
            Word("category"),
            Number("level", 1),
            Effect(),
            Requirements(),
            CardText.Troops,
            Costs("buy"),
            Flag("show", true)
        ),
        new("config", Key, ConfigText.Values),
        // Maps
        new("mapSingle", [.. MapText.Head, MapText.Steps, Nothing, Features(), Flag("base", true), Rewards("reward")])
        {
            BuiltIn = true,
        },
        new(
            "mapMatch",
            Id,
            Name,
            Desc,
            Word("mode", "match"),
            Number("players", 3),
            Word("maps"),
            Word("category", "battle"),
            Word("rules", null),
            Time("timeOut"),
            Word("supports")
        )
        {
            BuiltIn = true,
        },
        new(
            "mapChallenge",
            [
                .. MapText.Campaign,
                Rewards("reward"),
                Rewards("openReward"),
                Word("openRatio"),
                IdRows("cards", "card"),
                Rewards("loseReward"),
                Nothing,
                Flag("show", true),
                Word("author"),
                IdRows("tools", "tool"),
            ]
        )
        {
            Bundle = "OnlineData",
        },
        new(
            "mapEndless",
            [
                .. MapText.Campaign,
                Flag("show", true),
                Rewards("reward"),
                IdRows("cards", "card"),
                Nothing,
                Word("end", "time"),
                IdRows("tools", "tool"),
            ]
        )
        {
            Bundle = "OnlineData",
        },
        new(
            "mapPvp",
            [
                .. MapText.Head,
                Number("players", 2),
                Number("troops"),
                Number("teams"),
                Flag("base", true),
                IdRows("cards", "card"),
                MapText.Ranks,
                Features(),
                Nothing,
            ]
        )
        {
            Bundle = "OnlineData",
        },
        // Progress
        new("taskNew", Task()) { Bundle = "OnlineData" },
        new("taskDaily", Task()) { Bundle = "OnlineData" },
        new(
            "achievement",
            Id,
            Word("group"),
            Word("type"),
            Name,
            Desc,
            Icon,
            Number("score"),
            Always(0),
            Number("level", 0, 0, 2),
            Flag("show", true),
            Goals("require"),
            Rewards("reward")
        )
        {
            Bundle = "OnlineData",
        },
        new("trophyUnlock", Id, Word("kind"), Word("what"), Number("trophies")) { BuiltIn = true },
        new("title", Id, Name, Desc, Key, Flag("show", true)) { Bundle = "Common" },
        new("accountLevel", Id, Number("level"), Nothing) { Bundle = "Common" },
        new("description", Id, Name, Desc, Key, Word("type"), Flag("show", true)) { Bundle = "Common" },
    ];

    /// <summary>
    /// The layout that taskNew and taskDaily share; a change here changes both. The array is handed
    /// over as the params argument of TableForm, so its entries become the columns themselves and
    /// are not nested in one. It runs while All is being built and therefore needs the shared
    /// columns above to be set already.
    /// </summary>
    private static Column[] Task() => [Id, Name, Desc, Key, Goals("require"), Rewards("reward"), Flag("show", true)];

    /// <summary>
    /// "strike 30, chill 2": runs of rules with the numbers that they get, at one moment of a skill or buff.
    /// </summary>
    private static Column Does(int moment) =>
        Read(
            "does",
            (text, tables) =>
                (object?[])
                    [
                        .. Enumerable.Repeat<object?>(null, moment),
                        Cell.List(text)
                            .Select(Cell.Words)
                            .Select(run =>
                                new object?[] { tables.Id("attrGroup", run[0]), run[1..].Select(Cell.Number).ToArray() }
                            )
                            .ToArray(),
                    ],
            null
        );

    /// <summary>
    /// Skills use this for what the caster and the target get, buffs for their own attributes. The
    /// cell is parsed by EffectText.Attributes only when a row is written, because its ids have to
    /// be looked up in the tables of that moment. Null is the fallback handed to Read, so a reader
    /// of these columns must expect it beside a list.
    /// </summary>
    private static Column Attributes(string name) =>
        Read(name, (text, tables) => EffectText.Attributes(text, tables), null);

    /// <summary>"addValue 5": free numbers by the names of table relationGroup, type area.</summary>
    private static Column Custom() =>
        Read(
            "custom",
            (text, tables) =>
                Cell.List(text)
                    .Select(Cell.Words)
                    .Select(pair =>
                        new object?[] { "custom", tables.Id("relationGroup", $"area-{pair[0]}"), Cell.Number(pair[^1]) }
                    )
                    .ToArray(),
            null
        );

    /// <summary>Ids each in a row of its own.</summary>
    private static Column IdRows(string name, string table) =>
        Read(
            name,
            (text, tables) => Cell.Words(text).Select(key => new object?[] { tables.Id(table, key) }).ToArray(),
            null
        );

    /// <summary>The strengthenings or skins that are made for this row, in table order.</summary>
    private static Column StrengthenList(string type) =>
        (row, tables) =>
            tables["strengthen"]
                .Rows.Where(other => other["type"] == type && other["category"] == row["key"])
                .Select((other, i) => new object?[] { Cell.Number(other["id"]), i + 1 })
                .ToArray();

    /// <summary>The editor calls a thing what the rest of the game calls it, unless the row says otherwise.</summary>
    private static object? NameOfElement(TextRow row, ContentTables tables) =>
        row["name"].Length == 0 && row["thing"] is { Length: > 0 } thing
            ? $"{tables.TableOf(thing)}.{thing}"
            : Name(row, tables);

    /// <summary>
    /// Two columns of element call this for the same row, one for the type and one for the id. Both
    /// values come from the same lookup of the same cell, so they belong together; a change that
    /// lets the two calls see different text would pair a type with a foreign id. An empty thing
    /// cell skips the lookup and gives (0, 0), the default of the tuple. The lookup runs inside
    /// Errors.Catch with the place of the thing cell, so that a failure can be tied to that cell
    /// and not just to the row.
    /// </summary>
    private static (byte DataType, int Id) Thing(TextRow row, ContentTables tables) =>
        row["thing"] is { Length: > 0 } thing
            ? tables.Errors.Catch(row.PlaceOf("thing"), "thing: ", () => tables.Thing(thing))
            : default;

    /// <summary>
    /// Gives the forms that a building can turn into as keys, not as ids like most references
    /// between tables. The same cell is read once more by the column after this one in build, which
    /// only asks whether its first word is ByHand.
    /// </summary>
    private static string[] NextForms(string text, ContentTables tables)
    {
        // ByHand is a mark and no building, so it has to go before the lookup below, which would
        // otherwise search build for a row named "choose". "choose tower wall" leaves ["tower",
        // "wall"], and "choose" alone leaves an empty array.
        var kinds = Cell.Words(text).Where(word => word != ByHand).ToArray();
        // The ids are dropped: the call is here for its check that each word names a row of build.
        // Without the loop a misspelt key would go into the written table as plain text, since
        // nothing else in this method compares it with the rows.
        foreach (var kind in kinds)
            tables.Id("build", kind);
        // The keys keep the order of the cell, and one that is written twice stays twice.
        return kinds;
    }
}

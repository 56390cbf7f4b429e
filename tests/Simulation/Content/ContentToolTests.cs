/*
 * Runs ContentBuild.Read over a small content folder on disk and compares the errors it reports,
 * or the rows that its output loads into. The constructor writes a set of tables, icons and
 * templates that reads without errors. Each test then replaces or deletes a few files and reads
 * the folder again, so what it reports comes from that change. xUnit creates the class anew for
 * each test case, which gives every case its own folder, and Dispose removes it. Errors are
 * compared as whole lines and in order, with path, line number and message.
 */
namespace Hexmarch.Tests;

using System.Text;
using global::Core;
using global::Core.Defines;
using Hexmarch.Content;

/// <summary>From written tables to rows, with small tables of its own.</summary>
public sealed class ContentToolTests : IDisposable
{
    /// <summary>
    /// The content folder sits one level below this one because the build also looks at the src
    /// folder beside it, which one test fills.
    /// </summary>
    private readonly string _project = Directory.CreateTempSubdirectory("hexmarch-content-").FullName;
    private readonly string _folder;
    private readonly LogCapture _log = PlatformLog.Capture();

    public ContentToolTests()
    {
        _folder = $"{_project}/content";
        Directory.CreateDirectory($"{_folder}/texts");
        Directory.CreateDirectory($"{_folder}/tables");
        Directory.CreateDirectory($"{_folder}/icons/Build");
        Directory.CreateDirectory($"{_folder}/icons/Portrait");
        Directory.CreateDirectory($"{_folder}/templates/Skins/Build");
        Directory.CreateDirectory($"{_folder}/templates/models/buildings");
        // A building needs its skin template, or it is reported as invisible. The markup can be
        // empty for the fixture to pass.
        foreach (var building in new[] { "house", "tower" })
        {
            File.WriteAllText($"{_folder}/icons/Build/{building}.svg", "<svg/>");
            File.WriteAllText($"{_folder}/templates/Skins/Build/{building}-{building}.xml", "<Object/>");
        }
        // Players own towers.
        File.WriteAllText($"{_folder}/templates/models/buildings/tower.xml", "<Object/>");
        // The portrait holds no picture at all, and the fixture still reads without errors: it is
        // enough that the file exists.
        File.WriteAllText($"{_folder}/icons/Portrait/tower.png", "");
        // A table without a file is an error of its own, so each known table gets an empty one
        // first. The writes below replace those that need rows.
        foreach (var table in TableForms.All.Select(form => form.Name).Append("custom"))
            Write(table, "");
        Write(
            "attr",
            """
            | id | key         | grows |
            |----|-------------|-------|
            | 4  | attack      | yes   |
            | 5  | attackSpeed |       |
            | 9  | health      |       |
            """
        );
        // The rule takes the first number handed in, adds the attack of who acts, and takes the
        // sum from the one hit. The skill bolt hands in 30 by writing "strike 30".
        Write(
            "attrGroup",
            """
            | id | key    | do                                  | result            |
            |----|--------|-------------------------------------|-------------------|
            | 7  | strike | hurt = given 0; hurt + first.attack | second loses hurt |
            """
        );
        Write(
            "skill",
            """
            | id | key  | plan  | speed | does      |
            |----|------|-------|-------|-----------|
            | 2  | bolt | shoot | 10    | strike 30 |
            """
        );
        // Rows refer to each other by key: the house can zap, zap uses bolt, and bolt does strike.
        // A cell with two languages is split at the slash, and {skill.strike} is filled with the
        // number that zap's skill hands to strike.
        Write(
            "direct",
            """
            | id | key | mode | skill | at          | whom         | aim    | name       | desc                                                |
            |----|-----|------|-------|-------------|--------------|--------|------------|-----------------------------------------------------|
            | 5  | zap | main | bolt  | house areas | self partner | single | 雷击 / Zap | 射倒 {skill.strike} 人 / It fells {skill.strike} of them |
            """
        );
        Write(
            "build",
            """
            Houses first. Numbers and words may stand apart.

            | id | key   | family | level | attack | attackSpeed | growth | effect            |
            |----|-------|--------|-------|--------|-------------|--------|-------------------|
            | 8  | house | house  | 1     | 10     | 900         | 50     | health 4, can zap |
            | 9  | tower | tower  | 1     |        |             |        |                   |

            | key   | name         | desc                    |
            |-------|--------------|-------------------------|
            | house | 民居 / House | 有人住 / People live here |
            | tower | 塔 / Tower   | 射箭 / It shoots         |
            """
        );
    }

    public void Dispose()
    {
        _log.Dispose();
        Directory.Delete(_project, recursive: true);
    }

    [Fact]
    public void AnEffectNeedsATemplateThatItsEngineCanShow()
    {
        Directory.CreateDirectory($"{_folder}/templates/Effects/Skill");
        File.WriteAllText($"{_folder}/templates/Effects/Skill/flash.xml", "<Object><DefaultEffect /></Object>");
        Write(
            "skill",
            """
            | id | key   | effect | plan  | lasts | does      |
            |----|-------|--------|-------|-------|-----------|
            | 2  | bolt  | flash  | area  | 1     | strike 30 |
            | 3  | typo  | flsah  | area  | 1     |           |
            | 4  | arrow | flash  | shoot |       |           |
            | 5  | blink | flash  | buff  |       |           |
            """
        );
        Assert.Equal(
            [
                "content/tables/skill.md:4: content/templates/Effects/Skill has no template \"flsah\", did you mean \"flash\"?",
                "content/tables/skill.md:5: the template \"flash\" needs a MissileEffect or BulletEffect to show \"arrow\"",
                "content/tables/skill.md:6: nobody would see the effect of \"blink\": say how many seconds it \"lasts\"",
            ],
            ContentBuild.Read(_folder).Errors.Lines
        );
    }

    [Fact]
    public void ABuildingThatCannotBeSeenIsAnError()
    {
        // One row loses three files and gets three errors, all on the tower's line. The house has
        // neither a model nor a portrait from the start and is not reported for it.
        File.Delete($"{_folder}/templates/Skins/Build/tower-tower.xml");
        File.Delete($"{_folder}/templates/models/buildings/tower.xml");
        File.Delete($"{_folder}/icons/Portrait/tower.png");
        Assert.Equal(
            [
                "content/tables/build.md:6: \"tower\" would be invisible: content/templates/Skins/Build/tower-tower.xml is missing",
                "content/tables/build.md:6: \"tower\" would have no model in the menu: content/templates/models/buildings/tower.xml is missing",
                "content/tables/build.md:6: \"tower\" would have no portrait in the menu: content/icons/Portrait/tower.png is missing",
            ],
            ContentBuild.Read(_folder).Errors.Lines
        );
    }

    /// <summary>
    /// The last value lists the moments that the mode does not answer to, and an empty one means
    /// that the row is valid. The same moment "lose" passes under transmit and fails under release,
    /// so it is the pair that counts.
    /// </summary>
    [Theory]
    [InlineData("transmit", "lose", "")]
    [InlineData("release", "touch", "")]
    [InlineData("release", "lose", "lose")]
    [InlineData("transmit", "win auto", "auto")]
    public void AnAbilityThatNeverActsIsAnError(string mode, string moments, string unanswered)
    {
        // The new row keeps the key zap because the house still refers to it.
        Write(
            "direct",
            $"""
            | id | key | mode   | at          | whom         | aim    | when      | name       |
            |----|-----|--------|-------------|--------------|--------|-----------|------------|
            | 5  | zap | {mode} | house areas | self partner | single | {moments} | 雷击 / Zap |
            """
        );
        // The tables of this fixture are mostly empty.
        Errors.Allow("数据异常");
        Assert.Equal(
            unanswered == ""
                ? []
                :
                [
                    $"content/tables/direct.md:3: \"zap\" would never act: its mode \"{mode}\" does not answer to \"{unanswered}\"",
                ],
            ContentBuild.Read(_folder).Errors.Lines
        );
    }

    [Fact]
    public void AShotOfABuildingThatNeverAttacksIsAnError()
    {
        var table = File.ReadAllText($"{_folder}/tables/build.md");
        // The table holds 900 once, as the attackSpeed of the house, so this empties that single
        // cell. The error stands at the building and not at zap, since the shot itself is in
        // order.
        Write("build", table.Replace("900", ""));
        Errors.Allow("数据异常");
        Assert.Equal(
            ["content/tables/build.md:5: \"house\" would never use \"zap\": it needs an attackSpeed"],
            ContentBuild.Read(_folder).Errors.Lines
        );
    }

    [Fact]
    public void ARuleThatTrophiesOpenButNoModeHasIsAnError()
    {
        Write(
            "mapMatch",
            """
            | id | key  | supports | name        | desc                       |
            |----|------|----------|-------------|----------------------------|
            | 1  | duel | mist     | 单挑 / Duel | 一对一 / One against one |
            """
        );
        Write(
            "trophyUnlock",
            """
            | id | key   | kind    | what | trophies |
            |----|-------|---------|------|----------|
            | 1  | haze  | feature | mist | 200      |
            | 2  | cloud | feature | fog  | 400      |
            """
        );
        Assert.Equal(
            ["content/tables/trophyUnlock.md:4: no mode of mapMatch.md supports \"fog\""],
            ContentBuild.Read(_folder).Errors.Lines
        );
    }

    /// <summary>
    /// Replaces the whole file, so a test must write all the rows it still needs, also those that
    /// other tables refer to.
    /// </summary>
    private void Write(string table, string text) => File.WriteAllText($"{_folder}/tables/{table}.md", text);

    /// <summary>
    /// Turns the built tables into rows in a new module. Calling it twice with one build gives two
    /// sets of rows that share nothing that can be changed, which the test below relies on.
    /// </summary>
    private static DefineModule Load(ContentBuild build)
    {
        var module = new DefineModule();
        module.OnInit();
        foreach (var table in new[] { "attr", "skill", "attrGroup", "build", "direct" })
            module.LoadResource(table, build.Made[table]);
        return module;
    }

    [Fact]
    public void WrittenTablesLoadWithTheSameValues()
    {
        var build = ContentBuild.Read(_folder);
        Assert.Empty(build.Errors.Lines);

        var first = Load(build);
        var second = Load(build);
        var house = first.Get<BuildDefine>("house")!;
        // Only what a building brings grows.
        Assert.Equal(
            (10, 15, 4),
            (house.Levels[1].Attr.Attack, house.Levels[2].Attr.Attack, house.Levels[2].Effect.Attrs["health"])
        );
        Assert.Equal([5], house.Levels[1].Effect.DirectIds);
        // "strike 30" has become the id of the attrGroup row, 7, and the list of numbers handed
        // in, here only 30.
        var hit = Assert.Single(first.Get<SkillDefine>(2)!.attrEvent[SKILL_ATTR_EVENT.Hit].list);
        Assert.Equal((7, 30), (hit.groupIndex, Assert.Single(hit.param)));
        var zap = first.Get<DirectDefine>(5)!;
        // "house areas" lets zap aim at the building house and at an area of any name, but not at
        // a tower.
        Assert.Equal(
            (true, false, true),
            (
                zap.ValidTarget(DefineType.BuildByte, "house"),
                zap.ValidTarget(DefineType.BuildByte, "tower"),
                zap.ValidTarget(DefineType.AreaByte, "any")
            )
        );
        // The two calls differ in the second number alone: 1 passes for "self partner" and 2 does
        // not.
        Assert.Equal((true, false), (zap.ValidIdentity(1, 1, 1, 2), zap.ValidIdentity(1, 2, 1, 2)));

        Assert.Contains(
            "direct.zap.desc: It fells 30 of them",
            Encoding.UTF8.GetString(build.Words.LocalFile(english: true))
        );

        // Two matches with tables of their own do not see each other's changes.
        house.Levels[1].Effect.Attrs["health"] = 99;
        Assert.NotEqual(99, second.Get<BuildDefine>("house")!.Levels[1].Effect.Attrs["health"]);
        // A row knows the module that loaded it, so rows of two matches must not be mixed.
        Assert.Same(first, house.Module);
        Errors.Expect("数据异常 size=1 rows=0");
    }

    [Fact]
    public void EveryErrorIsReportedWithItsLineAndASuggestion()
    {
        Write(
            "skill",
            """
            | id | key  | casting | sped | does     |
            |----|------|---------|------|----------|
            | 2  | bolt | raedy   | 10   | strik 30 |
            | 2  | rain | ready   | 10   |          |
            | 4  | hail | ready   | 10   |
            | x  | snow | ready   | 10   |          |
            """
        );
        // The placeholder and the typed number stand in both languages, yet each is reported once
        // per row. The row hex breaks two rules, one in its text and one in how it is aimed.
        Write(
            "direct",
            """
            | id | key | aim    | use | name       | desc                    |
            |----|-----|--------|-----|------------|-------------------------|
            | 5  | zap | single | EB  | 雷击 / Zap | 射倒 30 人 / It fells 30 |
            | 6  | hex | single | EA  | 咒语 / Hex | {power} 点 / By {power} |
            | 7  | jab | single | EB  | 刺 / Jab   | {direct.zap.id} / Other |
            """
        );
        File.Delete($"{_folder}/tables/hero.md");
        // The first row may leave the Chinese column empty because its key is the Chinese text
        // already. BTN_CANCEL is only a name, so both languages are needed.
        File.WriteAllText(
            $"{_folder}/texts/battle.md",
            """
            | key        | 中文 | English         |
            |------------|------|-----------------|
            | 金币不足   |      | Not enough gold |
            | BTN_CANCEL | 取消 |                 |
            """
        );
        // Chinese strings in the source must exist among the texts too. The two files show it for
        // a message that is passed to a call and for one that a command returns; the empty string
        // beside it is not reported.
        Directory.CreateDirectory($"{_project}/src");
        File.WriteAllText(
            $"{_project}/src/Shop.cs",
            """
            if (gold < price) Toast.Warn("金币不够");
            """
        );
        Directory.CreateDirectory($"{_project}/src/Simulation/Game/Commands");
        File.WriteAllText(
            $"{_project}/src/Simulation/Game/Commands/Shop.cs",
            """
            return player.gold < price ? "金币太少" : "";
            """
        );
        // The list is sorted by path and line, not by the order in which the files were written
        // above, and errors on the same line follow their wording.
        Assert.Equal(
            [
                "content/tables/direct.md:3: a typed number is soon wrong: name it like \"{attack}\", and it follows the row",
                "content/tables/direct.md:4: desc: the row has no number {power}",
                "content/tables/direct.md:4: nobody can aim \"hex\" at a place: aim \"range\", or at \"road\" for roads on one's own land",
                "content/tables/direct.md:5: desc: the row has no number {direct.zap.id}",
                "content/tables/hero.md:1: the table is missing",
                "content/tables/skill.md:1: table \"skill\" has no column \"sped\", did you mean \"speed\"?",
                "content/tables/skill.md:3: casting: \"raedy\" is none of now, ready, sustained, readyandsustained, did you mean \"ready\"?",
                "content/tables/skill.md:3: does: there is no attrGroup \"strik\", did you mean \"strike\"?",
                "content/tables/skill.md:4: id 2 belongs to \"bolt\" in line 3",
                "content/tables/skill.md:5: 4 cells, but the table has 5 columns",
                "content/tables/skill.md:6: id: \"x\" is no whole number",
                "content/texts/battle.md:4: the text \"BTN_CANCEL\" is missing in one language",
                "src/Shop.cs:1: content/texts has no text \"金币不够\", did you mean \"金币不足\"?",
                "src/Simulation/Game/Commands/Shop.cs:1: content/texts has no text \"金币太少\", did you mean \"金币不足\"?",
            ],
            ContentBuild.Read(_folder).Errors.Lines
        );
    }
}

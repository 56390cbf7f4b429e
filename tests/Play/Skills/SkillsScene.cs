namespace Hexmarch.Tests;

using Game.Defines;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>Every skill of the table that shows something, cast again and again by somebody who has it.</summary>
public class SkillsScene : EffectGallery
{
    private const float Period = 3;

    private const float StarFallTime = 0.2f;

    /// <summary>When the first shot of every skill has landed, in seconds after the round began.</summary>
    private const float Impact = 1.5f;

    /// <summary>Who casts each skill on whom. Those that are not listed go from a capital to a building.</summary>
    private static readonly Dictionary<string, (string Caster, string Target)> Models = new()
    {
        ["arrow"] = ("buildings/arrow", "troops/footman"),
        ["ball"] = ("buildings/cannon", "troops/footman"),
        ["boulder"] = ("troops/catapult", "buildings/house"),
        ["broadside"] = ("troops/warship", "buildings/house"),
        ["bomb"] = ("troops/airship", "buildings/house"),
        ["duel"] = ("troops/knight", "troops/footman"),
        ["smash"] = ("troops/giant", "troops/footman"),
        ["blast"] = ("troops/mage", "troops/footman"),
        ["healing"] = ("troops/healer", "buildings/house"),
        ["seeker"] = ("troops/ranger", "troops/footman"),
        ["ray"] = ("troops/healer", "troops/footman"),
        ["charge"] = ("troops/rider", "troops/footman"),
        ["lick"] = ("areas/flames", "troops/footman"),
        ["flames"] = ("areas/flames", "troops/footman"),
        ["whirl"] = ("buildings/castle", "troops/footman"),
    };

    private readonly List<(string Key, SkillDefine Skill, Fighter Caster, Fighter Target)> _stands = [];

    protected override void Build()
    {
        BuildMeadow(distance: 21);
        foreach (var (key, id) in SkillIds())
        {
            var skill = GameCoreManager.single.GetSkill(id)!;
            if (skill.effect is null)
                continue;
            var column = _stands.Count % 5 * 6 - 13;
            var row = 9 - _stands.Count / 5 * 4;
            // A sabre reaches no further than the next cell.
            var apart = key == "charge" ? 1 : 3;
            var (caster, target) = Models.GetValueOrDefault(key, ("buildings/castle", "buildings/house"));
            var stand = (
                key,
                skill,
                Caster: Place(caster, Fighter.Cell(column, row), 1),
                Target: Place(target, Fighter.Cell(column + apart, row), 2)
            );
            _stands.Add(stand);
            Label(key, (stand.Caster.GetPosition() + stand.Target.GetPosition()) / 2);

            // All skills arrive together, so that one picture shows them all.
            var flight = BaseEngine.CalcGridTime(stand.Caster.GetPosition(), stand.Target.GetPosition(), skill.speed);
            if (key == "stars")
                flight += StarFallTime;
            // Blades are swung until the blow, and gone after it.
            if (skill.skillPlan == (int)SkillPlan.Multiple)
                flight = -skill.castTime;
            stand.Caster.CallLater(
                "cast",
                () => Cast(skill, stand.Caster, stand.Target),
                Impact - flight - skill.castTime,
                Period
            );
        }
    }

    [Fact]
    public void EverySkillIsSeenOnItsTargetAndLeavesNothingBehind()
    {
        Open(1920, 1080);
        Run(Impact - 0.2f);
        Screenshot("flight");
        Run(0.6f);
        Screenshot("after");
        Run(Period - 0.28f);
        var impact = Screenshot("impact");
        var without = ScreenshotWithoutEffects(_stands.SelectMany(stand => new[] { stand.Caster, stand.Target }));
        foreach (var (key, skill, caster, target) in _stands)
        {
            var changed = ChangedPixels(without, impact, target.GetPosition(), reach: 45 + 30 * skill.range);
            Assert.True(changed > 40, $"{key} changes only {changed} pixels at its target");
            caster.CancelCalls("cast");
        }

        Run(Period);
        Assert.Empty(Scenes.FindAll<BaseEngine>());
        Assert.Empty(Scenes.FindAll<Effect>());
    }

    private static void Cast(SkillDefine skill, Fighter caster, Fighter target) =>
        EngineService.single.MakeEngine(caster, skill).Set(target.GetPosition()).Set(target).Ignition();

    /// <summary>The game keeps no keys of skills, so they are read from the written table.</summary>
    private static IEnumerable<(string Key, int Id)> SkillIds() =>
        File.ReadLines(Path.Combine(Places.Root, "content", "tables", "skill.md"))
            .Select(line => line.Split('|', StringSplitOptions.TrimEntries))
            .Where(cells => cells.Length > 2 && int.TryParse(cells[1], out _))
            .Select(cells => (cells[2], int.Parse(cells[1])));
}

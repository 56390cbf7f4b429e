/*
 * Runs an AI side on a small hand-built map and checks which commands it issues. A test places
 * buildings and roads on the Match and calls Play, which steps the clock, lets the script think,
 * and turns the queued commands into text. The commands are read but not carried out, so the map
 * stays as the test laid it. Script and context live as long as the test object, so what the agent
 * remembers can be read after Play. The later tests call the difficulty, classification and item
 * helpers directly.
 */
namespace Hexmarch.Tests;

using System.Globalization;
using global::Game;
using global::Core.Defines;
using global::Game.AiScript;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>The decisions of one code agent on a small map, as seen in the commands that it queues.</summary>
public class CodeAgentTests
{
    private readonly Match _match = new(content: true);
    private readonly GamePlayer _side;
    private readonly GamePlayer _foe;
    private readonly AiGameScript _script = new();
    private readonly AiContext _context = new();

    private static readonly MapConfig NoSkills = new() { SkillDisabled = true };

    public CodeAgentTests()
    {
        _side = _match.Side(1);
        _foe = _match.Side(2);
        // A fixed seed keeps the agent's choices the same in each run, which the exact command
        // lists rely on.
        _script.SetRandom(new(5));
    }

    /// <summary>
    /// Runs four turns per second and returns the commands as text, such as "MoreMove 3,3+6,3 9,3 1".
    /// </summary>
    private List<string> Play(int brain, int seconds, MapConfig? rules = null, GamePlayer? side = null)
    {
        side ??= _side;
        _match.Board.MapConfig = rules;
        // Buildings and roads have to be in place by now, since Ready runs once, before the first
        // turn.
        _match.Logic.Ready();
        var agent = new AiInfo
        {
            id = side.id,
            brain = brain,
            player = side,
        };
        agent.list.AddRange(side.buildList);
        var commands = new List<string>();
        // Both ends count, so 6 seconds make 25 turns, from 0 to 6000 ms.
        for (var time = 0; time <= seconds * 1000; time += 250)
        {
            // The clock is set first, so that the script sees the new time. The same agent and
            // context are passed in each turn, which lets waits and targets last from one turn to
            // the next.
            _match.Core.SetRunTime(time);
            _script.Init(agent, _match.Core, _context);
            _script.Execute();
            foreach (var command in _match.Frames.GetAllAction(_match.Frames.CurrentFrame + 1))
                commands.Add(Text(PlayerAction.FromFrame((object?[])command!)!.Value));
        }
        return commands;
    }

    /// <summary>
    /// Lists such as the sources of a move are joined with a plus, numbers get at most two decimals
    /// and a decimal point in any culture, and strings pass unchanged. A command without data comes
    /// out as its bare name.
    /// </summary>
    private static string Text(PlayerAction action) =>
        string.Join(
            ' ',
            (action.data ?? [])
                .Select(part =>
                    part is object?[] ids
                        ? string.Join('+', ids)
                        : string.Create(CultureInfo.InvariantCulture, $"{part:0.##}")
                )
                .Prepend($"{action.action}")
        );

    /// <summary>
    /// Neither 22 nor 20 troops outnumber the 24 in the neutral house, but 42 do, so both sources
    /// must be in one command. Brain 95 lies in the Expert range.
    /// </summary>
    [Fact]
    public void ANeutralBuildingIsAttackedByEnoughSources()
    {
        GameBuild one = _match.Build(3, 3, "house", _side, 22);
        GameBuild two = _match.Build(9, 3, "house", _side, 20);
        GameBuild land = _match.Build(6, 3, "house", troops: 24);
        _match.Road(one, land).Road(two, land);
        Assert.Equal("MoreMove 3,3+9,3 6,3 1", Play(brain: 95, seconds: 6, NoSkills)[0]);
    }

    /// <summary>
    /// Only the 25 troops of the first house have a road to the 40 neutrals, as the second house
    /// stands alone. With no attack worth making, both are upgraded.
    /// </summary>
    [Fact]
    public void ATooStrongNeutralIsSkippedAndBuildingsUpgradeInstead()
    {
        GameBuild home = _match.Build(3, 3, "house", _side, 25);
        GameBuild land = _match.Build(6, 3, "house", troops: 40);
        _match.Road(home, land);
        _match.Build(12, 3, "house", _side, 30);
        Assert.Equal(["ChangeBuild 3,3 flat", "ChangeBuild 12,3 flat"], Play(brain: 95, seconds: 6, NoSkills));
    }

    [Fact]
    public void TheAttackersThatTogetherSufficeMarchOnACapitalFirst()
    {
        GameBuild near = _match.Build(3, 3, "mansion", _side, 90);
        GameBuild far = _match.Build(3, 9, "mansion", _side, 90);
        GameBuild capital = _match.Build(6, 3, "camp", _foe, 60);
        GameBuild cheap = _match.Build(3, 6, "house", _foe, 5);
        // The house with 5 troops looks like easier prey and is joined to one of the attackers,
        // yet the capital has to come first.
        _match.Road(near, capital).Road(far, capital).Road(near, cheap);
        Assert.Equal("MoreMove 3,3+3,9 6,3 1", Play(brain: 95, seconds: 6, NoSkills)[0]);
        // Partners may join in.
        Assert.Equal(capital, _context.GetTeamTarget(9, _side));
    }

    /// <summary>It does not matter how many men the partner has there himself.</summary>
    [Fact]
    public void TroopsThatWaitInAPartnersBuildingAttackFromThere()
    {
        var side = _match.Side(3, group: 5);
        var partner = _match.Side(4, group: 5);
        GameBuild home = _match.Build(3, 3, "castle", side, 10);
        GameBuild front = _match.Build(6, 3, "house", partner, 2);
        GameBuild enemy = _match.Build(9, 3, "house", _foe, 8);
        // The waiting troops are entered under the side's id in the partner's building. The move
        // must start from there, at 6,3, although the side's own castle is at 3,3.
        front.BattleProp.GroupHealth.Append(new(side.id, 40));
        _match.Road(home, front).Road(front, enemy);
        Assert.Equal("MoreMove 6,3 9,3 1", Play(brain: 95, seconds: 6, NoSkills, side)[0]);
    }

    [Theory]
    [InlineData(false, "AutoMoreMove 3,3 6,3 retain 65")]
    // Twice, as nobody plays the commands here.
    [InlineData(true, "CancelAuto 3,3", "CancelAuto 3,3")]
    public void BehindTheFrontTroopsFollowAStandingOrderUntilTheFrontIsFull(bool isFull, params string[] commands)
    {
        GameBuild rear = _match.Build(3, 3, "castle", _side, 130);
        GameBuild front = _match.Build(6, 3, "castle", _side, 80);
        GameBuild enemy = _match.Build(9, 3, "castle", _foe, 130);
        rear.strengthenId = 1;
        front.strengthenId = 1;
        _match.Road(rear, front).Road(front, enemy);
        if (isFull)
        {
            front.BattleProp.Health = front.BattleProp.AllHealth;
            // Play does not carry out commands, so the standing order that is to be cancelled is
            // set up through the rules directly, with the same retain and 65 that the agent gives
            // in the other case.
            _match.Logic.AutoGoTo(_side.id, rear.GetPosition(), front.GetPosition(), "retain", 65, null);
        }
        _context.Victory = VictoryType.TimeSurvive;
        Assert.Equal(commands, Play(brain: 95, seconds: 6, NoSkills));
    }

    [Fact]
    public void ATargetThatNobodyCanAttackIsLeftForAnother()
    {
        GameBuild empty = _match.Build(3, 3, "house", _side, 2);
        GameBuild capital = _match.Build(6, 3, "camp", _foe, 20);
        GameBuild full = _match.Build(3, 9, "mansion", _side, 90);
        GameBuild cheap = _match.Build(6, 9, "house", _foe, 5);
        _match.Road(empty, capital).Road(full, cheap);
        // The two pairs are not joined, so the 2 troops at 3,3 are all that could march on the
        // capital. Other commands may come before the expected one, hence the search through the
        // whole list.
        Assert.Contains("MoreMove 3,9 6,9 0.7", Play(brain: 95, seconds: 12, NoSkills));
    }

    [Fact]
    public void CardsShopAndBadgesFollowGoldAndLevel()
    {
        _match.Build(3, 3, "house", _side, 5);
        _side.level = 1;
        _side.gold = 100;
        var commands = Play(brain: 95, seconds: 30);
        Assert.Contains(commands, command => command.StartsWith("SelectCard"));
        Assert.Contains("LevelUpShop", commands);
        Assert.Contains(commands, command => command.StartsWith("BuyItemToBuild") && command.EndsWith(" 3,3"));

        // A second test object brings its own match, script and context, so nothing from the first
        // run carries over. With 5 troops and no road there is no move or upgrade either, which is
        // why the list can be empty.
        var forbidden = new CodeAgentTests();
        forbidden._match.Build(3, 3, "house", forbidden._side, 5);
        forbidden._side.level = 1;
        forbidden._side.gold = 100;
        Assert.Empty(
            forbidden.Play(
                95,
                30,
                new()
                {
                    CardDisabled = true,
                    GoldDisabled = true,
                    BadgeDisabled = true,
                    ItemDisabled = true,
                    SkillDisabled = true,
                }
            )
        );
    }

    /// <summary>
    /// The ranges start at 50, 70 and 90, and each start belongs to the higher level.
    /// </summary>
    [Theory]
    [InlineData(49, AiDifficulty.Easy)]
    [InlineData(50, AiDifficulty.Normal)]
    [InlineData(69, AiDifficulty.Normal)]
    [InlineData(70, AiDifficulty.Hard)]
    [InlineData(89, AiDifficulty.Hard)]
    [InlineData(90, AiDifficulty.Expert)]
    public void ABrainDecidesTheLevel(int brain, AiDifficulty level) =>
        Assert.Equal(level, AiDifficultyManager.GetDifficultyFromBrain(brain));

    [Fact]
    public void AHigherBrainActsFasterAndAgentsDiffer()
    {
        var expert = AiDifficultyManager.CloneConfig(AiDifficultyManager.GetDefaultConfig(AiDifficulty.Expert));
        // TuneByBrain changes the object it is given, so it gets a clone and the defaults are left
        // alone.
        AiDifficultyManager.TuneByBrain(expert, 100);
        Assert.Equal((new Vector2Int(4, 7), new Vector2Int(1000, 1500)), (expert.thinkInterval, expert.actionDelay));
        var beginner = AiDifficultyManager.CloneConfig(AiDifficultyManager.GetDefaultConfig(AiDifficulty.Easy));
        AiDifficultyManager.TuneByBrain(beginner, 0);
        Assert.Equal(
            (new Vector2Int(16, 26), 0.36f, 0.88f),
            (beginner.thinkInterval, beginner.minHealthPercent, MathF.Round(beginner.upgradeThreshold, 4))
        );

        AiDifficultyConfig Of(int id) =>
            AiDifficultyManager.GetAgentConfig(
                new()
                {
                    id = id,
                    brain = 60,
                    player = _side,
                },
                null
            );
        // The variation follows the agent's id: asking twice for one id gives equal values, and
        // another id gives a different one.
        Assert.Equal(Of(1).targetQuality, Of(1).targetQuality);
        Assert.NotEqual(Of(1).targetQuality, Of(2).targetQuality);
        Assert.Equal([5, 2, 2, 1], AiDifficultyManager.GetDefaultConfig(AiDifficulty.Normal).behaviorWeights);
    }

    /// <summary>
    /// A key that is set decides first: EB needs no targets, PA goes by the targets with the mode
    /// at 0, and arrow gives None for the same 8 and 1 that mean EnemyBuilding when the key is
    /// empty. Targets and mode decide together when there is no key.
    /// </summary>
    [Theory]
    [InlineData("EB", 0, 0, DirectUsage.EnemyBuilding)]
    [InlineData("PA", 8, 0, DirectUsage.EnemyArea)]
    [InlineData("PA", 2, 0, DirectUsage.FriendArea)]
    [InlineData("arrow", 8, 1, DirectUsage.None)]
    [InlineData("", 8, 1, DirectUsage.EnemyBuilding)]
    [InlineData("", 6, 1, DirectUsage.FriendBuilding)]
    [InlineData("", 1, 1, DirectUsage.None)]
    [InlineData("", 0, 2, DirectUsage.FriendBuilding)]
    [InlineData("", 12, 3, DirectUsage.EnemyArea)]
    public void DirectsAreClassifiedByKeyTargetsAndMode(string key, int whom, int aim, DirectUsage usage) =>
        Assert.Equal(
            usage,
            AiDirectUsageTools.Classify(
                new()
                {
                    Key = key,
                    TargetIdentity = (TargetIdentityDefine)whom,
                    TargetMode = (TargetModeDefine)aim,
                }
            )
        );

    /// <summary>With the tables alone: a room host loads no texts.</summary>
    [Fact]
    public void CardsAreClassifiedByEffectAndItemsByCategory()
    {
        // Cards are looked up by the last part of their dotted name, which must be unique or
        // ToDictionary throws.
        var found = _match
            .Tables.GetAll<Card>()
            .ToDictionary(card => card.Name.Split('.')[^1], AiDataAnalyzer.ClassifyCard);
        foreach (
            var (type, cards) in new Dictionary<AiDataAnalyzer.EffectType, string>
            {
                [AiDataAnalyzer.EffectType.Recover] = "conscription granary",
                [AiDataAnalyzer.EffectType.Attack] = "blades gunnery sapping",
                [AiDataAnalyzer.EffectType.Defense] = "shields walls",
                [AiDataAnalyzer.EffectType.Speed] = "march",
                [AiDataAnalyzer.EffectType.Buff] = "taxes medics drums",
                [AiDataAnalyzer.EffectType.Utility] = "scouts",
            }
        )
        {
            Assert.All(cards.Split(' '), card => Assert.Equal(type, found[card]));
        }
        Assert.DoesNotContain(
            _match.Tables.GetAll<Tool>(),
            tool => AiDataAnalyzer.ClassifyTool(tool) == AiDataAnalyzer.EffectType.Unknown
        );
        Assert.Equal(
            AiDataAnalyzer.EffectType.Control,
            AiDataAnalyzer.ClassifyTool(new() { Type = "use", Category = "quagmire" })
        );
        var analyzer = new AiDataAnalyzer();
        Assert.Equal(0, analyzer.ScoreCard(11, AiBehavior.Support));
        analyzer.Analyze(_match.Tables);
        // AiBehavior is an enum here, whereas AiSoulTests creates a class of that name. The score
        // was 0 before Analyze read the tables, and now depends on the strategy: 15 for the last
        // value and 5 for the others.
        Assert.Equal([5, 5, 5, 15], Enum.GetValues<AiBehavior>().Select(strategy => analyzer.ScoreCard(11, strategy)));
        Assert.Equal((15, 8), (analyzer.ScoreBadge(1, isFront: true), analyzer.ScoreBadge(1, isFront: false)));
        Assert.Equal(15, analyzer.ScoreConsumable(36, AiBehavior.Defense));
    }

    [Fact]
    public void ItemStrategiesGiveAConditionAndATarget()
    {
        GameBuild capital = _match.Build(3, 3, "camp", _side, 50);
        GameBuild front = _match.Build(6, 3, "house", _side, 10);
        GameBuild weak = _match.Build(9, 3, "house", _foe, 5);
        GameBuild strong = _match.Build(6, 6, "house", _foe, 30);
        _match.Road(capital, front).Road(front, weak).Road(front, strong).Logic.Ready();
        var attacking = new ItemSituation(_side, _side.buildList, AiBehavior.Attack);
        (int Item, bool Now, GameBuild Where)[] uses =
        [
            (29, true, weak),
            (31, true, weak),
            (33, true, capital),
            (35, false, front),
            (37, true, front),
            (38, false, weak),
        ];
        foreach (var (item, now, where) in uses)
        {
            var use = AiItemStrategyManager.Instance.Get(item)!;
            // A target is found even where the condition fails, as with items 35 and 38, so a
            // caller has to ask for both.
            Assert.Equal((now, where), (attacking.CheckItemCondition(use), attacking.FindItemTarget(use)));
        }
        Assert.True(attacking.CheckItemCondition(new(0, ItemCondition.FrontLowHealth, ItemTarget.Self, 0.5f, 0)));
        // Both enemy houses border on the front house and not on the capital, so no enemy counts
        // as near the base.
        Assert.False(attacking.CheckItemCondition(new(0, ItemCondition.EnemyNearBase, ItemTarget.Self, 0, 0)));
        Assert.All([39, 99], item => Assert.Null(AiItemStrategyManager.Instance.Get(item)));
    }
}

namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.AiScript;
using global::Game.Basics;
using MessagePack;

/// <summary>What computer players do about a knight who stands alone before their capital and wears it down.</summary>
public class SallyTests
{
    private const int Knight = 1;

    private readonly Match _match = new(content: true);
    private readonly GamePlayer _player;
    private readonly GameBuild _home;

    public SallyTests()
    {
        _player = _match.Side(1);
        _home = _match.Build(3, 3, "castle", _player, troops: 100);
        _player.account.heroMap = new()
        {
            [Knight] = new()
            {
                Id = Knight,
                Level = 1,
                TrickIds = [],
            },
        };
    }

    private GameUnit Hero => _player.heroUnit[0];

    private GameBuild Besiege(GamePlayer computer, int troops)
    {
        computer.account.characterId = 1;
        var capital = _match.Build(9, 3, "castle", computer, troops);
        _match.Road(_home, capital).Logic.Ready();
        Order(GameAction.UnitRecruit, Knight);
        Order(GameAction.UnitMove, Hero.IdProp.Id, capital.GetId());
        return capital;
    }

    private void Order(GameAction action, params object?[] data) =>
        Assert.Equal("", _match.Logic.HandleGameAction(new(_player.id, action, data)));

    [Theory]
    [InlineData(AiMode.Easy)]
    [InlineData(AiMode.Normal)]
    [InlineData(AiMode.Hard)]
    [InlineData(AiMode.Hell)]
    public void EveryDifficultyMeetsALoneHero(AiMode mode)
    {
        var computers = _match.Core.RegisterModule(new GameAiModule());
        computers.Restart();
        _match.Logic.SetAiModule(computers);
        var capital = Besiege(_match.Logic.MakeAi(2, 0, 50, mode), troops: 88);
        _match.Run(30_000);
        Assert.Equal(GameUnitStatus.Die, Hero.status);
        Assert.InRange(capital.BattleProp.Health, 50, 130);
    }

    /// <summary>The commands of a room's bot reach the peers as bytes.</summary>
    [Fact]
    public void ABotOfARoomMeetsHimToo()
    {
        var computer = _match.Side(2);
        var capital = Besiege(computer, troops: 88);
        var agent = new AiInfo
        {
            id = computer.id,
            brain = 95,
            player = computer,
        };
        agent.list.Add(capital);
        // Commands wait for it, because these frames are not played from the queue.
        const int FirstFrame = 1;
        var bot = new AiGameScript();
        bot.SetRandom(new(5));
        for (var time = 200; time <= 40_000; time += 200)
        {
            _match.Run(time).Core.SetRunTime(time);
            bot.Init(agent, _match.Core, new());
            bot.Execute();
            var commands = MessagePackSerializer.Serialize(_match.Frames.GetAllAction(FirstFrame));
            foreach (var command in MessagePackSerializer.Deserialize<object?[]>(commands))
                _match.Logic.HandleAction((object?[])command!);
        }
        Assert.Equal(GameUnitStatus.Die, Hero.status);
    }

    /// <summary>They must beat him, and the rest must hold the capital against the army next door or on its way.</summary>
    [Theory]
    [InlineData(88, 100, 0, "Done")]
    [InlineData(45, 0, 0, "Nothing")]
    [InlineData(88, 130, 0, "Nothing")]
    [InlineData(88, 60, 60, "Nothing")]
    public void AGarrisonStaysWhereTheSallyWouldLoseTheCapital(
        int garrison,
        int nextDoor,
        int onTheirWay,
        string answer
    )
    {
        var computer = _match.Side(2);
        var capital = Besiege(computer, garrison);
        _match.Run(12_000);
        Assert.False(Hero.MoveProp.Moving);
        capital.BattleProp.Health = garrison;
        _home.BattleProp.Health = nextDoor + onTheirWay;
        _match.Logic.GoToMove(_player.account, _home, capital, onTheirWay, null);
        Assert.Equal(answer, new NodeRunner(_match, computer, "Sally").Ask(capital));
    }

    /// <summary>
    /// A strong hero can walk into a capital whose men have gone to take a village. While he is far away they go, or he would keep a
    /// whole side at home.
    /// </summary>
    [Fact]
    public void MenStayInACapitalWithAHeroAtItsGates()
    {
        var computer = _match.Side(2);
        var capital = Besiege(computer, troops: 88);
        _match.Road(capital, _match.Build(9, 9, "house", null, troops: 10)).Logic.Ready();
        var runner = new NodeRunner(_match, computer, "FindAttackTarget roads=1");
        Assert.StartsWith("Find (9, 9)", runner.Ask(capital));

        _match.Run(12_000);
        capital.BattleProp.Health = 88;
        Assert.StartsWith("UnFind", runner.Ask(capital));
    }

    /// <summary>As after an airship, which burns everybody inside.</summary>
    [Fact]
    public void NeighboursComeToACapitalThatIsNearlyEmptyWithAHeroAtItsGates()
    {
        var computer = _match.Side(2);
        var capital = Besiege(computer, troops: 88);
        computer.baseBuild = capital;
        var village = _match.Build(9, 9, "house", computer, troops: 20);
        _match.Road(capital, village).Logic.Ready();
        var runner = new NodeRunner(_match, computer, "FindThreat");
        _match.Run(12_000);
        village.BattleProp.Health = 20;
        capital.BattleProp.Health = 88;
        Assert.StartsWith("UnFind", runner.Ask(capital));
        capital.BattleProp.Health = 0;
        Assert.StartsWith($"Find {capital.GetPosition()}", runner.Ask(capital));
    }

    /// <summary>
    /// The upgrade would leave more men than the hero has health, but he costs men for as long as he stands there. The careful
    /// keep theirs while he is still coming.
    /// </summary>
    [Theory]
    [InlineData("UpgradeRisk", "Danger")]
    [InlineData("UpgradeRisk siege=1", "Safe")]
    public void NobodyPaysForAnUpgradeWithAHeroAtTheGates(string question, string whileHeComes)
    {
        var computer = _match.Side(2);
        var capital = Besiege(computer, troops: 92);
        _home.BattleProp.Health = 0;
        var runner = new NodeRunner(_match, computer, question);
        Assert.Equal(whileHeComes, runner.Ask(capital));
        _match.Run(12_000);
        capital.BattleProp.Health = 130;
        Assert.Equal("Danger", runner.Ask(capital));
    }

    [Fact]
    public void ANeighbourHelpsAWeakGarrisonOnce()
    {
        var computer = _match.Side(2);
        var village = _match.Build(9, 9, "mansion", computer, troops: 80);
        var capital = Besiege(computer, troops: 88);
        _match.Road(village, capital).Logic.Ready();
        _match.Run(12_000);
        capital.BattleProp.Health = 30;
        var runner = new NodeRunner(_match, computer, "Sally");
        Assert.Equal(["Done", "Nothing"], new[] { 1, 2 }.Select(_ => runner.Ask(capital)));
        Assert.Equal(30, capital.BattleProp.Health);
        _match.Run(30_000);
        Assert.Equal(GameUnitStatus.Die, Hero.status);
    }
}

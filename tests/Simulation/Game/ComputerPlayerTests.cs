namespace Hexmarch.Tests;

using global::Game;
using global::Core.Basics;
using global::Core.Defines;
using global::Game.AiScript;

public class ComputerPlayerTests
{
    private sealed class Mind(List<string> turns) : IAiScript
    {
        public void Run(AiInfo agent, global::Core.Core core) => turns.Add($"{agent.id} {agent.list.Count}");
    }

    [Fact]
    public void ComputerPlayersTakeTurnsAndKnowWhatTheyOwn()
    {
        var match = new Match();
        var ai = match.Core.RegisterModule(new GameAiModule());
        match.Logic.SetAiModule(ai);
        var turns = new List<string>();
        foreach (var mode in new[] { AiMode.Easy, AiMode.Hard })
            ai.scripts[mode] = new Mind(turns);
        var sides = new[] { AiMode.Easy, AiMode.Hard, AiMode.Normal, AiMode.Easy }
            .Select((mode, i) => match.Logic.MakeAi(i + 1, 0, 50, mode))
            .ToList();
        for (var i = 0; i < 4; i++)
            match.Build(i, 1, "house", sides[i]);
        match.Build(1, 5, "house", sides[0]);
        match.Logic.Ready();

        match.Run(5 * 200);
        Assert.Equal(["1 2", "2 1", "4 1", "1 2"], turns);
        match.Logic.StopPlayer(sides[1]);
        match.Logic.RemoveBuild(1, sides[0].buildList[0]);
        turns.Clear();
        match.Run(8 * 200);
        Assert.Equal(["4 1", "1 1"], turns);
        Assert.Empty(ai.GetBuilds(2));

        ai.RecordMoveTime(1, "to", 5);
        Assert.Equal(
            [false, true, true, false, true],
            [
                ai.CheckMoveCooldown(1, "to", 9.5f, 5),
                ai.CheckMoveCooldown(1, "to", 10, 5),
                ai.CheckMoveCooldown(1, "fro", 0, 5),
                ai.CheckMoveCooldown(7, "to", 10, 5),
                ai.CheckDecisionCooldown(1, "to", 0, 5),
            ]
        );

        // The next match on these modules starts without them.
        match.Logic.BeEnd();
        turns.Clear();
        match.Run(10 * 200);
        Assert.Empty(turns);
    }

    private sealed class Code(List<int> turns) : AiScriptBase
    {
        public override void Execute() => turns.Add(_aiInfo.id);
    }

    [Fact]
    public void CodeAgentsRunOnlyOnTheMaster()
    {
        var turns = new List<int>();
        var match = new Match();
        var ai = match.Core.RegisterModule(new ServerAiModule { makeScript = () => new Code(turns) });
        match.Logic.SetAiModule(ai);
        (AiMode Mode, int Least, int Most)[] strengths =
        [
            (AiMode.Easy, 10, 44),
            (AiMode.Normal, 45, 69),
            (AiMode.Hard, 65, 89),
            (AiMode.Hell, 85, 99),
            (AiMode.Custom, 7, 7),
        ];
        for (var i = 0; i < strengths.Length; i++)
        {
            match.Logic.MakeAi(i + 1, 0, brain: 7, strengths[i].Mode);
            Assert.InRange(ai.GetAgent(i + 1)!.brain, strengths[i].Least, strengths[i].Most);
        }
        match.Run(1000);
        Assert.Empty(turns);
        ai.master = true;
        match.Run(2200);
        Assert.Equal([1, 2, 3, 4, 5, 1], turns);
    }

    private sealed class Fool : AiScriptBase
    {
        public override void Execute() => throw new InvalidOperationException("no idea");
    }

    [Fact]
    public void AnAgentThatThrowsDoesNotAbortTheStep()
    {
        using var log = PlatformLog.Capture();
        var match = new Match(content: true);
        var ai = match.Core.RegisterModule(new ServerAiModule { master = true, makeScript = () => new Fool() });
        match.Logic.SetAiModule(ai);
        var home = match.Build(1, 1, "house", match.Side(1), 5);
        match.Logic.Ready();
        ai.CreateAgent(1, 50, match.Side(1));
        match.Run(10000);
        Assert.InRange(home.BattleProp.Health, 6, 20);
        Errors.Expect("no idea");
    }

    [Fact]
    public void ARestartedMatchResetsItsAgents()
    {
        var minds = 0;
        var match = new Match();
        var ai = match.Core.RegisterModule(
            new ServerAiModule
            {
                master = true,
                makeScript = () =>
                {
                    minds++;
                    return new Code([]);
                },
            }
        );
        match.Logic.SetAiModule(ai);
        for (var begun = 1; begun <= 2; begun++)
        {
            ai.Restart();
            ai.CreateAgent(1, 50, match.Side(1));
            match.Run(begun * 1000);
            Assert.Equal((begun, 0), (minds, ai.Context.TeamAttackTargets.Count));
            ai.Context.SetAttackTarget(1, match.Side(1), match.Build(begun, 1, "house"));
        }
    }

    [Fact]
    public void PartnersJoinAnAttackThatStillHasATarget()
    {
        var match = new Match();
        var one = match.Side(1, group: 1);
        var two = match.Side(2, group: 1);
        var foe = match.Side(3, group: 2);
        var first = match.Build(1, 1, "house", foe);
        var second = match.Build(3, 1, "house", foe);
        var context = new AiContext();
        context.SetAttackTarget(3, foe.account, match.Build(5, 1, "house", one));
        context.SetAttackTarget(1, one.account, first);
        context.SetAttackTarget(2, two.account, second);
        Assert.Equal(
            [second, first],
            new Build?[] { context.GetTeamTarget(1, one.account), context.GetTeamTarget(2, two.account) }
        );
        first.status = global::Game.Basics.GameBuildStatus.Destroy;
        Assert.Null(context.GetTeamTarget(2, two.account));
        context.SetAttackTarget(2, two.account, null);
        Assert.Null(context.GetTeamTarget(1, one.account));
    }
}

namespace Hexmarch.Matches;

using Game;
using Hexmarch.Flow;
using Kiv;

/// <summary>
/// A newcomer who also uses what the lessons and the HUD show: talents, the hero, the skill, items and badges.
/// </summary>
public sealed class Pupil(ComputerMatch match, int side) : Newcomer(match, side)
{
    private const int ThoughtsPerPurchase = 3;

    /// <summary>Computer players have nodes for all of this, so the pupil borrows them.</summary>
    private const string Habits = """
        start
            CheckLevelUpCard
                CanLevelUp: ExecuteLevelUpCard
            LeadHero
            UseSkill
            UseItem
            BuyBadge
            BuyItem reserve=15 without="movingCity"
        """;

    private readonly AiScriptTools.GraphScript _habits = new(
        new FlowGraph(new("pupil", Habits), AiScriptTools.MakeVocabulary(), [])
    );
    private int _thoughts;

    protected override void Think()
    {
        base.Think();
        if (_thoughts++ % ThoughtsPerPurchase > 0)
            return;
        var agent = new AiInfo { id = Player.id, player = Player };
        agent.list.AddRange(Player.buildList);
        _habits.Run(agent, Match.Core);
    }
}

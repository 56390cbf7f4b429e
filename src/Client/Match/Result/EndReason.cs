namespace project.game.page;

using Game.Basics;
using Game.Defines;
using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>Says in one sentence why the local player's battle has ended, and when.</summary>
/// <param name="own">the local player's side</param>
/// <param name="sides">all sides that have a seat</param>
internal sealed class EndReason(GamePlayer own, List<GamePlayer> sides)
{
    /// <summary>The sides of players who have left, which the rules take for a surrender.</summary>
    public required IReadOnlySet<int> Leavers { get; init; }

    /// <summary>Whoever took the map's target first.</summary>
    public required GamePlayer? Taker { get; init; }

    /// <summary>Empty when no side was beaten and there is time left: the player has reached the map's goal, or the line broke.</summary>
    public string Tell()
    {
        var rivals = sides.ToLookup(IsRival);
        if (LastToFall(rivals[false]) is { } ownFall)
            return TellFall(ownFall);
        if (LastToFall(rivals[true]) is { } fall)
            return TellFall(fall);
        if (IsTimeUp())
            return TellTimeUp(rivals[false], rivals[true]);
        return Taker is not null && IsRival(Taker)
            ? Texts.Translate(
                "RESULT_TARGET_TAKEN",
                NameOf(Taker),
                DateTools.GetEasyFormatTime(Game.Global.gameTime / 1000)
            )
            : "";
    }

    private static bool IsTimeUp() =>
        GameCoreManager.single is { TimeOut: >= 1 and var limit } && Game.Global.gameTime >= limit;

    /// <summary>Null while one of them fights on.</summary>
    private static GamePlayer? LastToFall(IEnumerable<GamePlayer> party) =>
        party.Any(side => side.live) ? null : party.MaxBy(side => side.endTime);

    private bool IsRival(GamePlayer side) => side.Party != own.Party;

    private string TellFall(GamePlayer fallen)
    {
        var time = DateTools.GetEasyFormatTime(fallen.endTime / 1000);
        return (fallen == own, fallen.beatenBy) switch
        {
            (true, null) => Texts.Translate("RESULT_YOU_SURRENDERED", time),
            (_, { } taker) when fallen.hasLostGreatBase => Texts.Translate(
                "RESULT_GREAT_BASE",
                NameOf(taker),
                NameOf(fallen),
                time
            ),
            (true, { } taker) => Texts.Translate("RESULT_CAPITAL_LOST", NameOf(taker), time),
            (false, null) when Leavers.Contains(fallen.id) => Texts.Translate("RESULT_LEFT", fallen.name, time),
            (false, null) => Texts.Translate("RESULT_SURRENDERED", NameOf(fallen), time),
            (false, { } taker) when taker == own => Texts.Translate("RESULT_CAPITAL_WON", NameOf(fallen), time),
            (false, { } taker) => Texts.Translate("RESULT_CAPITAL_TAKEN", NameOf(taker), NameOf(fallen), time),
        };
    }

    /// <summary>In a match the buildings decide then, unless the map has a target or counts points.</summary>
    private static string TellTimeUp(IEnumerable<GamePlayer> partners, IEnumerable<GamePlayer> rivals)
    {
        var rule = GameCoreManager.single.MapConfig?.RankRule;
        if (GameCoreManager.single.MapType != MapType.Match || rule is RankRule.TargetCapture or RankRule.Score)
            return Texts.Translate("BATTLE_TIME_IS_UP");
        var most = rivals.GroupBy(side => side.Party).Select(Buildings).DefaultIfEmpty().Max();
        return Texts.Translate("RESULT_TIME_IS_UP", Buildings(partners), most);

        static int Buildings(IEnumerable<GamePlayer> party) => party.Sum(side => side.GetBuild());
    }

    public static string NameOf(GamePlayer side) =>
        side is { isPlayer: true, ai: false } ? side.name : Texts.Translate(side.name);
}

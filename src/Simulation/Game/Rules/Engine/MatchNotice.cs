namespace Game;

using Game.Basics;

/// <summary>What the rules tell the players. <see cref="GameCore"/> turns it into messages for the HUD.</summary>
public abstract record MatchNotice
{
    public sealed record Kill(GamePlayer? Winner, GamePlayer Eliminated) : MatchNotice;

    /// <param name="FormerOwner">The side's id; 0 for nobody.</param>
    /// <param name="FormerKind">The name of what the building was: a capture changes its kind.</param>
    public sealed record Capture(GamePlayer? Winner, GameBuild Build, int FormerOwner, string? FormerKind)
        : MatchNotice;

    public sealed record Surrender(GamePlayer Player, bool HasLeft) : MatchNotice;

    public sealed record CapitalMoved(GamePlayer Player) : MatchNotice;

    /// <summary>The text of a map's event.</summary>
    public sealed record Event(string Text) : MatchNotice;

    /// <summary>Every building grows faster from now on.</summary>
    public sealed record Production(int Stage) : MatchNotice;

    public sealed record DoubleGold : MatchNotice;

    /// <param name="Tag">"FIRST_KILL", "FIRST_CAPTURE" or "FIRST_KEY"</param>
    public sealed record Achievement(string Tag, GamePlayer Player) : MatchNotice;
}

namespace Kiv;

using Game;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The colours of a side. They tell the owner or, if the player prefers, what the owner is to him. The map and every screen
/// around it ask here, so that one side has one colour.
/// </summary>
public static class SideLook
{
    private static readonly Colour DarkInk = new(0.17f, 0.13f, 0.1f);
    private static readonly Colour LightInk = new(1f, 1f, 1f);

    private static bool ShowsPlayers => Global.showType == ShowType.Player;

    /// <summary>The key in the colour and material settings.</summary>
    public static string Key(Identity identity, Relation relation) =>
        (ShowsPlayers ? Enum.GetName(identity) : Enum.GetName(relation)) ?? nameof(Identity.None);

    public static Colour Colour(Identity identity, Relation relation) =>
        ColorTools.Get(ShowsPlayers ? "Player" : "Relation", Key(identity, relation));

    /// <param name="number">of the side, as seats, chats and reports name it</param>
    public static Colour OfSide(int number)
    {
        var identity = (Identity)Global.GetIdentity(number);
        return Colour(identity, RelationOf(identity));
    }

    /// <summary>A team match has a red and a blue side, whatever colours their players have.</summary>
    public static Colour OfTeam(int team) => team == 1 ? new(0.9f, 0.2f, 0.2f) : new(0.2f, 0.4f, 0.9f);

    /// <summary>None outside a match.</summary>
    public static Relation RelationOf(Identity identity)
    {
        var side = PlayerService
            .single.GetPlayerList()
            ?.Find(side => (Identity)Global.GetIdentity(side.id) == identity);
        return Global.GetRelation(side?.account);
    }

    /// <summary>An attack has the colour of its player. Where sides have no colours of their own, it looks hostile.</summary>
    public static Colour OfAttack() =>
        ShowsPlayers ? Colour((Identity)Global.playerId, Relation.Self) : Colour(Relation.Enemy);

    public static Colour Colour(Relation relation) => ColorTools.Get("Relation", relation.ToString());

    /// <summary>White cannot be read on this colour.</summary>
    public static bool IsLight(Colour colour) => 0.3f * colour.R + 0.59f * colour.G + 0.11f * colour.B > 0.52f;

    public static Colour InkOn(Colour colour) => IsLight(colour) ? DarkInk : LightInk;

    /// <summary>A side's colour for a text on light paper.</summary>
    public static Colour OnPaper(Colour colour) => IsLight(colour) ? colour.Lit(0.65f) : colour;

    public static Material? Material(string category, Identity identity, Relation relation) =>
        MaterialTools.Get(category, Key(identity, relation));
}

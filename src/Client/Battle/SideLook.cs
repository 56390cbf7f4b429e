namespace Kiv;

using Game;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The colours of a side. They tell the owner or, if the player prefers, what the owner is to him. Models, plates and
/// territories all ask here, so that one side has one colour.
/// </summary>
public static class SideLook
{
    private static bool ShowsPlayers => Global.showType == ShowType.Player;

    /// <summary>The key in the colour and material settings.</summary>
    public static string Key(Identity identity, Relation relation) =>
        (ShowsPlayers ? Enum.GetName(identity) : Enum.GetName(relation)) ?? nameof(Identity.None);

    public static Colour Colour(Identity identity, Relation relation) =>
        ColorTools.Get(ShowsPlayers ? "Player" : "Relation", Key(identity, relation));

    public static Colour Colour(Relation relation) => ColorTools.Get("Relation", relation.ToString());

    public static Material? Material(string category, Identity identity, Relation relation) =>
        MaterialTools.Get(category, Key(identity, relation));
}

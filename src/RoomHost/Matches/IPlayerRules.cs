namespace Game.ClientServer;

using Game.Defines;

/// <summary>
/// What a hosted match has to know of the rules of players' profiles, which live in the client. The program supplies it,
/// and installs the client's room codec beside it.
/// </summary>
public interface IPlayerRules
{
    /// <summary>The default loadout, and how a player's own is read: exactly as a client has them.</summary>
    PlayerRenderConfig CreateRenderConfig();

    bool IsFeatureUnlocked(string feature, int trophy);
}

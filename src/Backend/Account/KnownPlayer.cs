namespace Hexmarch.Backend;

/// <summary>An account that was used on this computer.</summary>
/// <param name="Key">Names the file with its code, and what is new on this computer.</param>
/// <param name="Server">The address that has accepted the code last.</param>
/// <param name="Id">The account's. It is empty until a login from before the player codes has been accepted once more.</param>
/// <param name="Suffix">Ends the names of the player's things on this computer, since two servers may give the same id.</param>
public sealed record KnownPlayer(string Key, string Server, string Id, string Suffix, string Name, string Avatar)
{
    /// <summary>Of a player who has chosen neither. The name is a text key.</summary>
    public const string GuestName = "体验玩家",
        GuestAvatar = "adult_1";

    /// <summary>
    /// False for a player who was taken off the list. What is theirs on this computer waits for their next login with the code.
    /// </summary>
    public bool IsListed { get; init; } = true;

    /// <summary>Has not logged out, so the next start logs in without a click.</summary>
    public bool IsIn { get; init; }

    /// <summary>The first who has begun here at this server. What is drawn and built offline is theirs too.</summary>
    public bool IsFirst { get; init; }

    /// <summary>The name of the player's store, and part of the names of other files.</summary>
    public string Store => Id + Suffix;

    /// <summary>The player code. Empty when this computer does not know it: the data folder may have come from another one.</summary>
    public string Code => SecretFile.Read(SecretName) ?? "";

    internal string SecretName => $"player-{Key}";

    internal static KnownPlayer Read(Json entry) =>
        new(
            entry["key"].Text,
            entry["server"].Text,
            entry["id"].Text,
            entry["suffix"].Text,
            entry["name"].Text,
            entry["avatar"].Text
        )
        {
            IsListed = entry["isListed"].Flag,
            IsIn = entry["isIn"].Flag,
            IsFirst = entry["isFirst"].Flag,
        };

    internal Json Write() =>
        Json.Object()
            .With("key", Key)
            .With("server", Server)
            .With("id", Id)
            .With("suffix", Suffix)
            .With("name", Name)
            .With("avatar", Avatar)
            .With("isListed", IsListed)
            .With("isIn", IsIn)
            .With("isFirst", IsFirst);
}

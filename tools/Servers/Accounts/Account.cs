namespace Hexmarch.Servers;

/// <summary>A player as others may see them.</summary>
public sealed record Account(
    string Id,
    string Platform,
    string NickName,
    string Avatar,
    string Country,
    int Title,
    long LastTime
)
{
    /// <summary>
    /// The answer to a login. Seats, commands and trophies compare the four ids, so they are one value.
    /// </summary>
    public Json ToLoginRecord(string token) =>
        Json.Object()
            .With("token", token)
            .With("id", Id)
            .With("userId", Id)
            .With("playerId", Id)
            .With("openId", Id)
            .With("platform", Platform)
            .With("nickName", NickName)
            .With("avatar", Avatar)
            .With("country", Country)
            .With("title", Title);

    /// <summary>The form in which the workshop shows an author.</summary>
    public Json ToOtherUser() =>
        Json.Object()
            .With("userId", Id)
            .With("showId", Id)
            .With("nickName", NickName)
            .With("avatar", Avatar)
            .With("country", Country)
            .With("title", Title);

    /// <summary>As the log and the operator's commands name the player.</summary>
    public override string ToString() => $"{NickName} ({Id})";

    internal static Account Read(Database.Row row) =>
        new(
            row.Text("id"),
            row.Text("platform"),
            row.Text("nick_name"),
            row.Text("avatar"),
            row.Text("country"),
            (int)row.Number("title"),
            row.Number("last_time")
        );
}

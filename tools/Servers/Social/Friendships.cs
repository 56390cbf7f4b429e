namespace Hexmarch.Servers;

/// <summary>
/// Friends and the requests for friendships. A new friendship makes both follow one another as authors.
/// </summary>
public sealed class Friendships(Database database, Presence presence, ChatLog chat, TimeProvider time)
{
    private const int MostFriends = 100;

    /// <summary>Of a player: those that wait for an answer, sent and received each. A whole school may ask its teacher.</summary>
    public const int MostOpenRequests = 250;

    /// <summary>For how long nobody can ask a player again, in seconds. The player can still ask them.</summary>
    private const int AfterRefusal = 30 * 24 * 3600,
        AfterTakingBack = 5 * 60;

    public static Refusal TooManyRequests() => new("too_many_requests");

    /// <summary>The topic of two friends' private chat. It is the same for both.</summary>
    public static string ConnectIdOf(string player, string friend) =>
        string.CompareOrdinal(player, friend) < 0 ? $"{player}_{friend}" : $"{friend}_{player}";

    /// <summary>
    /// Returns whether the request is new, so that its addressee has to hear of it. Refuses one that comes too soon after
    /// the last, one too many, whether it is the sender's or the addressee's, and one that could not be accepted.
    /// </summary>
    public bool Ask(string sender, string addressee)
    {
        if (sender == addressee || AreFriends(sender, addressee))
            return false;
        // Each has asked the other, so both want it.
        if (Answer(addressee, sender, accepts: true))
            return false;
        if (HasAsked(sender, addressee))
            return false;
        RequireRoomForFriends(sender, addressee);
        if (IsBarred(sender, addressee))
            throw new Refusal("asked_before");
        var sent = database.Number($"SELECT COUNT(*) FROM friend_requests WHERE sender = {sender}");
        var received = database.Number($"SELECT COUNT(*) FROM friend_requests WHERE addressee = {addressee}");
        if (sent >= MostOpenRequests)
            throw TooManyRequests();
        if (received >= MostOpenRequests)
            MakeRoom(sender, addressee);
        var added = database.Execute(
            $"INSERT OR IGNORE INTO friend_requests SELECT {sender}, id FROM accounts WHERE id = {addressee}"
        );
        if (added == 0)
            return false;
        Inform(sender, addressee);
        return true;
    }

    /// <summary>A hundred guests are soon made, so the request of the youngest account gives way.</summary>
    private void MakeRoom(string sender, string addressee)
    {
        var youngest = database.Text(
            $"SELECT id FROM friend_requests JOIN accounts ON id = sender WHERE addressee = {addressee} ORDER BY number DESC"
        )!;
        var isYounger = database.Number(
            $"SELECT a.number > b.number FROM accounts a, accounts b WHERE a.id = {sender} AND b.id = {youngest}"
        );
        if (isYounger != 0)
            throw TooManyRequests();
        Remove(youngest, addressee);
    }

    /// <summary>The sender takes a request back. False when the addressee has no such request.</summary>
    public bool Withdraw(string sender, string addressee) =>
        database.Transaction(() =>
        {
            if (!Remove(sender, addressee))
                return false;
            Bar(sender, addressee, AfterTakingBack);
            return true;
        });

    /// <summary>
    /// Returns false, and does nothing, when the sender has not asked this addressee. A request that cannot be accepted now stays.
    /// </summary>
    public bool Answer(string sender, string addressee, bool accepts) =>
        database.Transaction(() =>
        {
            if (!HasAsked(sender, addressee))
                return false;
            if (accepts)
                RequireRoomForFriends(sender, addressee);
            Remove(sender, addressee);
            if (accepts)
            {
                Join(sender, addressee);
                Join(addressee, sender);
            }
            else
            {
                Bar(sender, addressee, AfterRefusal);
            }
            return true;
        });

    /// <summary>Nobody has to agree to the end of a friendship. Both can go on following one another's maps.</summary>
    public void End(string player, string friend) =>
        database.Transaction(() =>
        {
            var ended = database.Execute(
                $"""
                DELETE FROM friends
                WHERE (account = {player} AND friend = {friend}) OR (account = {friend} AND friend = {player})
                """
            );
            if (ended == 0)
                return;
            chat.Forget(ChatLog.FriendTopic(player, friend));
            Inform(player, friend);
        });

    /// <summary>Each must be written as the account has it: to the database, " 7" and "07" are the same as "7".</summary>
    public bool AreFriends(string player, string friend) => Of(player).Contains(friend) && Of(friend).Contains(player);

    public List<string> Of(string player) => Of([player]);

    /// <summary>The friends of any of these: many players can come or go at the same moment.</summary>
    public List<string> Of(IEnumerable<string> players) =>
        database.Query(
            $"""
            SELECT DISTINCT friend FROM friends
            WHERE account IN (SELECT CAST(value AS INTEGER) FROM json_each({Json.List(
                players.Select(player => (Json)player)
            )}))
            """,
            row => $"{row.Number("friend")}"
        );

    public List<Account> FriendsOf(string player) =>
        database.Query(
            $"SELECT players.* FROM friends JOIN players ON id = friend WHERE account = {player}",
            Account.Read
        );

    /// <summary>Who waits for this player's answer, the latest first.</summary>
    public List<Account> Applicants(string player) =>
        database.Query(
            $"""
            SELECT players.* FROM friend_requests JOIN players ON id = sender
            WHERE addressee = {player} ORDER BY friend_requests.rowid DESC
            """,
            Account.Read
        );

    /// <summary>Who has not answered this player yet, the latest first.</summary>
    public List<Account> AskedBy(string player) =>
        database.Query(
            $"""
            SELECT players.* FROM friend_requests JOIN players ON id = addressee
            WHERE sender = {player} ORDER BY friend_requests.rowid DESC
            """,
            Account.Read
        );

    /// <summary>Another player as this one may see them. Only friends learn what a player is doing.</summary>
    public Json Describe(Account viewer, Account other)
    {
        // Nobody plays as the author of the game's own maps.
        if (other.Id == Accounts.SystemId)
            return other.ToOtherUser();
        if (AreFriends(viewer.Id, other.Id))
            return DescribeFriends(viewer, [other]).Single();
        var status = Json.Object()
            .With("isFriend", false)
            .With("isAsked", HasAsked(viewer.Id, other.Id))
            .With("isAsking", HasAsked(other.Id, viewer.Id));
        return other.ToOtherUser().With("status", status);
    }

    public IEnumerable<Json> DescribeFriends(Account viewer, List<Account> friends)
    {
        var unread = chat.CountUnread(friends.Select(friend => ChatLog.FriendTopic(viewer.Id, friend.Id)), viewer.Id);
        return friends.Zip(
            unread,
            (friend, lines) =>
                friend
                    .ToOtherUser()
                    .With("lastTime", DateText.Of(friend.LastTime))
                    .With("status", presence.StatusOf(friend.Id).With("isFriend", true))
                    .With("connectId", ConnectIdOf(viewer.Id, friend.Id))
                    .With("unread", lines)
        );
    }

    private void RequireRoomForFriends(string one, string other)
    {
        if (Of(one).Count >= MostFriends || Of(other).Count >= MostFriends)
            throw new Refusal("too_many_friends");
    }

    private bool HasAsked(string sender, string addressee) =>
        database.Number($"SELECT COUNT(*) FROM friend_requests WHERE sender = {sender} AND addressee = {addressee}")
        > 0;

    private bool Remove(string sender, string addressee)
    {
        var removed = database.Execute(
            $"DELETE FROM friend_requests WHERE sender = {sender} AND addressee = {addressee}"
        );
        if (removed > 0)
            Inform(sender, addressee);
        return removed > 0;
    }

    private bool IsBarred(string sender, string addressee) =>
        database.Number(
            $"""
            SELECT COUNT(*) FROM friend_bars
            WHERE sender = {sender} AND addressee = {addressee}
              AND expires BETWEEN {time.Seconds() + 1} AND {time.Seconds() + AfterRefusal}
            """
        ) > 0;

    private void Bar(string sender, string addressee, int seconds)
    {
        var now = time.Seconds();
        database.Execute($"DELETE FROM friend_bars WHERE sender = {sender} AND expires <= {now}");
        database.Execute($"INSERT OR REPLACE INTO friend_bars VALUES ({sender}, {addressee}, {now + seconds})");
    }

    private void Join(string player, string friend)
    {
        database.Execute($"INSERT OR IGNORE INTO friends VALUES ({player}, {friend})");
        database.Execute($"INSERT OR IGNORE INTO follows VALUES ({player}, {friend})");
    }

    private void Inform(string player, string friend)
    {
        presence.Inform(player);
        presence.Inform(friend);
    }
}

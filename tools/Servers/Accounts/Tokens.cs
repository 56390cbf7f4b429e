namespace Hexmarch.Servers;

using System.Collections.Concurrent;
using System.Security.Cryptography;

/// <summary>What a token is good for. A token of one kind is worthless as another.</summary>
public enum TokenKind
{
    /// <summary>Names an account to the backend and the game server.</summary>
    Login,

    /// <summary>
    /// Names an account to the centre. The client presents it again at every reconnect and never renews it.
    /// </summary>
    Centre,

    /// <summary>Names a room host to the centre.</summary>
    Host,
}

/// <summary>What a room host said of itself when it fetched its token.</summary>
public sealed record HostGrant(string Namespace, int CsVersion);

/// <summary>Issues and checks tokens. For a player's, see <see cref="Accounts.FindByToken"/>.</summary>
public sealed class Tokens(Database database)
{
    private const int TokenLength = 48;

    /// <summary>Of each kind. A game has one until it ends, but a program can ask for new ones all day.</summary>
    private const int MostOfAPlayer = 20;

    /// <summary>Issued while the disk was full, so that everybody can play on. They end with the server.</summary>
    private readonly ConcurrentDictionary<(TokenKind Kind, string Hash), string> _unsaved = [];

    /// <summary>The hashes of these, by player, the oldest first.</summary>
    private readonly ConcurrentDictionary<
        (TokenKind Kind, string PlayerId),
        ConcurrentQueue<string>
    > _unsavedOfPlayers = [];

    public string Issue(TokenKind kind, string subject)
    {
        var token = RandomNumberGenerator.GetHexString(TokenLength, lowercase: true);
        var hash = Secrets.Hash(token);
        try
        {
            database.Transaction(() =>
            {
                database.Execute($"INSERT INTO tokens (kind, hash, subject) VALUES ({kind}, {hash}, {subject})");
                if (kind != TokenKind.Host)
                    ForgetOldest(kind, subject);
            });
        }
        catch (Refusal)
        {
            _unsaved[(kind, hash)] = subject;
            if (kind != TokenKind.Host)
                ForgetOldestUnsaved(kind, subject, hash);
        }
        return token;
    }

    private void ForgetOldestUnsaved(TokenKind kind, string playerId, string latest)
    {
        var hashes = _unsavedOfPlayers.GetOrAdd((kind, playerId), _ => []);
        hashes.Enqueue(latest);
        if (hashes.Count > MostOfAPlayer && hashes.TryDequeue(out var oldest))
            _unsaved.TryRemove((kind, oldest), out _);
    }

    private void ForgetOldest(TokenKind kind, string playerId) =>
        database.Execute(
            $"""
            DELETE FROM tokens WHERE kind = {kind} AND subject = {playerId} AND rowid <=
                (SELECT rowid FROM tokens WHERE kind = {kind} AND subject = {playerId}
                 ORDER BY rowid DESC LIMIT 1 OFFSET {MostOfAPlayer})
            """
        );

    /// <summary>What the token was issued for; null when it is unknown.</summary>
    public string? SubjectOf(TokenKind kind, string? token) =>
        _unsaved.GetValueOrDefault((kind, Secrets.Hash(token ?? "")))
        ?? database.Text($"SELECT subject FROM tokens WHERE kind = {kind} AND hash = {Secrets.Hash(token ?? "")}");

    /// <summary>Ends all logins of an account but the one with this token.</summary>
    public void EndOthers(string accountId, string token)
    {
        var kept = Secrets.Hash(token);
        database.Execute(
            $"DELETE FROM tokens WHERE kind = {TokenKind.Login} AND subject = {accountId} AND hash <> {kept}"
        );
        foreach (var (key, subject) in _unsaved)
        {
            if (key.Kind == TokenKind.Login && subject == accountId && key.Hash != kept)
                _unsaved.TryRemove(key, out _);
        }
    }

    public string IssueHost(HostGrant host) =>
        Issue(TokenKind.Host, Json.List().Add(host.Namespace).Add(host.CsVersion).ToString());

    public HostGrant? FindHost(string? token) =>
        Json.TryParse(SubjectOf(TokenKind.Host, token), out var subject) ? new(subject[0].Text, subject[1].Int) : null;
}

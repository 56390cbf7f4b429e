namespace Hexmarch.Servers;

using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using Hexmarch.Backend;

/// <summary>
/// Accounts, their logins and their cloud data. A refused login throws a <see cref="Refusal"/>. No real platform is asked: what a
/// platform login names is taken as its credential, and makes a new account when it is seen for the first time.
/// </summary>
public sealed class Accounts(Database database, Tokens tokens, Allowances spent, TimeProvider time)
{
    /// <summary>The author of the game's own maps.</summary>
    public const string SystemId = "100000";

    /// <summary>The platform of an account that is gone. Its row stays, so that nobody else gets its id.</summary>
    public const string Removed = "";

    /// <summary>The id of diamonds in the table relationGroup.</summary>
    public const int DiamondsId = 2;

    private const string Guest = "guest";

    /// <summary>
    /// Kinds of credentials: a player code, or the longer secret that a device had before; and one that takes the place of all others when it is
    /// first used.
    /// </summary>
    private const string Code = "guest secret",
        NewCode = "new code";

    /// <summary>
    /// Ids are random. Whoever puts back yesterday's data would else give today's newcomers the ids of others.
    /// </summary>
    private const int FirstId = 100_000_000,
        LastId = 999_999_999;

    /// <summary>Of an account: one for each computer that was used before there were player codes.</summary>
    private const int MostCodes = 20;
    private const int LongestPreference = 64;
    private const int MostFound = 20;

    /// <summary>
    /// Whoever plays has some KB. All others wait while a profile is changed, for 100 ms if it has a megabyte.
    /// </summary>
    private const int LargestUserData = 128 << 10;

    /// <summary>
    /// The login token of the device that has loaded each account's profile last. Only that one may change it. After a start nobody may:
    /// the data may be yesterday's, and a game that was open would add what it has earned since to an older profile.
    /// </summary>
    private readonly ConcurrentDictionary<string, string> _profileDevices = [];

    public static Refusal TooManyLogins() => new("TOO_MANY_LOGINS");

    public Account? Find(string? id) =>
        database
            .Query($"SELECT * FROM players WHERE id = {id} AND platform <> {Removed}", Account.Read)
            .FirstOrDefault();

    /// <summary>By id, also those that were removed.</summary>
    public Dictionary<string, Account> FindAll(IEnumerable<string> ids) =>
        database
            .Query(
                $"SELECT * FROM players WHERE id IN (SELECT CAST(value AS INTEGER) FROM json_each({Json.List(ids.Select(id => (Json)id))}))",
                Account.Read
            )
            .ToDictionary(account => account.Id);

    /// <summary>
    /// Other players whose names begin so, exact names first and then those who were here last. Half of the list is for the oldest
    /// accounts of the exact name, which others may have taken later.
    /// </summary>
    public List<Account> FindByName(string name, string searcher)
    {
        var text = name.Trim();
        return text.Length == 0
            ? []
            : database.Query(
                $"""
                SELECT players.* FROM (
                  SELECT
                    id AS found,
                    nick_name = {text} COLLATE NOCASE AS is_exact,
                    id IN (
                      SELECT id FROM accounts WHERE nick_name = {text} COLLATE NOCASE ORDER BY number LIMIT {MostFound
                    / 2}
                    ) AS is_old
                  FROM accounts
                  WHERE substr(nick_name, 1, length({text})) = {text} COLLATE NOCASE AND id NOT IN ({SystemId}, {searcher})
                  ORDER BY is_exact DESC, is_old DESC, last_time DESC
                  LIMIT {MostFound}
                ) JOIN players ON id = found
                ORDER BY is_exact DESC, is_old DESC, last_time DESC
                """,
                Account.Read
            );
    }

    /// <summary>Whose token this is; null when it is not a token of this kind.</summary>
    public Account? FindByToken(TokenKind kind, string? token) => Find(tokens.SubjectOf(kind, token));

    /// <summary>A new player, unless the code has an account already: the answer to the first request may have been lost.</summary>
    /// <param name="address">Where a login comes from; null for the server's own.</param>
    public Account SignInGuest(string code, string? address = null) =>
        SignIn(Code, Guest, PlayerCode.Read(code), secret: null, address);

    /// <summary>
    /// Whose code this is; null when it is nobody's. The first use of a new code logs out whoever was let in by a former one, except for the device
    /// with this token. A code has 60 bits, so nobody can try them all.
    /// </summary>
    public Account? FindByCode(string code, string token = "")
    {
        var hash = Secrets.Hash(PlayerCode.Read(code));
        if (FindCredential(Code, hash) is { } known)
            return Find(known.Account);
        if (FindCredential(NewCode, hash) is not { Account: var id })
            return null;
        database.Transaction(() =>
        {
            database.Execute($"DELETE FROM credentials WHERE kind = {Code} AND account = {id}");
            database.Execute($"UPDATE credentials SET kind = {Code} WHERE kind = {NewCode} AND account = {id}");
            tokens.EndOthers(id, token);
        });
        return Find(id);
    }

    /// <summary>
    /// The code with which a device that has proved the account in another way opens it from now on. False when the disk or the account
    /// takes no more, which keeps nobody from playing.
    /// </summary>
    /// <param name="token">the device's login token</param>
    public bool AddCode(Account account, string code, string token = "")
    {
        try
        {
            if (FindByCode(code, token) is { } owner)
                return owner.Id == account.Id;
            var added = database.Execute(
                $"""
                INSERT INTO credentials SELECT {Code}, {Secrets.Hash(PlayerCode.Read(code))}, '', {account.Id}
                WHERE (SELECT COUNT(*) FROM credentials WHERE account = {account.Id}) < {MostCodes}
                """
            );
            return added > 0;
        }
        catch (Refusal)
        {
            return false;
        }
    }

    /// <summary>
    /// A new code, which ends the former ones when it is first used. Until then they go on, so that a lost answer costs nobody the
    /// account.
    /// </summary>
    public string IssueCode(Account account) =>
        database.Transaction(() =>
        {
            var code = PlayerCode.New();
            database.Execute($"DELETE FROM credentials WHERE kind = {NewCode} AND account = {account.Id}");
            database.Execute($"INSERT INTO credentials VALUES ({NewCode}, {Secrets.Hash(code)}, '', {account.Id})");
            return code;
        });

    public Account SignInPassword(string userName, string password, string? address = null) =>
        SignIn("password", "password", userName, password, address);

    public Account SignInOauth(string channel, string code, string? address = null) =>
        SignIn($"oauth:{channel}", channel, code, secret: null, address);

    /// <summary>The first access token of an open id becomes its password.</summary>
    public Account SignInApp(string channel, string openId, string accessToken, string? address = null) =>
        SignIn($"app:{channel}", channel, openId, accessToken, address);

    /// <summary><paramref name="record"/> is the platform's record of the player.</summary>
    public Account SignInOffline(string channel, Json record, string? address = null)
    {
        var openId = record["openId"].Exists ? record["openId"].Text : "";
        return SignIn($"offline:{channel}", channel, openId, secret: null, address);
    }

    /// <summary>The answer to a login, with a new login token unless the player has presented one.</summary>
    public Json LoginRecord(Account account, string? token = null)
    {
        MarkOnline(account);
        return account.ToLoginRecord(token ?? tokens.Issue(TokenKind.Login, account.Id));
    }

    public void MarkOnline(Account account)
    {
        try
        {
            database.Execute($"UPDATE accounts SET last_time = {time.Seconds()} WHERE id = {account.Id}");
        }
        catch (Refusal)
        {
            // A full disk keeps nobody from playing.
        }
    }

    /// <summary>Sets "nickName", "avatar", "country" or "title".</summary>
    public void SetPreference(Account account, string key, Json value)
    {
        if (!value.Exists || value.Text.Length > LongestPreference || (key == "nickName" && IsOurName(value.Text)))
            throw Refusal.Invalid(key);
        database.Execute(
            key switch
            {
                "nickName" => (FormattableString)
                    $"UPDATE accounts SET nick_name = {ForeignText.Clean(value.Text, ForeignText.LongestName)} WHERE id = {account.Id}",
                "avatar" => $"UPDATE accounts SET avatar = {value.Text} WHERE id = {account.Id}",
                "country" => $"UPDATE accounts SET country = {value.Text} WHERE id = {account.Id}",
                "title" => $"UPDATE accounts SET title = {value.Int} WHERE id = {account.Id}",
                _ => throw Refusal.Invalid("preference"),
            }
        );
    }

    /// <summary>Lists of maps name the author, and nobody else's may pass for the game's own.</summary>
    private bool IsOurName(string name)
    {
        var letters = string.Concat(ForeignText.Clean(name, ForeignText.LongestName).Where(char.IsLetterOrDigit));
        return letters.Equals(Find(SystemId)!.NickName, StringComparison.OrdinalIgnoreCase);
    }

    public Json GetUserData(Account account) => Json.Parse(UserDataText(account));

    /// <summary>
    /// The same for the device with this login token, which may now change it. Another that goes on with an older copy would
    /// undo what was won here: it has to load the profile again.
    /// </summary>
    public Json LoadUserData(Account account, string token)
    {
        _profileDevices[account.Id] = token;
        return GetUserData(account);
    }

    /// <summary>Applies flat keys: "a.b", split at the first dot, is member b of the object a. Null removes.</summary>
    public void UpdateUserData(Account account, string token, Json changes) =>
        database.Transaction(() =>
        {
            if (_profileDevices.GetValueOrDefault(account.Id) != token)
                throw new Refusal("profile_changed");
            var before = UserDataText(account);
            var data = Json.Parse(before);
            var earnedDiamonds = EarnedDiamonds(data);
            foreach (var (key, value) in changes.Members)
            {
                var path = key.Split('.', 2);
                var parent = path.Length == 2 ? data.ObjectAt(path[0]) : data;
                parent[path[^1]] = value;
            }
            data = WithoutNulls(data, levels: 2);
            // Spending is in the order book, so a smaller number comes from a device that has not heard of the latest rewards.
            if (EarnedDiamonds(data) < earnedDiamonds)
                data.ObjectAt("userAttr")[$"{DiamondsId}"] = earnedDiamonds;
            var text = data.ToString();
            if (Outgrows(LargestUserData, Encoding.UTF8.GetByteCount) || Outgrows(Call.MostValues, Json.CountValues))
                throw new Refusal("profile_too_large");
            database.Execute($"UPDATE accounts SET user_data = {text} WHERE id = {account.Id}");

            bool Outgrows(int most, Func<string, int> sizeOf) => sizeOf(text) > most && sizeOf(text) > sizeOf(before);
        });

    /// <summary>Removes all at once. One by one, each would move all members behind it.</summary>
    private static Json WithoutNulls(Json node, int levels)
    {
        if (!node.IsObject || levels == 0)
            return node;
        var kept = Json.Object(node.Count);
        foreach (var (key, value) in node.Members.Where(member => !member.Value.IsNull))
            kept[key] = WithoutNulls(value, levels - 1);
        return kept;
    }

    /// <summary>What tasks and achievements have brought, spent or not.</summary>
    public int EarnedDiamonds(Account account) => EarnedDiamonds(GetUserData(account));

    private string UserDataText(Account account) =>
        database.Text($"SELECT user_data FROM accounts WHERE id = {account.Id}")!;

    private static int EarnedDiamonds(Json userData) => userData["userAttr"][$"{DiamondsId}"].Int;

    private Account SignIn(string kind, string platform, string name, string? secret, string? address)
    {
        if (name.Length == 0 || secret is "")
            throw new Refusal("ACCOUNT_EMPTY");
        // It stays in the account for good, and is read with every list of players.
        if (platform.Length > LongestPreference || platform == Removed)
            throw Refusal.Invalid("channel");

        var nameHash = Secrets.Hash(name);
        var known = FindCredential(kind, nameHash);
        var isCostly = known is null || secret is not null;
        if (address is not null && isCostly && !spent.Take(Limits.Logins, address))
            throw TooManyLogins();
        if (known is not null)
            return SignIn(known, secret);
        var secretHash = secret is null ? "" : Secrets.HashPassword(secret);
        return database.Transaction(() =>
            FindCredential(kind, nameHash) is { } added
                ? SignIn(added, secret)
                : Register(kind, platform, nameHash, secretHash)
        );
    }

    private Account SignIn(Credential known, string? secret) =>
        secret is null || Secrets.IsPassword(secret, known.SecretHash)
            ? Find(known.Account)!
            : throw Refusal.AuthError();

    private Credential? FindCredential(string kind, string nameHash) =>
        database
            .Query(
                $"SELECT account, secret_hash FROM credentials WHERE kind = {kind} AND name_hash = {nameHash}",
                row => new Credential(row.Text("account"), row.Text("secret_hash"))
            )
            .FirstOrDefault();

    private Account Register(string kind, string platform, string nameHash, string secretHash)
    {
        var id = FreeId();
        var number = database.Number($"SELECT MAX(number) + 1 FROM accounts");
        database.Execute(
            $"INSERT INTO accounts (id, platform, nick_name, number) VALUES ({id}, {platform}, {"Player" + id}, {number})"
        );
        database.Execute($"INSERT INTO credentials VALUES ({kind}, {nameHash}, {secretHash}, {id})");
        return Find($"{id}")!;
    }

    private int FreeId()
    {
        while (true)
        {
            var id = RandomNumberGenerator.GetInt32(FirstId, LastId + 1);
            if (database.Number($"SELECT COUNT(*) FROM accounts WHERE id = {id}") == 0)
                return id;
        }
    }

    private sealed record Credential(string Account, string SecretHash);
}

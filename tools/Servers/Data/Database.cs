namespace Hexmarch.Servers;

using System.Globalization;
using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

/// <summary>
/// The one SQLite file, safe to use from any thread. Statements are interpolated strings whose holes become parameters,
/// so no value can change what a statement does. While the disk takes no more, every change is a <see cref="Refusal"/>.
/// </summary>
public sealed class Database : IDisposable
{
    private readonly Lock _lock = new();
    private readonly SqliteConnection _connection;
    private SqliteTransaction? _transaction;

    public Database(string file)
    {
        var settings = new SqliteConnectionStringBuilder
        {
            DataSource = file,
            Pooling = false,
            ForeignKeys = true,
        };
        _connection = new(settings.ToString());
        try
        {
            Open();
            // A copy that the administrator has put back may be the administrator's. Nothing that players do would be kept.
            if (sqlite3_db_readonly(_connection.Handle, "main") != 0)
                throw new UnauthorizedAccessException($"{file} belongs to another user, and cannot be written.");
            TakeSteps();
        }
        catch (SqliteException error) when (IsDamage(error))
        {
            const string Advice =
                "servers.db is damaged. Move it and servers.db-wal away, and put a copy back: the latest file in backup, as servers.db.";
            throw new SqliteException($"{Advice} ({error.Message})", error.SqliteErrorCode);
        }
    }

    /// <summary>Returns the number of rows changed.</summary>
    public int Execute(FormattableString sql)
    {
        lock (_lock)
        {
            using var command = Prepare(sql);
            return Write(command.ExecuteNonQuery);
        }
    }

    /// <param name="read">Runs outside the lock, unless the caller has a transaction: a page of documents takes 100 ms.</param>
    public List<T> Query<T>(FormattableString sql, Func<Row, T> read)
    {
        var rows = new List<Row>();
        lock (_lock)
        {
            using var command = Prepare(sql);
            using var reader = command.ExecuteReader();
            string[] columns = [.. Enumerable.Range(0, reader.FieldCount).Select(reader.GetName)];
            while (reader.Read())
            {
                var values = new object[columns.Length];
                reader.GetValues(values);
                rows.Add(new(columns, values));
            }
        }
        return rows.ConvertAll(row => read(row));
    }

    /// <summary>The first column of the first row as text; null without a row.</summary>
    public string? Text(FormattableString sql) => Query(sql, row => row.Text()).FirstOrDefault();

    /// <summary>The first column of the first row as a number; 0 without a row.</summary>
    public long Number(FormattableString sql) => Query(sql, row => row.Number()).FirstOrDefault();

    /// <summary>
    /// Runs the work alone and as a whole: an exception undoes all of it. A nested call joins the outer one.
    /// </summary>
    public T Transaction<T>(Func<T> work)
    {
        lock (_lock)
        {
            if (_transaction is not null)
                return work();

            using var transaction = _connection.BeginTransaction(deferred: true);
            _transaction = transaction;
            try
            {
                var result = work();
                Write(() =>
                {
                    transaction.Commit();
                    return true;
                });
                return result;
            }
            finally
            {
                _transaction = null;
            }
        }
    }

    public void Transaction(Action work) =>
        Transaction(() =>
        {
            work();
            return true;
        });

    public void Dispose()
    {
        lock (_lock)
            _connection.Dispose();
    }

    private void Open()
    {
        try
        {
            Open("NORMAL");
        }
        catch (SqliteException error) when (!IsDamage(error))
        {
            // A full disk has no room for the file through which several servers share the database.
            _connection.Close();
            Open("EXCLUSIVE");
        }
    }

    private void Open(string locking)
    {
        _connection.Open();
        // A change must not wait for the disk: matches and logins wait for the same lock. So only a hundred changed pages go into the file
        // together. A thousand, each in another place, would take a small computer half a second.
        using var settings = new SqliteCommand(
            $"PRAGMA locking_mode = {locking}; PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA wal_autocheckpoint = 100",
            _connection
        );
        settings.ExecuteNonQuery();
        // Servers that start with a damaged file would refuse each login, and only their log would say why.
        if (Text($"PRAGMA quick_check(1)") is var fault and not "ok")
            throw new SqliteException(fault, SQLITE_CORRUPT);
    }

    private static bool IsDamage(SqliteException error) => error.SqliteErrorCode is SQLITE_CORRUPT or SQLITE_NOTADB;

    private void TakeSteps()
    {
        var taken = Number($"PRAGMA user_version");
        if (taken > TableSteps.All.Length)
        {
            throw new SqliteException(
                "Newer servers have changed it. Start those, or put back a copy from before the update.",
                SQLITE_SCHEMA
            );
        }
        if (taken == TableSteps.All.Length)
            return;
        Transaction(() =>
        {
            foreach (
                var step in TableSteps.All.Skip((int)taken).Append($"PRAGMA user_version = {TableSteps.All.Length}")
            )
            {
                using var command = new SqliteCommand(step, _connection, _transaction);
                command.ExecuteNonQuery();
            }
        });
    }

    private static T Write<T>(Func<T> write)
    {
        try
        {
            return write();
        }
        catch (SqliteException error) when (error.SqliteErrorCode is SQLITE_READONLY or SQLITE_IOERR or SQLITE_FULL)
        {
            PlatformLog.Warning($"[Servers] the database cannot be written: {error.Message}");
            throw new Refusal("SERVER_FULL");
        }
    }

    private SqliteCommand Prepare(FormattableString sql)
    {
        var names = Enumerable.Range(0, sql.ArgumentCount).Select(index => $"@p{index}").ToArray();
        var command = new SqliteCommand(
            string.Format(CultureInfo.InvariantCulture, sql.Format, names),
            _connection,
            _transaction
        );
        foreach (var (name, value) in names.Zip(sql.GetArguments()))
        {
            command.Parameters.AddWithValue(
                name,
                value switch
                {
                    null => DBNull.Value,
                    Json or Enum => value.ToString(),
                    _ => value,
                }
            );
        }
        return command;
    }

    /// <summary>A row of an answer. Without a name, the first column is meant.</summary>
    public readonly record struct Row(string[] Columns, object[] Values)
    {
        public string Text(string? column = null) => Convert.ToString(Value(column), CultureInfo.InvariantCulture)!;

        public long Number(string? column = null) => Convert.ToInt64(Value(column), CultureInfo.InvariantCulture);

        public Json Document(string column) => Json.Parse(Text(column));

        private object Value(string? column) => Values[column is null ? 0 : Array.IndexOf(Columns, column)];
    }
}

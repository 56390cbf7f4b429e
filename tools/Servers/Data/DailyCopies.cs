namespace Hexmarch.Servers;

using System.Globalization;
using Microsoft.Data.Sqlite;

/// <summary>
/// A copy of the database in the folder "backup" for each day on which the servers run. The last seven stay. The first of a day is made
/// before the servers open the database, so there is one from before an update.
/// </summary>
public sealed class DailyCopies(string dataFolder, TimeProvider time)
{
    private const int Kept = 7;
    private const string Names = "servers-????-??-??.db";

    private readonly string _database = Path.Combine(dataFolder, "servers.db");
    private readonly string _folder = Path.Combine(dataFolder, "backup");
    private string _latest = "";

    /// <summary>In seconds. Nobody can put back what had ended before.</summary>
    public long GoBackTo
    {
        get
        {
            var copies = Directory.Exists(_folder) ? Directory.GetFiles(_folder, Names) : [];
            return copies.Select(DayOf).Append(time.Seconds()).Min();
        }
    }

    /// <summary>Call it every few seconds. A day that has its copy gets no other.</summary>
    public void Tick()
    {
        var today = $"servers-{time.GetLocalNow():yyyy-MM-dd}.db";
        if (today == _latest || !File.Exists(_database))
            return;
        _latest = today;
        try
        {
            Directory.CreateDirectory(_folder);
            Copy(Path.Combine(_folder, today));
            // A clock may have been wrong, and copies of days to come must not push out those of today.
            var old = Directory
                .GetFiles(_folder, Names)
                .OrderBy(file => string.CompareOrdinal(Path.GetFileName(file), today) > 0)
                .ThenByDescending(file => file)
                .Skip(Kept);
            foreach (var file in old)
                SafeFile.Delete(file);
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            PlatformLog.Warning($"[Servers] today's copy of the database cannot be made: {error.Message}");
        }
    }

    private static long DayOf(string copy)
    {
        var date = Path.GetFileNameWithoutExtension(copy)["servers-".Length..];
        return DateTime.TryParse(date, CultureInfo.InvariantCulture, out var day)
            ? new DateTimeOffset(day).ToUnixTimeSeconds()
            : long.MaxValue;
    }

    /// <summary>Nobody waits for it: it reads the database as any other program could.</summary>
    private void Copy(string target)
    {
        if (File.Exists(target))
            return;
        var unfinished = target + ".new";
        SafeFile.Delete(unfinished);
        using (var source = new SqliteConnection($"Data Source={_database};Pooling=False"))
        {
            source.Open();
            using var copy = new SqliteCommand("VACUUM INTO @target", source);
            copy.Parameters.AddWithValue("@target", unfinished);
            copy.ExecuteNonQuery();
        }
        SafeFile.Move(unfinished, target);
    }
}

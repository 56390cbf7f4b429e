namespace Kiv;

using System.Collections;
using System.Globalization;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Shows a picture from a web address or from the object storage, and keeps it in a cache on the disk.</summary>
public class WebImageHelper : LoadedImageHelper
{
    private const string CacheFolder = "imageCache";

    /// <summary>Some pages of the workshop, or 100 MB of the largest pictures that can be published.</summary>
    private const int KeptFiles = 200;

    /// <summary>
    /// Bytes of all images with a <see cref="pause"/>. A screen of large pictures that change all the time would fill the line of a
    /// household. Usual ones have 130 KB, but each counts as the largest until it is here: a full line brings none for a while.
    /// </summary>
    private static readonly Allowance _bytesOfStrangers = new(atOnce: 5 << 20, perSecond: 50 << 10);

    private string _version = "";
    private double _nextFetch;

    /// <summary>The value names an object in the storage's folder <see cref="ossDir"/>.</summary>
    public bool oss;
    public string ossDir = "";

    /// <summary>A folder of the cache.</summary>
    public string dir = "";

    /// <summary>Another version of the same value is fetched again.</summary>
    public SelectKey versionKey = SelectKey.None;

    /// <summary>The least seconds between two fetches, for a value that a stranger can change at any rate.</summary>
    public float pause;

    public override void BindData(string value)
    {
        base.BindData(value);
        if (versionKey.IsEmpty() || Pick(versionKey).Text == _version)
            return;
        _version = Pick(versionKey).Text;
        Reload();
    }

    /// <summary>A stranger may name any version, so no other picture's file can be hit by one.</summary>
    public string GetCachedFilePath(string value)
    {
        var name = Hash(value).ToString(CultureInfo.InvariantCulture);
        if (_version != "")
            name += $"-{StableHash.DigitsOf(_version)}";
        return Path.Combine(Machine.DataFolder, CacheFolder, dir, name + ".png");
    }

    protected override void Load(string value)
    {
        var file = GetCachedFilePath(value);
        if (ReadFile(file) is { } cached)
            Finish(value, cached);
        else if (Stage.Clock.RealTime < _nextFetch)
            Reload(_nextFetch);
        else if (Spend(0) is var wait && wait > TimeSpan.Zero)
            Reload(Stage.Clock.RealTime + wait.TotalSeconds + Courtesy());
        else
            Fetch(value, file);
    }

    /// <summary>The names of cache files must be the same in every run.</summary>
    private static int Hash(string text)
    {
        Span<int> halves = [5381, 5381];
        for (var i = 0; i < text.Length; i++)
            halves[i % 2] = unchecked(halves[i % 2] * 33) ^ text[i];
        return unchecked(halves[0] + halves[1] * 1566083941);
    }

    /// <summary>As it came: packing it again would cost more than unpacking it.</summary>
    private static void SaveToCache(string file, byte[] bytes)
    {
        try
        {
            // A picture is fetched only when its cache file is missing or damaged, so this replaces nothing of value.
            SafeFile.Write(file, bytes);
            FileTools.KeepNewest(Path.GetDirectoryName(file)!, "*.png", KeptFiles);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "目录创建失败：" + error.Message);
        }
    }

    /// <summary>Returns how long this image has to wait for its next fetch.</summary>
    private TimeSpan Spend(int bytes) =>
        pause > 0 ? _bytesOfStrangers.Spend(Stage.Clock.RealTime, bytes) : TimeSpan.Zero;

    /// <summary>
    /// Seconds by which an image lets others go first, that have had their last picture longer ago. Rooms of one stranger, whose pictures
    /// change all the time, would else keep those of all others from coming.
    /// </summary>
    private double Courtesy() => Math.Max(0, 1 - (Stage.Clock.RealTime - _nextFetch) / 100);

    private void Fetch(string value, string file)
    {
        _nextFetch = Stage.Clock.RealTime + pause;
        Spend(Aliyun.LargestThumbnail);
        if (oss)
            Manager.DownloadPNG(value, ossDir, (success, bytes) => Arrive(value, file, success ? bytes : null));
        else
            StartRoutine(FetchFromWeb(value, file));
    }

    private IEnumerator FetchFromWeb(string address, string file)
    {
        var call = new WebCall(address);
        yield return call;
        Arrive(address, file, call.Error == "" ? call.Bytes : null);
    }

    private void Arrive(string value, string file, byte[]? bytes)
    {
        Spend((bytes?.Length ?? 0) - Aliyun.LargestThumbnail);
        var picture = bytes is { Length: > 0 } ? Picture.Read(bytes) : null;
        if (picture is null)
            LogTools.Warn(oss ? "Load oss miss: {0}" : "Load path miss: {0}", [value]);
        else
            SaveToCache(file, bytes!);
        if (!IsGone && file == GetCachedFilePath(path))
            Finish(value, picture);
    }
}

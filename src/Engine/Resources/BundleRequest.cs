namespace Hexmarch.Engine;

/// <summary>
/// Opens a bundle from a file or a web address. What came over the web is kept on disk by address and version and is
/// not fetched again. A routine yields the request and then looks at <see cref="Bundle"/>.
/// </summary>
public sealed class BundleRequest(string address, string version = "") : Wait
{
    private readonly string _key = $"{address}\n{version}";
    private Task<BundleFile>? _reading;
    private WebCall? _web;

    public bool IsDone { get; private set; }

    /// <summary>None when the bundle cannot be had: see <see cref="Error"/>.</summary>
    public Bundle? Bundle { get; private set; }
    public string Error { get; private set; } = "";
    public float Progress => IsDone ? 1 : _web?.Progress ?? 0;

    private static string CacheFolder => Path.Combine(Machine.DataFolder, "bundles");
    private string CacheFile =>
        Path.Combine(CacheFolder, $"{StableHash.DigitsOf(address)}-{StableHash.DigitsOf(version)}");

    public override void Begin(GameClock clock)
    {
        if (IsDone || _reading is not null)
            return;
        if (Bundle.FindOpen(_key) is { } open)
            Finish(open);
        else
            _reading = Task.Run(Read);
    }

    public override bool IsOver(GameClock clock)
    {
        if (IsDone || _reading is not { IsCompleted: true })
            return IsDone;
        if (_reading.Exception?.InnerException is { } error)
            Error = error.Message;
        Finish(_reading.IsCompletedSuccessfully ? Engine.Bundle.Open(_key, _reading.Result) : null);
        return true;
    }

    private void Finish(Bundle? bundle)
    {
        Bundle = bundle;
        IsDone = true;
    }

    private async Task<BundleFile> Read()
    {
        if (!address.Contains("://"))
            return BundleFile.Read(await File.ReadAllBytesAsync(address));
        if (File.Exists(CacheFile))
        {
            try
            {
                return BundleFile.Read(await File.ReadAllBytesAsync(CacheFile));
            }
            catch (InvalidDataException)
            {
                SafeFile.Delete(CacheFile);
            }
        }

        _web = new WebCall(address);
        await _web.Finished;
        if (_web.Error != "")
            throw new IOException(_web.Error);
        var bundle = BundleFile.Read(_web.Bytes);
        Keep(_web.Bytes);
        return bundle;
    }

    /// <summary>Takes the place of all other versions of this bundle.</summary>
    private void Keep(byte[] bytes)
    {
        try
        {
            SafeFile.Write(CacheFile, bytes);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "a bundle could not be kept");
            return;
        }
        foreach (var former in Directory.GetFiles(CacheFolder, StableHash.DigitsOf(address) + "-*"))
        {
            if (former != CacheFile)
                SafeFile.Delete(former);
        }
    }
}

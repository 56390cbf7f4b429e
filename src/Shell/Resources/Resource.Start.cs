namespace Kiv;

using System.Collections;
using System.Globalization;
using System.Text;
using Hexmarch;

/// <summary>Start-up: finds the installed content and checks for updates.</summary>
public static partial class Resource
{
    private static readonly string[] CompactDates = ["yyyyMMdd", "yyyyMMddHHmm", "yyyyMMddHHmmss"];

    /// <summary>The callback gets: is there a newer program, is there newer content, has the check succeeded.</summary>
    public static IEnumerator InitApp(Action<bool, bool, bool> callback)
    {
        LoadLocalInfo();
        yield return null;
        var main = LoadNamespace(MainNamespace);
        bool? isLater = false;
        if (CanUpdateApp)
        {
            yield return FetchAppInfo();
            isLater = OffersProgram();
        }
        if (isLater != false)
        {
            callback(isLater == true, false, isLater == true);
            yield break;
        }
        if (AssetBundleStatus)
        {
            yield return OpenPackage(main);
            main = LoadNamespace(MainNamespace);
        }
        if (CanUpdateNamespace)
        {
            yield return main.FetchOffer();
            isLater = OffersContent(main);
            if (isLater == true)
                LogTools.Info($"Main Bundle update:{main.Version}->{main.lastVersion}");
        }
        callback(false, isLater == true, isLater is not null);
    }

    /// <summary>Whether the server has a newer program; null when the dates are unreadable.</summary>
    private static bool? OffersProgram()
    {
        var isOther = _localInfo.version != info.version;
        LogTools.Info("App Version: {0} {1} -> {2}", [_localInfo.version, info.version, isOther]);
        var isLater = isOther ? IsLater("App", info.date, _localInfo.date) : false;
        if (isLater == true)
            LogTools.Info($"App update:{_localInfo.version}->{info.version}");
        return isLater;
    }

    /// <summary>The same for a package of content.</summary>
    private static bool? OffersContent(NamespaceInfo package) =>
        package.IsOfferOther ? IsLater("Main Bundle", package.lastVersion, package.Version) : false;

    /// <summary>Brings the main content up to date. The callback counts the bundles down to 0.</summary>
    public static IEnumerator Update(Action<int, string> callback)
    {
        LogTools.Process("Update MainNamespace");
        return UpdateNamespace(MainNamespace, Settings.Auto, callback);
    }

    /// <summary>A built-in manifest; empty when there is none.</summary>
    public static Json LoadManifest(string source)
    {
        var name = Path.ChangeExtension(source, null);
        if (BuiltIn.Load<TextAsset>(name) is { } file)
            return Json.Parse(file.Text);
        LogTools.Error("Manifest not exist:" + name);
        return Json.Object();
    }

    /// <summary>Whether the first date is later; null, with a log entry, when one of them is unreadable.</summary>
    internal static bool? IsLater(string what, string remote, string local)
    {
        if (!TryReadDate(remote, out var offered) || !TryReadDate(local, out var installed))
        {
            PlatformLog.Error($"{what}: \"{remote}\" or \"{local}\" is no date");
            return null;
        }
        LogTools.Info(what + " Date: {0} {1} -> {2}", [offered, installed, offered > installed]);
        return offered > installed;
    }

    private static bool TryReadDate(string text, out DateTime date) =>
        DateTime.TryParseExact(text, CompactDates, CultureInfo.InvariantCulture, DateTimeStyles.None, out date)
        || DateTime.TryParse(text, CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal, out date);

    /// <summary>Runs once, before any content is used.</summary>
    private static void LoadLocalInfo()
    {
        if (_isLocalInfoLoaded)
            return;
        _isLocalInfoLoaded = true;
        LoadLocalAppInfo();
        LoadLocalNamespaceInfo();
    }

    private static void LoadLocalAppInfo()
    {
        LogTools.Process("Load LocalAppInfo");
        if (Settings.Manifest.Length == 0)
            return;
        LogTools.Info("Local manifest:" + Path.Combine(Machine.DataFolder, Settings.Manifest));
        var manifest = LoadManifest(Settings.Manifest);
        _localInfo = AppInfo.Read(manifest);

        var saved = ReadSaved(Settings.Manifest);
        if (saved.IsObject)
        {
            LogTools.Process("Load persistent manifest");
            LogTools.Info("Manifest:{0}", [saved]);
        }
        _isNewInstall =
            !saved.IsObject || saved["version"].Text != _localInfo.version || saved["date"].Text != _localInfo.date;
        if (!_isNewInstall)
            return;
        LogTools.Process("New install, update manifest:{0}", [manifest]);
        Save(Settings.Manifest, manifest);
        FileTools.DeleteFile(Machine.DataFolder, Settings.NamespaceManifest);
    }

    /// <summary>The last updated content; the built-in one when it is newer or none was saved.</summary>
    private static void LoadLocalNamespaceInfo()
    {
        LogTools.Process("Load LoadLocalNamespaceInfo");
        if (Settings.NamespaceManifest.Length == 0)
            return;
        LogTools.Process("Local namespace manifest:" + Path.Combine(Machine.DataFolder, Settings.NamespaceManifest));
        _builtInNamespaces = LoadManifest(Settings.NamespaceManifest);
        _namespaceInfoMap = _builtInNamespaces.Copy();
        var saved = ReadSaved(Settings.NamespaceManifest);
        var builtInDate = _namespaceInfoMap[MainNamespace]["date"].Text;
        if (saved.IsObject)
        {
            LogTools.Process("Load persistent manifest namespace");
            LogTools.Info("Manifest Namespace:{0}", [saved]);
            LogTools.Process($"Persistent {saved[MainNamespace]["date"].Text}=> local {builtInDate}");
        }
        if (saved.IsObject && saved[MainNamespace]["date"].Text == builtInDate)
        {
            _namespaceInfoMap = saved;
        }
        else
        {
            Save(Settings.NamespaceManifest, _namespaceInfoMap);
            LogTools.Process("Copy to Persistent:{0}", [_namespaceInfoMap]);
        }
        LogTools.Process("Load LocalNamespaceInfo: {0}", [_namespaceInfoMap]);
    }

    private static IEnumerator FetchAppInfo()
    {
        info = new();
        var call = new WebCall(Join(Settings.AppInfoPath, Settings.Manifest));
        LogTools.Process("Download app info:" + call.Url);
        yield return call;
        LogTools.Info("app info:" + (call.Error.Length > 0 ? call.Error : call.Text));
        if (call.Error.Length > 0 || !Json.TryParse(call.Text, out var manifest))
            yield break;
        info = AppInfo.Read(manifest);
        if (Digest.IsTrustedSource(call.Url))
            info.androidSha256 = manifest["androidSha256"].Text;
    }

    /// <summary>A copy in the data folder; missing when it does not exist or is unreadable.</summary>
    private static Json ReadSaved(string file) =>
        FileTools.LoadByteFile(Path.Combine(Machine.DataFolder, file)) is { } bytes
        && Json.TryParse(Encoding.UTF8.GetString(bytes), out var saved)
            ? saved
            : Json.Missing;

    /// <summary>The game works without this copy, so a full disk is only logged.</summary>
    private static void Save(string file, Json manifest)
    {
        try
        {
            FileTools.SaveByteFile(
                Path.Combine(Machine.DataFolder, file),
                Encoding.UTF8.GetBytes(manifest.ToString()),
                append: true
            );
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, $"{file} could not be saved");
        }
    }

    internal static string Join(params string[] parts) =>
        string.Join('/', parts.Where(part => part.Length > 0).Select(part => part.Trim('/')));
}

namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>What the version manifest says about this program.</summary>
public sealed class VersionCheckResult
{
    public string remoteVersion = "";
    public string localVersion = "";
    public bool needUpgrade;
    public bool forceUpgrade;

    /// <summary>Download addresses by channel id or store.</summary>
    public OrderedDictionary<string, string> platforms = [];
    public string releaseNotes = "";
    public string size = "";
}

/// <summary>Asks the file host whether there is a newer version of the program for this distribution channel.</summary>
public static class AppVersionService
{
    private const string Tag = "[AppVersionService] ";
    private const float TimeoutSeconds = 10;

    /// <summary>Called for every check that finds a newer version, before the check's own callback.</summary>
    public static Action<VersionCheckResult>? OnUpgradeRequired;

    /// <summary>A routine. The callback gets null offline, and when the manifest cannot be fetched or read.</summary>
    public static IEnumerator CheckVersion(Action<VersionCheckResult?>? callback)
    {
        var settings = GameCenter.OfflineDataSettings;
        if (settings.Url == "")
        {
            callback?.Invoke(null);
            yield break;
        }

        var channelId = ChannelManager.ChannelId();
        var suffix = Manager.Env == "test" ? "_manifest_test.json" : "_manifest.json";
        var call = new WebCall($"{settings.Url}/{settings.Service}-version/{channelId}{suffix}")
        {
            Timeout = TimeoutSeconds,
        };
        LogTools.Info($"{Tag}CheckVersion url: {call.Url} (env={Manager.Env}, platform={channelId})");
        yield return call;

        var result = ReadManifest(call, channelId);
        if (result is { needUpgrade: true })
        {
            LogTools.Info(
                Tag + "Upgrade required: {0} -> {1} force={2} channel={3}",
                [result.localVersion, result.remoteVersion, result.forceUpgrade, channelId]
            );
            OnUpgradeRequired?.Invoke(result);
        }
        callback?.Invoke(result);
    }

    /// <summary>The address for this channel, else that of a general store, else any; empty without one.</summary>
    public static string GetUpgradeUrl(VersionCheckResult? result)
    {
        var channelId = ChannelManager.ChannelId();
        var usesAndroidStores = channelId is not (ChannelManager.IOS or ChannelManager.Mac or ChannelManager.Win);
        string[] preferred = usesAndroidStores ? [channelId, "google", "android"] : [channelId];
        var platforms = result?.platforms ?? [];
        return FirstText(preferred.Select(key => platforms.GetValueOrDefault(key, "")).Concat(platforms.Values));
    }

    /// <summary>Picks the release notes in the player's language, else Chinese, else English, else any.</summary>
    public static string ParseReleaseNotes(Json node)
    {
        if (!node.IsObject)
            return TextOf(node);
        Json[] preferred = [node[Localization.Instance.GetLanguageAbbreviation()], node["zh"], node["en"]];
        return FirstText(preferred.Concat(node).Select(TextOf));
    }

    private static VersionCheckResult? ReadManifest(WebCall call, string channelId)
    {
        if (call.Error != "")
        {
            LogTools.Warn($"{Tag}CheckVersion failed: {call.Error}");
            return null;
        }
        if (
            !Json.TryParse(call.Text, out var manifest)
            || !manifest.IsObject
            || !IsVersion(TextOf(manifest["version"]))
        )
        {
            LogTools.Warn(Tag + "CheckVersion: invalid JSON");
            return null;
        }
        var remote = TextOf(manifest["version"]);
        var local = GameCenter.GetVersion();
        return new()
        {
            remoteVersion = remote,
            localVersion = local,
            needUpgrade = remote != "" && !MathTools.CompareVersion(remote, local),
            forceUpgrade = !manifest.Has("forceUpgrade") || manifest["forceUpgrade"].Flag,
            platforms = ReadPlatforms(manifest, channelId),
            releaseNotes = ParseReleaseNotes(manifest["releaseNotes"]),
            size = TextOf(manifest[manifest.Has("size") ? "size" : "androidSize"]),
        };
    }

    private static OrderedDictionary<string, string> ReadPlatforms(Json manifest, string channelId)
    {
        var platforms = new OrderedDictionary<string, string>();
        foreach (var (key, address) in manifest["platforms"].Members)
            platforms[key] = TextOf(address);
        if (manifest.Has("android"))
            platforms.TryAdd("android", TextOf(manifest["android"]));
        if (manifest.Has("ios"))
            platforms.TryAdd(ChannelManager.IOS, TextOf(manifest["ios"]));
        if (TextOf(manifest["url"]) is { Length: > 0 } url)
            platforms[channelId] = url;
        return platforms;
    }

    private static bool IsVersion(string text) => text == "" || text.Split('.').All(part => int.TryParse(part, out _));

    private static string TextOf(Json value) => value.Exists ? value.Text : "";

    private static string FirstText(IEnumerable<string> texts) => texts.FirstOrDefault(text => text != "", "");
}

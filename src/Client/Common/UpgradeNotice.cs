namespace project.core.component;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

/// <summary>Tells the player of a newer version of the program, and takes them to it.</summary>
public sealed class UpgradeNotice(CommonComponent common)
{
    private const string UpgradeTag = "[AppVersionUpgrade] ";

    public static string GetPlatformDisplayName(string channelId, string channel) =>
        channelId.ToLowerInvariant() switch
        {
            _ when ChannelManager.IsTapTap(channelId) || ChannelManager.IsTapTap(channel) => "TapTap",
            "steam" or "win" => "Steam",
            "tencent" => "应用宝",
            "mi" or "xiaomi" => "小米应用商店",
            "ios" or "mac" => "App Store",
            "google" => "Google Play",
            "oppo" => "OPPO 软件商店",
            "vivo" => "vivo 应用商店",
            "huawei" => "华为应用市场",
            _ => "应用商店",
        };

    /// <summary>The channel's own text if it has one, else a sentence with the name of its store.</summary>
    public static string BuildUpgradeDesc(string channelId, string channel)
    {
        if (Texts.Find("upgrade_desc_" + channelId.ToLowerInvariant()) is { Length: > 0 } own)
            return own;
        var key = Texts.Find("upgrade_desc") == "" ? "需要前往 {0} 进行升级" : "upgrade_desc";
        return Texts.Translate(key, Texts.Translate(GetPlatformDisplayName(channelId, channel)));
    }

    public void Show(VersionCheckResult result)
    {
        var text = BuildUpgradeDesc(ChannelManager.ChannelId(), ChannelManager.Channel());
        if (result.forceUpgrade)
            ConfirmDialog.Force("提示", text, () => Upgrade(result));
        else
            ConfirmDialog.Alert("提示", text, () => Upgrade(result));
    }

    private void Upgrade(VersionCheckResult result)
    {
        var url = AppVersionService.GetUpgradeUrl(result);
        var channel = ChannelManager.Channel();
        LogTools.Info(
            UpgradeTag + "Confirm clicked channel={0} channelId={1} url={2} force={3}",
            [channel, ChannelManager.ChannelId(), url, result.forceUpgrade]
        );
        if (ChannelManager.IsTapTap(channel))
        {
            common.Page.Trigger(SystemEvent.UpdateLocation, "");
        }
        else if (!App.OpenLink(url) && result.forceUpgrade)
        {
            LogTools.Warn(UpgradeTag + "No upgrade target available, quitting app");
            App.Quit();
        }
    }
}

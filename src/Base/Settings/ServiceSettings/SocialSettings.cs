/*
 * Plain data for sign-in and sharing platforms: the strings start empty and the two switches start
 * off.
 */
namespace Kiv;

public sealed class SocialSettings
{
    public string WechatAppKey = "";
    public string WechatLink = "";
    public string QQAppKey = "";
    public string QQDisplayName = "";
    public string FacebookAppKey = "";
    public string FacebookDisplayName = "";
    public bool GameCenter;
    public bool TapTap;
    public string GoogleAppId = "";
    public string MiAppId = "";
}

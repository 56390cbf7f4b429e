namespace Kiv.ClientServer;

using Hexmarch;
using Hexmarch.Engine;
using Kiv.Ashwyrm;

/// <summary>The token with which a room host proves itself to the centre. It is a secret and is never logged.</summary>
public static class ClientServerAuth
{
    public static string Token { get; private set; } = "";
    public static string Namespace { get; private set; } = "";
    public static string UserId { get; private set; } = "";
    public static bool IsAuthenticated => Token != "";

    public static Task<bool> FetchToken() => FetchToken(Manager.settings.clientServerNamespace);

    /// <summary>Asks the manager service. A failed request leaves the former token in place.</summary>
    public static async Task<bool> FetchToken(string ns)
    {
        if (ns == "")
        {
            PlatformLog.Error("[ClientServerAuth] ManagerSettings中未配置clientServerNamespace");
            return false;
        }

        LogTools.Process("[ClientServerAuth] 正在获取客户服务端Token: namespace={0}", [ns]);
        Namespace = ns;
        var answer = new TaskCompletionSource<string?>();
        Stage.Routines.Start(Manager.ClientServerToken(ns, token => answer.TrySetResult(token)), "host token");
        if (await answer.Task is not { Length: > 0 } fetched)
        {
            LogTools.Error("[ClientServerAuth] 获取Token失败");
            return false;
        }

        Token = fetched;
        UserId = ns;
        Auth.SessionToken = Token;
        Auth.UserId = UserId;
        LogTools.Process("[ClientServerAuth] Token获取成功: userId={0}", [UserId]);
        return true;
    }

    public static void Clear()
    {
        Token = "";
        Namespace = "";
        UserId = "";
    }
}

namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

public static class RedemptionCode
{
    /// <summary>
    /// Redeems a gift code. Calls back with the rewards and the error text, such as "not_found" or "received". While
    /// logged out the callback never runs.
    /// </summary>
    public static void Valid(string code, Action<Json, string>? callback)
    {
        PlatformLog.Info($"valid code: {code} {Auth.IsLogin()}");
        if (!Auth.IsLogin())
            return;

        var url = $"/workshop/redemption_code/{UrlPath.Segment(code)}/valid";
        WorkshopRequest.Send(
            Method.Post,
            url,
            Json.Object().With("code", code),
            $"valid code: {code}",
            reply => callback?.Invoke(reply["result"].ListOrEmpty(), Api.GetError(reply))
        );
    }
}

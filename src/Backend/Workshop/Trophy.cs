namespace Kiv.Ashwyrm;

using Hexmarch;
using Hexmarch.Backend;

public static class Trophy
{
    /// <summary>
    /// Calls back with the player's total, the trophies by map and those by character. What the backend leaves out is
    /// empty. After an error and while logged out the callback never runs.
    /// </summary>
    public static void All(Action<Json, Json, Json>? callback)
    {
        if (!Auth.IsLogin())
            return;

        Api.Queue(
            () =>
            {
                LogTools.Log("list trophy: all");
                return Api.Get("/workshop/trophy/all", null, Auth.TokenHeader());
            },
            reply =>
            {
                if (Api.GetError(reply) != "")
                    return;
                var result = reply["result"];
                callback?.Invoke(
                    result["total"].ObjectOrEmpty(),
                    result["maps"].ListOrEmpty(),
                    result["characters"].ListOrEmpty()
                );
            }
        );
    }
}

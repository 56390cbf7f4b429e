namespace Kiv.Ashwyrm;

using Hexmarch;

/// <summary>The client configuration that the backend keeps.</summary>
public static class Config
{
    public static void Get(Action<Json, string>? callback) =>
        Api.Queue(() => Api.Get("/wxmini/config", null, Auth.TokenHeader()), reply => Api.AutoResult(reply, callback));
}

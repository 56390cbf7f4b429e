/*
 * Holds the id, key and API domain of one application, and a list of further ones that each carry
 * a Version.
 */
namespace Kiv;

public sealed class LeanCloudSettings
{
    public string AppId = "";
    public string AppKey = "";
    public string ApiDomain = "";

    /// <summary>The applications of earlier seasons.</summary>
    public List<LeanCloudApp> Apps = [];

    public sealed class LeanCloudApp
    {
        public string Version = "";
        public string AppId = "";
        public string AppKey = "";
        public string ApiDomain = "";
    }
}

/*
 * Holds the settings for reaching the servers and works out which address applies. For the game
 * server and the center server alike, a non-empty link is returned as it stands; otherwise the
 * configured address is used, with its "{Env}" filled in by GameEnvironment. The setters write
 * only the links, so the configured addresses survive, and setting an empty link brings them back.
 */
namespace Kiv
{
    using Hexmarch;
    using Kiv.Halvex.Network;

    public enum HostingOption
    {
        /// <summary>
        /// Numbering starts at 1, so an unset value is neither mode.
        /// </summary>
        OfflineMode = 1,
        OnlineMode = 2,
    }

    /// <summary>
    /// The game's server addresses. A link that is set at run time overrides the whole configured address.
    /// </summary>
    public sealed class HalvexServerSettings
    {
        public string AppId = "";
        public string Version = "";
        public string Token = "";
        public HostingOption HostType = HostingOption.OfflineMode;
        public string GameServerAddress = "";
        public string CenterServerAddress = "";
        public string GameServerLink = "";
        public string CenterServerLink = "";
        public string ProtocolPrefix = "ws";
        public LogLevel Logging = LogLevel.Error;
        public LogLevel NetworkLogging = LogLevel.Error;
        public int PositionXYZ = 2;

        /// <summary>Decimal places that positions keep on the wire.</summary>
        public int PositionAccuracy;

        /// <summary>
        /// In an environment named "test", a configured "play-{Env}" gives "play-test".
        /// </summary>
        public string GetGameServerAddress() =>
            GameServerLink.Length > 0 ? GameServerLink : GameEnvironment.Fill(GameServerAddress);

        public string GetCenterServerAddress() =>
            CenterServerLink.Length > 0 ? CenterServerLink : GameEnvironment.Fill(CenterServerAddress);

        /// <summary>
        /// The address must not be null, because the getter reads the link's length.
        /// </summary>
        public void SetGameServerAddress(string address) => GameServerLink = address;

        public void SetCenterServerAddress(string address) => CenterServerLink = address;

        /// <summary>
        /// Also leaves the offline mode, which is the default.
        /// </summary>
        public void SetAppInfo(string appId, string version, string token)
        {
            HostType = HostingOption.OnlineMode;
            AppId = appId;
            Version = version;
            Token = token;
        }

        public override string ToString() => $"ServerSettings: {HostType} {GameServerAddress}";
    }
}

namespace Kiv.Halvex.Network
{
    public enum LogLevel
    {
        Error,
        Info,
        Debug,
    }
}

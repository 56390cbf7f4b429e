namespace Kiv
{
    using Hexmarch;
    using Kiv.Halvex.Network;

    public enum HostingOption
    {
        OfflineMode = 1,
        OnlineMode = 2,
    }

    /// <summary>How the game reaches its servers. A link given at run time takes the place of the whole configured address.</summary>
    public sealed class HalvexServerSettings
    {
        public string AppId = "",
            Version = "",
            Token = "";
        public HostingOption HostType = HostingOption.OfflineMode;
        public string GameServerAddress = "",
            CenterServerAddress = "";
        public string GameServerLink = "",
            CenterServerLink = "";
        public string ProtocolPrefix = "ws";
        public LogLevel Logging = LogLevel.Error,
            NetworkLogging = LogLevel.Error;
        public int PositionXYZ = 2;

        /// <summary>Decimal places that positions keep on the wire.</summary>
        public int PositionAccuracy;

        public string GetGameServerAddress() =>
            GameServerLink.Length > 0 ? GameServerLink : GameEnvironment.Fill(GameServerAddress);

        public string GetCenterServerAddress() =>
            CenterServerLink.Length > 0 ? CenterServerLink : GameEnvironment.Fill(CenterServerAddress);

        public void SetGameServerAddress(string address) => GameServerLink = address;

        public void SetCenterServerAddress(string address) => CenterServerLink = address;

        public void SetAppInfo(string appId, string version, string token)
        {
            HostType = HostingOption.OnlineMode;
            (AppId, Version, Token) = (appId, version, token);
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

namespace project.core.component;

using Kiv;

// It lies here because the common component tells the chat of new friends.
public sealed partial class ChatComponent
{
    /// <summary>What the page and other components send to this one.</summary>
    public static class Message
    {
        public static readonly SystemValue Open = SystemValue.Gain;
        public static readonly SystemValue Close = SystemValue.Gain;
        public static readonly SystemValue Create = SystemValue.Gain;
        public static readonly SystemValue ToFriend = SystemValue.Gain;
        public static readonly SystemValue OpenModal = SystemValue.Gain;
        public static readonly SystemValue JoinTeam = SystemValue.Gain;
        public static readonly SystemValue JoinRoom = SystemValue.Gain;
        public static readonly SystemValue JoinLegion = SystemValue.Gain;
        public static readonly SystemValue LeaveTeam = SystemValue.Gain;
        public static readonly SystemValue LeaveRoom = SystemValue.Gain;
        public static readonly SystemValue LeaveLegion = SystemValue.Gain;
        public static readonly SystemValue JoinIdentity = SystemValue.Gain;
        public static readonly SystemValue UpdateFriend = SystemValue.Gain;

        /// <summary>With the friends, as their records are now.</summary>
        public static readonly SystemValue FriendList = SystemValue.Gain;

        /// <summary>With the channel whose lines come again from the first on.</summary>
        public static readonly SystemValue Restart = SystemValue.Gain;

        /// <summary>With the line that the service has not taken.</summary>
        public static readonly SystemValue Refused = SystemValue.Gain;
    }
}

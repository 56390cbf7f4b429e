namespace project.game.page;

using Kiv;
using project.game.define;

// The keys that the replay's templates may use; the build checks them.
public sealed partial class RecordPage
{
    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(Keys), PAGE_KEY);
        Define.AddRef(TalentInfo.UI_KEY, TalentInfo.UI_LABEL, TalentInfo.fields);
        Define.AddRef(ItemInfo.UI_KEY, ItemInfo.UI_LABEL, ItemInfo.fields);
        Define.AddRef(MapPlayerInfo.UI_KEY, MapPlayerInfo.UI_LABEL, MapPlayerInfo.fields);
        Define.AddRef(MapPlayerInfo.UI_KEY, "color", "颜色");
    }

    /// <summary>The names under which the templates raise actions and read the state.</summary>
    private static class Keys
    {
        [EventKey]
        public const string Out = "out",
            Play = "play",
            Stop = "stop",
            Restart = "restart",
            ChangeSpeed = "changeSpeed",
            SwitchPlayer = "switchPlayer",
            ChangeTime = "changeTime";

        [StateKey]
        public const string Playing = "playing",
            End = "end",
            PlayerList = "playerList",
            PlayerIndex = "playerIndex",
            Speed = "speed",
            SpeedText = "speedText",
            TotalTime = "totalTime",
            Time = "time",
            TimeValue = "timeValue",
            Record = "record";

        /// <summary>In the record.</summary>
        [StateKey]
        public const string MapName = "mapName";

        /// <summary>In a side: what it is to the one that is watched.</summary>
        [StateKey]
        public const string Relation = "relation";
    }
}

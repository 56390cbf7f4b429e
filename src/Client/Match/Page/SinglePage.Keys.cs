namespace project.game.page;

using Kiv;
using project.game.define;

// The keys that the battle's templates may use; the build checks them.
public sealed partial class SinglePage
{
    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(Keys), PAGE_KEY);
        Define.AddRef(PAGE_KEY, Keys.MapConfig, "地图配置", MapConfigData.fields);
        Define.AddRef(PAGE_KEY, Keys.MapInfo, "地图信息", MapBaseInfo.fields);
        Define.AddRef(PAGE_KEY, Keys.MapInfo, "章节地图信息", MapSingleInfo.fields);
        Define.AddRef(PAGE_KEY, Keys.SelfSettlementInfo, "自己结算信息", MapPlayerInfo.fields);
        Define.AddRef(PAGE_KEY, Keys.SettlementInfo, "结算信息", MapData.fields);
        Define.AddRef(PAGE_KEY, Keys.Result, "结果", MapEndInfo.fields);
        Define.AddRef(MapStepInfo.UI_KEY, MapStepInfo.UI_LABEL, MapStepInfo.fields);
        Define.AddRef(ShowDataInfo.UI_KEY, ShowDataInfo.UI_LABEL, ShowDataInfo.fields);
    }

    /// <summary>The names under which the templates raise actions and read the state.</summary>
    internal static class Keys
    {
        [EventKey]
        public const string Leave = "leave",
            Out = "out",
            Next = "next",
            Stop = "stop",
            Restart = "restart",
            Normal = "normal",
            Fast = "fast",
            Slow = "slow",
            Jump = "jump",
            Like = "like",
            Collect = "collect",
            PlayRecord = "playRecord",
            TimeOut = "timeOut",
            BossTimeOut = "bossTimeOut",
            TeachHandle = "teachHandle",
            ResultShare = "resultShare",
            Watch = "watch",
            GiveUp = "giveUp",
            ShowBattleLog = "showBattleLog",
            ChatHandle = "chatHandle";

        [StateKey]
        public const string Main = "main",
            Die = "die",
            OutPlace = "outPlace",
            EndsForOthers = "endsForOthers",
            Watching = "watching",
            End = "end",
            Online = "online",
            Master = "master",
            Room = "room",
            Win = "win",
            Fail = "fail",
            Total = "total",
            Finish = "finish",
            Lingering = "lingering",
            Marching = "marching",
            Learnt = "learnt",
            CourseOver = "courseOver",
            Success = "success",
            Settlement = "settlement",
            StatusShow = "statusShow",
            ViewShow = "viewShow",
            Infinite = "infinite",
            OpenUse = "openUse",
            OpenInstall = "openInstall",
            Speed = "speed",
            JumpShow = "jumpShow",
            StopShow = "stopShow",
            PausedMapShow = "pausedMapShow",
            ResultShow = "resultShow",
            MapTip = "mapTip",
            Goal = "goal",
            GoalShow = "goalShow",
            RivalStrength = "rivalStrength",
            StartGame = "startGame",
            StartTime = "startTime",
            WaitTime = "waitTime",
            BossTime = "bossTime",
            BossShow = "bossShow",
            BossTextShow = "bossTextShow",
            MapType = "mapType",
            CardList = "cardList",
            RoomInfo = "roomInfo",
            TimerMode = "timerMode",
            CountDown = "countDown",
            TimeLimit = "timeLimit",
            LastMinute = "lastMinute",
            ShowRecord = "showRecord",
            ShowChat = "showChat",
            AwayList = "awayList",
            AwayText = "awayText",
            ShowBottom = "showBottom",
            HasNext = "hasNext",
            CampaignWon = "campaignWon",
            MapConfig = "mapConfig",
            MapInfo = "mapInfo",
            ScoreCounts = "scoreCounts",
            SelfSettlementInfo = "selfSettlementInfo",
            SettlementInfo = "settlementInfo",
            Result = "result";

        /// <summary>
        /// In the result: the time or score as a text, the player's best, the stars of a campaign map, why the battle is lost and what
        /// would help next time, and why a victory pays nothing.
        /// </summary>
        [StateKey]
        public const string ValueText = "valueText",
            Stars = "stars",
            RecordText = "recordText",
            ReasonText = "reasonText",
            AdviceText = "adviceText",
            UnpaidText = "unpaidText",
            HasClaims = "hasClaims";

        /// <summary>The player has not finished the first lesson.</summary>
        [StateKey]
        public const string Untaught = "untaught";

        [EventKey, StateKey]
        public const string ShowEvent = "showEvent";
    }
}

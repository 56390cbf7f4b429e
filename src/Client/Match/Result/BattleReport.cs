namespace project.game.page;

using Game;
using Game.Defines;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.define;
using project.game.request;

/// <summary>The contenders before a battle, and the report of all sides after it.</summary>
public sealed class BattleReport : BattlePart
{
    [EventKey]
    private const string LIKE = "like",
        COLLECT = "collect";

    [StateKey]
    private const string SETTLEMENT = "settlement";

    /// <summary>The player's own side in the settlement.</summary>
    [StateKey]
    internal const string SELF_SETTLEMENT_INFO = "selfSettlementInfo";

    public BattleReport(SinglePage battle)
        : base(battle)
    {
        Page.Receive(SingleSystemMessage.Settlement, Later<Json>(OnSettlement));
        Page.OnClick(LIKE, Like);
        Page.OnClick(COLLECT, Collect);
    }

    public BattleOverlay.Config BuildConfig()
    {
        var rules = Tables.MapConfig;
        return new()
        {
            IsMatch = IsMatch,
            TeamMode = rules is { TeamMode: true },
            RuleTags = IsMatch && rules is not null ? RuleTags(rules) : [],
            PlayerList = Contenders(),
            SelfUserId = PlayerService.single.UserId,
            PlaySound = name => Play(Enum.Parse<SoundType>(name)),
            CreateCard = BattleCards.CreateCard,
            CreateReportCard = seat => BattleCards.CreateReportCard(seat, hasTrophies: IsOnline),
            CreateDefaultCard = BattleCards.CreateDefaultCard,
            CreateStandings = BattleCards.CreateStandings,
            ReportActions = [.. ReportActions()],
            EndReason = TellEndReason(),
            ReportNote = UnpaidNote(hasScore: false),
            LeaveKey = IsInRoom ? "BATTLE_AGAIN" : "BATTLE_LEAVE",
        };
    }

    /// <summary>For a player who is out while others still fight.</summary>
    public void Show(Json report) => BattleOverlay.ShowReport(report, BuildConfig(), ReportExit());

    private void OnSettlement(Json settlement)
    {
        Page.Log("Data", "Settlement", settlement.ToString());
        Get<BattleRoom>().SaveRoomRecord("battle", "end", settlement);
        Get<BattleControls>().Withdraw();
        var info = settlement.Copy();
        State.With(DIE, false).With(SETTLEMENT, !IsMatch).With(SETTLEMENT_INFO, info);
        foreach (var seat in info["playerList"])
        {
            seat["detail"] = Define.Refresh(MapPlayerDetail.fields, seat["detail"]);
            if (seat["isUser"].Flag && seat["user"]["id"].Text == PlayerService.single.UserId)
                State[SELF_SETTLEMENT_INFO] = seat.With("isSelf", true);
        }
        var config = BuildConfig();
        if (info["leaver"].Exists)
        {
            var hasLeft = State[SELF_SETTLEMENT_INFO][PlayerRoomPlayerInfo.IsMaster].Flag;
            config.ReportNote = hasLeft ? "ONLINE_YOU_LEFT_FIRST" : "ONLINE_HOST_LEFT";
            config.ReportNoteValue = info["leaver"].Text;
        }
        if (IsMatch && IsOnline)
        {
            var trophies = State[SELF_SETTLEMENT_INFO]["detail"]["trophy"].Int;
            config.ReportNote = trophies switch
            {
                > 0 => "BATTLE_TROPHIES_WON",
                < 0 => "BATTLE_TROPHIES_LOST",
                _ => "BATTLE_TROPHIES_KEPT",
            };
            config.ReportNoteValue = $"{Math.Abs(trophies)}";
        }
        BattleOverlay.ShowReport(info, config, ReportExit());
        var hasLost = MatchSettlementHelper.ResultOf(State[SELF_SETTLEMENT_INFO]) == SideResult.Lost;
        Play(hasLost ? SoundType.Fail : SoundType.Success);
    }

    private Action ReportExit()
    {
        if (IsMatch)
            return Get<BattleExits>().MatchExit;
        return IsInRoom ? Get<BattleExits>().FightAgain : Get<BattleExits>().Out;
    }

    private IEnumerable<(string Key, Action OnClick)> ReportActions()
    {
        // The game's own maps were not published, so nobody can like them.
        if (Tables.MapType == MapType.Room && !PlayerRoomInfo.IsShipped(MapInfo))
        {
            yield return ("点赞", Like);
            yield return ("收藏", Collect);
        }
        if (!IsInRoom)
            yield return ("BATTLE_REPLAY", Get<BattleResult>().PlayRecord);
        if (!IsOnline)
            yield return ("BATTLE_AGAIN", Get<BattleExits>().PlayAgain);
        else if (IsInRoom)
            yield return ("BATTLE_LEAVE_ROOM", Get<BattleExits>().LeaveMatch);
    }

    private void Like() => MapRequest.LikeMap(MapInfo["map_no"].Text, true, Thank(MapInfo, "like"));

    private void Collect() => MapRequest.CollectMap(MapInfo["map_no"].Text, true, Thank(MapInfo, "collect"));

    /// <summary>The server may answer when the page shows another map or scene.</summary>
    private Action<bool> Thank(Json map, string mark) =>
        worked =>
        {
            if (!worked)
                return;
            Toast.Info("谢谢支持！");
            map[mark] = true;
            Page.RefreshUI();
        };

    public string TellEndReason() =>
        PlayerService.single.GetCurrentPlayer() is { } own && PlayerService.single.GetPlayerList() is { } sides
            ? new EndReason(own, sides.FindAll(side => side.isPlayer))
            {
                Leavers = Get<BattleRoom>().Leavers(),
                Taker = sides.Find(side => side.id == PlayerService.single.GameLogicModule!.firstTargetCapturerId),
            }.Tell()
            : "";

    /// <summary>Why this kind of battle pays nothing, and what it counts for instead. Online matches give trophies.</summary>
    public string UnpaidNote(bool hasScore) =>
        Tables.MapType switch
        {
            MapType.Challenge => "BATTLE_UNPAID_AGAIN",
            MapType.Endless or MapType.Custom when hasScore => "BATTLE_UNPAID_SCORE",
            MapType.Endless or MapType.Custom => "BATTLE_UNPAID_WIN",
            MapType.Match when !IsOnline => "BATTLE_UNPAID_MATCH",
            MapType.Room => "BATTLE_UNPAID_ROOM",
            _ => "",
        };

    /// <summary>Wraiths and rebels are sides in the rules, but part of the map to a player.</summary>
    private static Json Contenders()
    {
        var sides = PlayerService.single.GetFormattedPlayerList() ?? Json.List();
        return Json.List(sides.Where(side => !Game.Global.IsOther(side["identity"].Int)));
    }

    private static List<(string Key, bool IsUp)> RuleTags(MapConfig rules)
    {
        (bool Holds, string Key, bool IsUp)[] tags =
        [
            (rules.ItemDisabled, "MATCH_TAG_NO_ITEM", false),
            (rules.BadgeDisabled, "MATCH_TAG_NO_BADGE", false),
            (rules.GoldDisabled, "MATCH_TAG_NO_GOLD", false),
            (rules.CardDisabled, "MATCH_TAG_NO_CARD", false),
            (rules.SkillDisabled, "MATCH_TAG_NO_SKILL", false),
            (rules.ExpMultiplier > 1, "MATCH_TAG_EXP", true),
            (rules.GoldMultiplier > 1 || rules.GoldSpeedMultiplier > 1, "MATCH_TAG_GOLD_UP", true),
        ];
        return [.. tags.Where(tag => tag.Holds).Select(tag => (tag.Key, tag.IsUp))];
    }
}

namespace project.game.page;

using Game.Defines;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.Ashwyrm;
using project.core.view;
using project.game.component;
using project.game.define;
using project.game.request;
using BattleView = project.game.view.BattleView;

// The end of the match: its rewards, the result panel, and the report of all sides.
public sealed partial class SinglePage
{
    private const string PictureFolder = "ScreenShot";

    /// <summary>The "end" of the profile's result.</summary>
    private enum Ending
    {
        Lost,
        Won,
        Scored,
        LessonFinished,
        Succeeded,
    }

    private void BindResult()
    {
        Page.Receive(SingleSystemMessage.End, Later<object?>(record => OnEnd((object?[])record!)));
        Page.Receive(SingleSystemMessage.Settlement, Later<Json>(OnSettlement));
        Page.OnClick(Keys.Leave, Leave);
        Page.OnClick(Keys.Next, PlayNextMap);
        Page.OnClick(Keys.PlayRecord, PlayRecord);
        Page.OnClick(Keys.ResultShare, TakePicture);
        Page.OnClick(Keys.Like, Like);
        Page.OnClick(Keys.Collect, Collect);
    }

    private void Like() => MapRequest.LikeMap(MapInfo["map_no"].Text, true, worked => Thank("like", worked));

    private void Collect() => MapRequest.CollectMap(MapInfo["map_no"].Text, true, worked => Thank("collect", worked));

    private void Thank(string mark, bool worked)
    {
        if (!worked)
            return;
        Toast.Info("谢谢支持！");
        MapInfo[mark] = true;
        Page.RefreshUI();
    }

    /// <summary>Hides the HUD, and cancels any drag and any question, such as whether to leave.</summary>
    private void StopControls()
    {
        state[Keys.Main] = false;
        BattleView.Hide();
        Overlays.Surprise();
        ConfirmDialog.Withdraw();
        // The master of a room can end a battle before it begins.
        Common.Uncover();
        SetSpeed(1);
        SetPaused(false);
        Page.Trigger(CoreSystemEvent.CloseDrag);
        Page.Trigger(CoreSystemEvent.CloseSelectMachineBuild);
    }

    private void OnEnd(object?[] record)
    {
        if (state[Keys.Result].Exists)
            return;
        var result = Define.Parse(MapEndInfo.fields, record);
        if (!result.Exists)
        {
            LogTools.Warn("[SinglePage] End: Parse returned null, data={0}", [record]);
            return;
        }
        // The title stands where they are.
        Toast.DismissAll();
        if (IsOnline)
        {
            MatchTicket.Discard();
            Network.RestoreQuietly();
        }
        GiveRewards(record.ElementAtOrDefault(1) as object?[], result[MapEndInfo.Value].Int);
        Common.SyncUserDataNow();
        Page.Log("Data", "End", result.ToString());
        StopControls();
        // Whoever knows both need not be shown them in later battles.
        var knowsHeroesAndTalents = !Handle.Get<HeroList>().IsEmpty && Handle.Get<TalentChoice>().HasChosen;
        if (!IsLesson && knowsHeroesAndTalents)
            Profile.SetGuideDone(Global.FirstBattleGuide);
        state
            .With(Keys.Result, result)
            .With(Keys.Die, false)
            .With(Keys.End, true)
            .With(Keys.BossShow, false)
            .With(Keys.BossTextShow, false);
        var ending = (Ending)result[MapEndInfo.End].Int;
        Announce(ending);
        Notify.DismissPersistent();
        if (IsMatch)
            return;

        state[Keys.ShowRecord] = Tables.MapType is not (MapType.Single or MapType.Local) && !IsOnline;
        if (Tables.MapType == MapType.Challenge)
            state[Keys.HasNext] = Tables.GetChallengeMap(Tables.RealId + 1) is not null;
        // Only a first victory has rewards.
        state[Keys.CampaignWon] =
            Tables.MapType == MapType.Challenge
            && ending == Ending.Won
            && !state[Keys.HasNext].Flag
            && result[MapEndInfo.Results].Count > 0;
        if (Tables.MapType == MapType.Challenge && ending == Ending.Won)
            GameRequest.ChallengeMaps(times => result[Keys.Stars] = CampaignMaps.StarsOf(times[$"{Tables.RealId}"]));
        Complete(result, ending);
        ReportEnd(result, ending);
        PlayerRequest.GetPlayerCardList(cards => Set(Keys.CardList, CountCopies(cards)));
    }

    private static void GiveRewards(object?[]? rewards, int value)
    {
        if (rewards is not { Length: > 0 })
            return;
        var changes = Profile.HandleResultTrack(rewards);
        if (Tables.MapType == MapType.Challenge)
            Economy.Report("winChallenge", changes, Profile.GetSelectChallengeMapId(), value);
        else if (IsLesson)
            Economy.Report("endSingle", changes, Profile.GetSelectSingleMapId());
    }

    private void Announce(Ending ending)
    {
        switch (ending)
        {
            case Ending.Lost:
                state[Keys.Fail] = true;
                break;
            case Ending.Won:
                state.With(Keys.Win, true).With(Keys.ResultShow, true);
                break;
            case Ending.Scored:
                state.With(Keys.Total, true).With(Keys.ResultShow, true);
                break;
            case Ending.LessonFinished:
                CountTask("occupy");
                if (!state[Keys.Finish].Flag)
                    Finish();
                break;
            case Ending.Succeeded:
                state[Keys.Success] = true;
                break;
            default:
                return;
        }
        Play(ending == Ending.Lost ? SoundType.Fail : SoundType.Success);
    }

    /// <summary>Adds the fields that the result panel needs besides those from the profile.</summary>
    private void Complete(Json result, Ending ending)
    {
        result[MapEndInfo.EndType] = Tables.EndType;
        result[MapEndInfo.Difficulty] = Tables.Difficulty;
        result[MapEndInfo.AiMode] = $"{Tables.AiMode}";
        result[MapEndInfo.Type] = Tables.MapType == MapType.Room ? "Custom" : $"{Tables.MapType}";
        result[Keys.ValueText] = Figure(ending == Ending.Lost ? TimeOfDefeat() : result[MapEndInfo.Value].Int);
        result[Keys.RecordText] = Figure(result[MapEndInfo.Record].Int);
        if (ending == Ending.Lost)
        {
            result[Keys.ReasonText] = TellEndReason();
            if (PlayerService.single.GetCurrentPlayer() is { } own)
                result[Keys.AdviceText] = DefeatAdvice.For(own, Handle.Get<Catalogues>().Items.Count > 0).Tell();
        }
        if (ending is Ending.Won or Ending.Scored && result[MapEndInfo.Results].Count == 0)
            result[Keys.UnpaidText] = UnpaidNote(hasScore: ending == Ending.Scored);
        result[Keys.HasClaims] = !IsLesson && GameRequest.HasClaims();
        foreach (var reward in result[MapEndInfo.Results])
            reward["icon"] = reward["data"].Exists ? reward["data"]["key"].Text.Split('-')[^1] : "achievementScore";

        string Figure(int value) => ending == Ending.Scored ? $"{value}" : DateTools.GetEasyFormatTime(value / 1000);
    }

    private static int TimeOfDefeat() =>
        PlayerService.single.GetCurrentPlayer() is { live: false } own ? own.endTime : GameTime;

    /// <summary>Why this kind of battle pays nothing, and what it counts for instead. Online matches give trophies.</summary>
    private string UnpaidNote(bool hasScore) =>
        Tables.MapType switch
        {
            MapType.Challenge => "BATTLE_UNPAID_AGAIN",
            MapType.Endless or MapType.Custom when hasScore => "BATTLE_UNPAID_SCORE",
            MapType.Endless or MapType.Custom => "BATTLE_UNPAID_WIN",
            MapType.Match when !IsOnline => "BATTLE_UNPAID_MATCH",
            MapType.Room => "BATTLE_UNPAID_ROOM",
            _ => "",
        };

    private void ReportEnd(Json result, Ending ending)
    {
        // A score of nothing is what giving up at once leaves.
        var hasPassed = ending == Ending.Won || (ending == Ending.Scored && result[MapEndInfo.Value].Int > 0);
        if (Tables.MapType == MapType.Room)
        {
            var room = state[Keys.RoomInfo].Copy();
            room.Remove("roomPassword");
            SaveRoomRecord("stage", "close", room);
            PlayerRoom.End();
        }
        else if (hasPassed && ReportedMap() is var (kind, key))
        {
            var difficulty = Tables.MapType == MapType.Endless ? Tables.Difficulty : 0;
            var version = MapInfo[CustomMapInfo.VersionTime].Int;
            MapRequest.PlaySuccessMap(kind, key, result[MapEndInfo.Value].Int, difficulty, IgnoreAnswer, version);
        }
    }

    /// <summary>Each card once, in the order in which they were taken; its level is the number of its copies.</summary>
    private static Json CountCopies(Json cards) =>
        Json.List(
            cards
                .GroupBy(card => card["id"].Text)
                .Select(copies =>
                {
                    var card = copies.First().Copy().With("level", copies.Count());
                    CardInfo.RefreshLevel(card);
                    return card;
                })
        );

    private void OnSettlement(Json settlement)
    {
        Page.Log("Data", "Settlement", settlement.ToString());
        SaveRoomRecord("battle", "end", settlement);
        StopControls();
        var info = settlement.Copy();
        state.With(Keys.Die, false).With(Keys.Settlement, !IsMatch).With(Keys.SettlementInfo, info);
        foreach (var seat in info["playerList"])
        {
            seat["detail"] = Define.Refresh(MapPlayerDetail.fields, seat["detail"]);
            if (seat["isUser"].Flag && seat["user"]["id"].Text == PlayerService.single.UserId)
                state[Keys.SelfSettlementInfo] = seat.With("isSelf", true);
        }
        var config = BuildBattleConfig();
        if (info["leaver"].Exists)
        {
            var hasLeft = state[Keys.SelfSettlementInfo][PlayerRoomPlayerInfo.IsMaster].Flag;
            config.ReportNote = hasLeft ? "ONLINE_YOU_LEFT_FIRST" : "ONLINE_HOST_LEFT";
            config.ReportNoteValue = info["leaver"].Text;
        }
        if (IsMatch && IsOnline)
        {
            var trophies = state[Keys.SelfSettlementInfo]["detail"]["trophy"].Int;
            config.ReportNote = trophies switch
            {
                > 0 => "BATTLE_TROPHIES_WON",
                < 0 => "BATTLE_TROPHIES_LOST",
                _ => "BATTLE_TROPHIES_KEPT",
            };
            config.ReportNoteValue = $"{Math.Abs(trophies)}";
        }
        BattleOverlay.ShowReport(info, config, ReportExit());
        Play(state[Keys.SelfSettlementInfo]["detail"]["result"].Int == 2 ? SoundType.Fail : SoundType.Success);
    }

    private string TellEndReason() =>
        PlayerService.single.GetCurrentPlayer() is { } own && PlayerService.single.GetPlayerList() is { } sides
            ? new EndReason(own, sides.FindAll(side => side.isPlayer))
            {
                Leavers = Leavers(),
                Taker = sides.Find(side => side.id == PlayerService.single.GameLogicModule!.firstTargetCapturerId),
            }.Tell()
            : "";

    private Action ReportExit()
    {
        if (IsMatch)
            return MatchExit;
        return IsInRoom ? FightAgain : Out;
    }

    private void Leave()
    {
        if (IsDecided)
            Out();
    }

    private void PlayNextMap()
    {
        // A double click must not skip a map.
        if (History.wait)
            return;
        if (IsLesson)
        {
            GoOnLearning();
            return;
        }
        Profile.NextChallengeMap();
        Reload();
    }

    /// <summary>After an online match its connection is of no more use, and a team may still be fighting on.</summary>
    private void PlayRecord()
    {
        Page.Trigger(SingleSystemEvent.LocalStop);
        if (IsOnline)
            LeaveRoom();
        if (Profile.GetRecords().LastOrDefault() is not { } newest || !Profile.SelectRecord(newest["id"].Int))
            return;
        CoverScene();
        Page.Trigger(SystemEvent.ReplaceScene, "Record");
    }

    /// <summary>A desktop has no app to share with, so the picture is kept and the player is told where.</summary>
    private void TakePicture() =>
        GameCenter.single.CaptureScreenshot(PictureFolder, $"result-{DateTime.Now:yyyyMMdd-HHmmss}.png", Share);

    private void Share(bool isTaken, string image)
    {
        if (_isGone)
            return;
        if (!isTaken)
        {
            Toast.Warn("BATTLE_PICTURE_FAILED");
            return;
        }
        Toast.Info(string.Format(null, Texts.Translate("BATTLE_PICTURE_SAVED"), image));
        Page.Trigger(
            SystemEvent.ShareLocal,
            Json.Object()
                .With("title", ShareTitle())
                .With("image", image)
                .With("description", Texts.Translate("等你来挑战！"))
        );
    }

    private string ShareTitle()
    {
        var name = Texts.Translate(MapInfo["name"].Text);
        var mode = Tables.AiMode switch
        {
            AiMode.Easy => Texts.Translate("简单"),
            AiMode.Hard => Texts.Translate("困难"),
            _ => "",
        };
        var title = Tables.MapType switch
        {
            MapType.Challenge => Format("轻松闯关！战役-{0} {1}", name, mode),
            MapType.Endless => Format("轻松闯关！挑战-{0}", name),
            _ => "",
        };
        return Tables.Difficulty > 0 ? $"{title} {Format("MENU_HANDICAP_VALUE", Tables.Difficulty)}" : title;

        static string Format(string key, params object[] values) => string.Format(null, Texts.Translate(key), values);
    }
}

namespace project.game.page;

using Game.Defines;
using Game.Managers;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.view;
using project.game.component;
using project.game.define;
using project.game.request;

/// <summary>The end of the match for the player: the rewards, the result panel, and what can be done next.</summary>
public sealed class BattleResult : BattlePart
{
    [EventKey]
    private const string LEAVE = "leave",
        NEXT = "next",
        PLAY_RECORD = "playRecord",
        RESULT_SHARE = "resultShare";

    [StateKey]
    internal const string RESULT = "result",
        HAS_NEXT = "hasNext";

    [StateKey]
    private const string WIN = "win",
        FAIL = "fail",
        TOTAL = "total",
        SUCCESS = "success",
        RESULT_SHOW = "resultShow",
        CAMPAIGN_WON = "campaignWon",
        SHOW_RECORD = "showRecord",
        CARD_LIST = "cardList";

    /// <summary>
    /// In the result: the time or score as a text, the player's best, the stars of a campaign map, why the battle is lost and what
    /// would help next time, and why a victory pays nothing.
    /// </summary>
    [StateKey]
    private const string VALUE_TEXT = "valueText",
        RECORD_TEXT = "recordText",
        STARS = "stars",
        REASON_TEXT = "reasonText",
        ADVICE_TEXT = "adviceText",
        UNPAID_TEXT = "unpaidText",
        HAS_CLAIMS = "hasClaims";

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

    public BattleResult(SinglePage battle)
        : base(battle)
    {
        Page.Receive(SingleSystemMessage.End, Later<object?>(record => OnEnd((object?[])record!)));
        Page.OnClick(LEAVE, Leave);
        Page.OnClick(NEXT, PlayNextMap);
        Page.OnClick(PLAY_RECORD, PlayRecord);
        Page.OnClick(RESULT_SHARE, TakePicture);
    }

    private void OnEnd(object?[] record)
    {
        if (State[RESULT].Exists)
            return;
        var result = Define.Parse(MapEndInfo.fields, record);
        if (!result.Exists)
        {
            LogTools.Warn("[SinglePage] End: Parse returned null, data={0}", [record]);
            return;
        }
        // They would cover the title of the result.
        Toast.DismissAll();
        if (IsOnline)
        {
            MatchTicket.Discard();
            Network.RestoreQuietly();
        }
        GiveRewards(record.ElementAtOrDefault(1) as object?[], result[MapEndInfo.Value].Int);
        Common.SyncUserDataNow();
        Page.Log("Data", "End", result.ToString());
        Get<BattleControls>().Withdraw();
        // Whoever knows both need not be shown them in later battles.
        var knowsHeroesAndTalents = !Handle.Get<HeroList>().IsEmpty && Handle.Get<TalentChoice>().HasChosen;
        if (!IsLesson && knowsHeroesAndTalents)
            Profile.SetGuideDone(Global.FirstBattleGuide);
        State.With(RESULT, result).With(DIE, false).With(END, true);
        Get<BattleWarnings>().Hide();
        var ending = (Ending)result[MapEndInfo.End].Int;
        Announce(ending);
        Notify.DismissPersistent();
        if (IsMatch)
            return;

        State[SHOW_RECORD] = Tables.MapType is not (MapType.Single or MapType.Local) && !IsOnline;
        if (Tables.MapType == MapType.Challenge && ending == Ending.Won)
            FollowCampaign(result);
        Complete(result, ending);
        ReportEnd(result, ending);
        TalentChoice.ReadChosen(chosen => Set(CARD_LIST, chosen));
    }

    private void FollowCampaign(Json result)
    {
        State[HAS_NEXT] = Tables.GetChallengeMap(Tables.RealId + 1) is not null;
        // Only a first victory has rewards.
        State[CAMPAIGN_WON] = !State[HAS_NEXT].Flag && result[MapEndInfo.Results].Count > 0;
        GameRequest.ChallengeMaps(times => result[STARS] = AiModes.StarsOf(times[$"{Tables.RealId}"]));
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
                State[FAIL] = true;
                break;
            case Ending.Won:
                State.With(WIN, true).With(RESULT_SHOW, true);
                break;
            case Ending.Scored:
                State.With(TOTAL, true).With(RESULT_SHOW, true);
                break;
            case Ending.LessonFinished:
                Get<LessonTasks>().CountTask("occupy");
                if (!State[FINISH].Flag)
                    Get<LessonTasks>().Finish();
                break;
            case Ending.Succeeded:
                State[SUCCESS] = true;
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
        result[VALUE_TEXT] = Figure(ending == Ending.Lost ? TimeOfDefeat() : result[MapEndInfo.Value].Int);
        result[RECORD_TEXT] = Figure(result[MapEndInfo.Record].Int);
        if (ending == Ending.Lost)
        {
            result[REASON_TEXT] = Get<BattleReport>().TellEndReason();
            if (PlayerService.single.GetCurrentPlayer() is { } own)
                result[ADVICE_TEXT] = DefeatAdvice.For(own, Handle.Get<Catalogues>().Items.Count > 0).Tell();
        }
        if (ending is Ending.Won or Ending.Scored && result[MapEndInfo.Results].Count == 0)
            result[UNPAID_TEXT] = Get<BattleReport>().UnpaidNote(hasScore: ending == Ending.Scored);
        result[HAS_CLAIMS] = !IsLesson && GameRequest.HasClaims();
        foreach (var reward in result[MapEndInfo.Results])
            reward["icon"] = reward["data"].Exists ? reward["data"]["key"].Text.Split('-')[^1] : "achievementScore";

        string Figure(int value) => ending == Ending.Scored ? $"{value}" : DateTools.GetEasyFormatTime(value / 1000);
    }

    private static int TimeOfDefeat() =>
        PlayerService.single.GetCurrentPlayer() is { live: false } own ? own.endTime : Game.Global.gameTime;

    private void ReportEnd(Json result, Ending ending)
    {
        // A score of nothing is what giving up at once leaves.
        var hasPassed = ending == Ending.Won || (ending == Ending.Scored && result[MapEndInfo.Value].Int > 0);
        if (Tables.MapType == MapType.Room)
        {
            Get<BattleRoom>().EndBattle();
        }
        else if (hasPassed && Get<MapBriefing>().ReportedMap() is var (kind, key))
        {
            var difficulty = Tables.MapType == MapType.Endless ? Tables.Difficulty : 0;
            var version = MapInfo[CustomMapInfo.VersionTime].Int;
            MapRequest.PlaySuccessMap(kind, key, result[MapEndInfo.Value].Int, difficulty, Ignore, version);
        }
    }

    private void Leave()
    {
        if (Get<BattleExits>().IsDecided)
            Get<BattleExits>().Out();
    }

    private void PlayNextMap()
    {
        // A double click must not skip a map.
        if (History.wait)
            return;
        if (IsLesson)
        {
            Get<LessonTasks>().PlayNextLesson();
            return;
        }
        Profile.NextChallengeMap();
        Get<BattleExits>().Reload();
    }

    /// <summary>After an online match its connection is of no more use, and a team may still be fighting on.</summary>
    public void PlayRecord()
    {
        Page.Trigger(SingleSystemEvent.LocalStop);
        if (IsOnline)
            Get<BattleRoom>().LeaveRoom();
        if (Profile.GetRecords().LastOrDefault() is not { } newest || !Profile.SelectRecord(newest["id"].Int))
            return;
        Get<BattleExits>().CoverScene();
        Page.Trigger(SystemEvent.ReplaceScene, "Record");
    }

    /// <summary>A desktop has no app to share with, so the picture is kept and the player is told where.</summary>
    private void TakePicture() =>
        GameCenter.single.CaptureScreenshot(PictureFolder, $"result-{DateTime.Now:yyyyMMdd-HHmmss}.png", Share);

    private void Share(bool isTaken, string image)
    {
        if (IsGone)
            return;
        if (!isTaken)
        {
            Toast.Warn("BATTLE_PICTURE_FAILED");
            return;
        }
        Toast.Info(Texts.Translate("BATTLE_PICTURE_SAVED", image));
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
            MapType.Challenge => Texts.Translate("轻松闯关！战役-{0} {1}", name, mode),
            MapType.Endless => Texts.Translate("轻松闯关！挑战-{0}", name),
            _ => "",
        };
        return Tables.Difficulty > 0 ? $"{title} {Texts.Translate("MENU_HANDICAP_VALUE", Tables.Difficulty)}" : title;
    }
}

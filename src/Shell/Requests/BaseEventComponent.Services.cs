/*
 * Connects page events for the profile, the platform and the backend with the clients that serve
 * them. The three Bind methods register the handlers, and the other methods prepare the arguments
 * and turn the answers into page messages. Profile answers from the game server pass through Queue
 * before they touch the page, while redemption codes and heartbeats share SendResult, which
 * chooses between result and error. The only state kept here is the feedback that still waits for
 * a connection.
 */
namespace Kiv;

using Hexmarch;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;

// The small requests: the profile on the game server, the platform's services, leaderboards, codes and the heartbeat.
public sealed partial class BaseEventComponent
{
    /// <summary>
    /// Requested both for the current board and for those of earlier seasons.
    /// </summary>
    private const int LeaderboardLength = 100;

    /// <summary>Only one request can wait for the connection, so that one sends all that was written meanwhile.</summary>
    private readonly Queue<string> _unsentFeedback = [];

    private void BindProfile()
    {
        Page.On(SystemEvent.Stat, (string name) => AuthConnect.Stat(name));
        Page.On(SystemEvent.Feedback, (string message) => SendFeedback(message));
        // Name and avatar share the call AuthConnect.Change, and each handler passes an empty text
        // in the other's place.
        Page.On(
            SystemEvent.ChangeName,
            (string name) =>
                AuthConnect.Change(name, "", Changing("changeName", "name", name, SystemMessage.ChangeNameSuccess))
        );
        Page.On(
            SystemEvent.ChangeAvatar,
            (string avatar) =>
                AuthConnect.Change(
                    "",
                    avatar,
                    Changing("changeAvatar", "avatar", avatar, SystemMessage.ChangeAvatarSuccess)
                )
        );
        Page.On(
            SystemEvent.ChangeCountry,
            (string country) =>
                AuthConnect.ChangeCountry(
                    country,
                    Changing("changeCountry", "country", country, SystemMessage.ChangeCountrySuccess)
                )
        );
        // A key that the player has no preference for is answered with null, not with silence.
        Page.On(
            SystemEvent.GetPreference,
            (string key) => WithPreferences(all => Page.Send(SystemMessage.GetPreference, all.GetValueOrDefault(key)))
        );
        // The same event without a key still fetches the preferences but drops them; the bare
        // message tells the page that they have arrived.
        Page.On(SystemEvent.GetPreference, () => WithPreferences(_ => Page.Send(SystemMessage.GetPreference)));
        Page.On(SystemEvent.UpdatePreference, (Json info) => UpdatePreference(info));
        Page.On(SystemEvent.GetCount, (string target) => GetCount(target));
        Page.On(SystemEvent.GenerateName, (string language) => GenerateName(language));
        Page.On(
            SystemEvent.SetRealInfo,
            (Json info) =>
                AuthConnect.SetRealInfo(info["id"].Text, info["name"].Text, Answer(SystemMessage.SetRealStatus))
        );
        Page.On(SystemEvent.InviteFriend, (string openId) => AuthConnect.InviteFriend(openId));
        Page.On(SystemEvent.ConfirmFriend, (string openId) => AuthConnect.ConfirmFriend(openId, true));
        Page.On(SystemEvent.CancelFriend, (string openId) => AuthConnect.ConfirmFriend(openId, false));
    }

    private void BindPlatform()
    {
        Page.On(SystemEvent.GetChannel, SendChannel);
        Page.On(SystemEvent.PreAd, (string key) => PreloadAd(key));
        Page.On(SystemEvent.ShowAd, (string key) => ShowAd(key));
        Page.On(
            SystemEvent.SubmitLeaderboard,
            (Json info) =>
                OnPlatform(platform =>
                    SocialManager.SubmitLeaderboard(info["identity"].Text, info["value"].Int, platform, IgnoreResult)
                )
        );
        Page.On(
            SystemEvent.AddAchievement,
            (string identity) =>
                OnPlatform(platform => SocialManager.AddAchievement(identity, 0, platform, IgnoreResult))
        );
        Page.On(SystemEvent.ShareLocal, (Json picture) => Share(picture));
        Page.On(SystemEvent.ShareWechat, (Json _) => { });
        Page.On(SystemEvent.Permission, (string name) => AndroidPermission.Request(AndroidPermission.ToDefine(name)));
        Page.On(SystemEvent.JumpOut, (string sceneId) => TapTap.TapTap.Scene(sceneId));
        Page.On(SystemEvent.UpdateLocation, (string _) => OpenStorePage());
    }

    private void BindBackend()
    {
        Page.On(SystemEvent.SaveRecord, (Json record) => SaveRecord(record));
        Page.On(SystemEvent.LoadRecord, LoadRecord);
        Page.On(SystemEvent.SceneListLeaderboard, (string identity) => ListLeaderboard(identity));
        Page.On(SystemEvent.SceneHistoryLeaderboard, (Json board) => ListEarlierSeason(board));
        Page.On(
            SystemEvent.ValidCode,
            (string code) =>
                RedemptionCode.Valid(code, (rewards, error) => SendResult(SystemMessage.ValidCode, rewards, error))
        );
        Page.On(SystemEvent.Online, SendHeartbeat);
        Page.On(
            SystemEvent.Check,
            () =>
            {
                // The heartbeat is only queued here, so the zone query starts without waiting for
                // its reply.
                SendHeartbeat();
                QueryZone();
            }
        );
    }

    /// <summary>Nothing else keeps the game server connected while the player is in the menus.</summary>
    private void SendFeedback(string message)
    {
        Report("feedback", "message", message);
        // Queued before the connection is requested, so the callback finds the message whether it
        // runs at once or later.
        _unsentFeedback.Enqueue(message);
        Project.WithLoginNamespace(() =>
        {
            // Empties the queue. If A and B were written before the connection stood, the callback
            // that runs sends both in that order, and a further callback would find nothing and
            // send nothing twice.
            while (_unsentFeedback.TryDequeue(out var unsent))
                AuthConnect.Feedback(unsent);
        });
    }

    /// <summary>Reports a change of the profile, and gives the callback for the server's answer.</summary>
    private Action<bool, string?> Changing(string eventName, string key, string value, SystemValue changed)
    {
        // Runs while the arguments of the request are still being built, so the report precedes
        // the request and includes changes that the server then refuses.
        Report(eventName, key, value);
        // The answer goes through Queue.Post before it reaches the page. A refusal without a text
        // is sent as an empty text, so the page does not get null.
        return (success, error) =>
            Queue.Post(() =>
            {
                if (success)
                    Page.Send(changed);
                else
                    Page.Send(SystemMessage.HalvexError, error ?? "");
            });
    }

    private static void WithPreferences(Action<Dictionary<string, object?>> use) =>
        AuthConnect.GetPreference(Queue.OnMainThread(use));

    private static void UpdatePreference(Json info)
    {
        // Analytics and the game server both take plain values in a dictionary, so one converted
        // map serves both.
        var map = info.Members.ToDictionary(member => member.Key, member => PlainValue(member.Value));
        AnalyticsManager.Event("updatePreference", map);
        AuthConnect.UpdatePreference(map);
    }

    /// <summary>
    /// A number equal to its Int becomes an int and other numbers stay as they are: 3 gives the int
    /// 3, 2.5 stays 2.5. The guarded arm must therefore come first. Lists, objects and the
    /// remaining kinds go on as a copy. The cast to object matters: texts, flags and ints convert
    /// to Json implicitly, so without it the arms could settle on Json as their common type and
    /// wrap the plain values again.
    /// </summary>
    private static object? PlainValue(Json value) =>
        value.Kind switch
        {
            JsonKind.Text => value.Text,
            JsonKind.Flag => value.Flag,
            JsonKind.Number when value.Number == value.Int => value.Int,
            JsonKind.Number => value.Number,
            _ => (object)value.Copy(),
        };

    private void GetCount(string target) =>
        AuthConnect.GetCount(
            [target],
            autoRead: false,
            Queue.OnMainThread<int[]?>(counts =>
            {
                // One target is asked for, so only the first count matters. Null and an empty
                // array both fail the pattern, and the page then gets no message.
                if (counts is [var count, ..])
                    Page.Send(SystemMessage.GetCount, Json.Object().With("target", target).With("count", count));
            })
        );

    private void GenerateName(string language) =>
        AuthConnect.GenerateName(
            language,
            Queue.OnMainThread<string?>(name =>
            {
                // Without a name the page gets no message.
                if (name is not null)
                    Page.Send(SystemMessage.GenerateName, Json.Object().With("nickname", name));
            })
        );

    private void SendChannel()
    {
        var channel = Json.Object()
            .With("channel", _channel.channel)
            .With("id", _channel.id)
            .With("needReal", _channel.needReal)
            .With("isChina", _channel.isChina);
        Page.Send(SystemMessage.GetChannel, channel);
    }

    private void OpenStorePage()
    {
        // On other channels the event has no effect; the location that the page sends along is not
        // used.
        if (ChannelManager.IsTapTap(_channel.channel))
            TapTap.Update.NeedUpdate();
    }

    /// <param name="key">"UNIT|PLATFORM"</param>
    private static (string Unit, AdPlatform Platform) ReadAdKey(string key)
    {
        // "u1|p" gives unit "u1" and looks up "p". "u1" alone looks up an empty platform name
        // instead of failing on the index, and parts after a second bar are ignored. Split returns
        // at least one part, so parts[0] exists even for an empty key.
        var parts = key.Split('|');
        return (parts[0], AdManager.GetPlatform(parts.ElementAtOrDefault(1) ?? ""));
    }

    private static void PreloadAd(string key)
    {
        var (unit, platform) = ReadAdKey(key);
        // Preloading sends the page no message; only showing an ad does.
        GameCenter.single.StartRoutine(AdManager.PreLoad(unit, platform, AdType.Reward));
    }

    private void ShowAd(string key)
    {
        LogTools.Info("show ad:" + key);
        var (unit, platform) = ReadAdKey(key);
        GameCenter.single.StartRoutine(AdManager.ShowAd(unit, platform, AdType.Reward, OnShown));

        void OnShown(bool done)
        {
            LogTools.Info("ad result:" + done);
            // Sent for both outcomes in spite of the message's name: the page must read the flag
            // to know whether the ad was completed.
            Page.Send(SystemMessage.ShowAdSuccess, done);
        }
    }

    private static void OnPlatform(Action<SocialPlatform> request)
    {
        // Without a local platform player the request is dropped, and the page is not told.
        if (SocialManager.localPlayer is { } social)
            request(social.Platform);
    }

    private static void Share(Json picture)
    {
        var platformName = AuthConnect.player.Instance?["platform"].Text ?? "";
        // The platform is the one named in the player's own record. If LocalPlatform does not hold
        // that name, nothing is shared and the page gets no message.
        if (SocialManager.LocalPlatform.TryGetValue(platformName, out var platform))
        {
            SocialManager.DirectShare(
                platform,
                picture["title"].Text,
                picture["image"].Text,
                picture["description"].Text,
                "",
                "",
                IgnoreResult
            );
        }
    }

    /// <summary>
    /// Fills the callback parameter for leaderboard scores, achievements and shares, so the page
    /// learns neither success nor failure of these.
    /// </summary>
    private static void IgnoreResult(SocialPlatform platform, int status, string error) { }

    private void SaveRecord(Json record)
    {
        LogTools.Data("UserData", "SaveRecord", record.ToString());
        // The page gets the success flag only; the second value of the answer is dropped.
        Aliyun.SaveRecord(
            record,
            AuthConnect.player.GetPlayerId(),
            (success, _) => Page.Send(SystemMessage.SaveRecord, success)
        );
    }

    private void LoadRecord() =>
        Aliyun.LoadRecord(
            AuthConnect.player.GetPlayerId(),
            (_, loaded) =>
            {
                // Null and anything that is not an object become an empty object, so the page can
                // read members without a check. The first value of the answer is ignored, so a
                // failed load looks like a player without a record.
                var record = loaded is { IsObject: true } ? loaded : Json.Object();
                LogTools.Data("UserData", "LoadRecord", record.ToString());
                Page.Send(SystemMessage.LoadRecord, record);
            }
        );

    private void ListLeaderboard(string identity) =>
        Leaderboard.List(
            identity,
            LeaderboardLength,
            (rows, own) =>
            {
                var board = Json.Object().With("identity", identity).With("result", rows);
                // Even an empty board comes with the player's own standing.
                if (rows.Count == 0 && own.Count == 0)
                {
                    // The failure goes out under the same message, marked with "failed", and no
                    // message with the player's rank follows.
                    Page.Send(SystemMessage.SceneListLeaderboard, board.With("failed", true));
                    return;
                }
                Page.Send(SystemMessage.SceneListLeaderboard, board);
                // The rank follows as a second message after the rows. Its "result" holds the
                // rank, while in the first message "result" holds the rows.
                var ownRank = Json.Object()
                    .With("identity", identity)
                    .With("result", own["rank"].Int)
                    .With("value", own["value"].Int);
                Page.Send(SystemMessage.SceneNumberLeaderboard, ownRank);
            }
        );

    /// <summary>A season that the settings do not name has an empty board.</summary>
    private void ListEarlierSeason(Json board)
    {
        var identity = board["identity"].Text;
        var version = board["version"].Text;
        if (LeanCloud.LeanCloud.FindSeason(version) is null)
        {
            // An unknown season gets the same two messages as a known one, with no rows and the
            // rank -1, so the page need not wait for an answer that does not come.
            SendRows(Json.List());
            SendOwnRank(-1);
            return;
        }
        // Another season may have become the last one since.
        if (version == LeanCloud.LeanCloud.LastSeason)
            LeanCloud.Leaderboard.HistoryCache.Clear();
        // The version was found in the settings above, so only known seasons are requested.
        LeanCloud.Leaderboard.History(
            version,
            identity,
            LeaderboardLength,
            rows =>
            {
                // Pages complete the rows in place, and these are the cached ones.
                SendRows(rows.Copy());
                // Requested only once the rows have arrived, so the page gets the rows before the
                // rank, as with the current board.
                LeanCloud.Leaderboard.HistoryNumber(version, identity, SendOwnRank);
            }
        );

        void SendRows(Json rows) => Page.Send(SystemMessage.SceneHistoryLeaderboard, WithResult(rows));

        void SendOwnRank(int rank) => Page.Send(SystemMessage.SceneNumberLeaderboard, WithResult(rank));

        // Takes rows and rank alike, because an int converts to Json implicitly. Identity and
        // version travel with each answer, so the page can tell which board it belongs to when it
        // has asked for several.
        Json WithResult(Json result) =>
            Json.Object().With("identity", identity).With("version", version).With("result", result);
    }

    /// <summary>Skipped for a player without an account.</summary>
    private void SendHeartbeat()
    {
        if (!Auth.IsLogin())
            return;
        // The login is checked when the event arrives, not when the queue gets to the request.
        Queue.Enqueue(async () =>
        {
            var reply = await Auth.Online();
            // One reply serves twice: GetError reads the error from it, and without an error the
            // whole reply goes to the page.
            SendResult(SystemMessage.OnlineResult, reply, Api.GetError(reply));
        });
    }

    private void SendResult(SystemValue message, Json result, string error)
    {
        // An empty error text means success. Otherwise the result is dropped and the text goes out
        // as the general Error message, so the page does not see the message it asked for.
        if (error == "")
            Page.Send(message, result);
        else
            Page.Send(SystemMessage.Error, error);
    }
}

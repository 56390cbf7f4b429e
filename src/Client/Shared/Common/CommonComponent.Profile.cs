/*
 * Lets the player change name, avatar, country and title, passes on friend notices and hands out
 * the login code. InitUserProfileEvents connects the page events and system messages to the
 * methods below. Name and avatar wait in the state until Confirm, while a country or title goes to
 * Account straight from the handler that receives it. Account reports the result to WhenSaved,
 * which runs the follow-up or shows an error; the public callbacks run separately, when a success
 * message arrives. The heartbeat routine belongs to the login code panel and is stopped when that
 * closes.
 */
namespace project.core.component;

using System.Collections;
using Game.Managers;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.Ashwyrm;
using project.core.request;
using project.core.view;

// The player's own panel: name, avatar, country and title, and the code that logs another device in.
public sealed partial class CommonComponent
{
    private const string AvatarPrefix = "adult_";
    private const float OnlinePollSeconds = 5;
    /// <summary>
    /// Twelve reports, five seconds apart, make up the 60 seconds; the first goes out after five
    /// seconds, not at once.
    /// </summary>
    private const int OnlinePolls = 12;

    /// <summary>Called when the game server has accepted the change.</summary>
    public Action<bool>? avatarCb,
        nameCb,
        countryCb;

    /// <summary>
    /// Null until the first login code arrives; RequestLoginCode replaces it and CloseLoginCode
    /// stops it.
    /// </summary>
    private Routine? _onlinePoll;

    public void OpenUserInfo() => SetForPage("userInfoShow", true);

    public void CloseUserInfo() => SetForPage("userInfoShow", false);

    public void AddFriend(string id)
    {
        LogTools.Action("AddFriend {0}", [id]);
        Page.Trigger(SystemEvent.InviteFriend, id);
    }

    public void ConfirmFriend(string id) => Page.Trigger(SystemEvent.ConfirmFriend, id);

    public void CancelFriend(string id) => Page.Trigger(SystemEvent.CancelFriend, id);

    private void InitUserProfileEvents()
    {
        Page.Receive(SystemMessage.ShowAdSuccess, (bool watched) => OnAdEnded(watched));
        Page.Receive(SystemMessage.ChangeAvatarSuccess, () => avatarCb?.Invoke(true));
        Page.Receive(SystemMessage.ChangeNameSuccess, () => nameCb?.Invoke(true));
        Page.Receive(SystemMessage.ChangeCountrySuccess, () => countryCb?.Invoke(true));
        Page.Receive(
            SystemMessage.AuthInvitedFriend,
            (string _) => Page.Send(GuideComponent.Message.Add, FriendComponent.RequestsBadge)
        );
        Page.Receive(
            SystemMessage.AuthConfirmedFriend,
            (string _) =>
            {
                Page.Send(GuideComponent.Message.Add, FriendComponent.FriendsBadge);
                Page.Send(ChatComponent.Message.UpdateFriend);
            }
        );

        Page.OnClick("showSelfInfo", OpenUserInfo);
        Page.OnEvent("showSelfInfo", UIEvent.Close, CloseUserInfo);
        Page.OnEvent("showSelfInfo", UIEvent.Copy, () => Copy(GetUserId()));
        OnDismiss("showOtherInfo", "otherInfoShow");

        Page.OnClick("changeName", () => OpenChoice("changeNameModal", "selectName"));
        Page.OnChange("changeName", (string name) => Set("selectName", name));
        Page.OnEvent(
            "changeName",
            UIEvent.Confirm,
            () => SaveChoice("changeNameModal", "selectName", Account.SaveUserName)
        );
        OnDismiss("changeName", "changeNameModal", canCancel: true);

        // changeAvatar is listened to twice: a click without a value opens the list, and one with
        // an avatar key only marks the choice.
        Page.OnClick("changeAvatar", OpenAvatars);
        Page.OnClick("changeAvatar", (string avatar) => Set("selectAvatar", avatar));
        Page.OnEvent(
            "changeAvatar",
            UIEvent.Confirm,
            () => SaveChoice("changeAvatarModal", "selectAvatar", Account.SaveUserAvatar)
        );
        OnDismiss("changeAvatar", "changeAvatarModal", canCancel: true);

        Page.OnEvent("changeTitle", UIEvent.Open, OpenTitles);

        Page.OnClick("showCountry", OpenCountries);
        Page.OnChange("showCountry", (string search) => ListCountries(search));
        OnDismiss("showCountry", "countryShow");
        Page.OnChange("changeCountry", (int index) => PickCountry(index));
        Page.OnClick("changeCountry", (int index) => PickCountry(index));

        Page.OnClick("loginCode", () => RequestLoginCode(startsPoll: true));
        // A refresh replaces the code shown but neither opens the panel nor restarts the running
        // heartbeat.
        Page.OnEvent("loginCode", UIEvent.Refresh, () => RequestLoginCode(startsPoll: false));
        Page.OnEvent("loginCode", UIEvent.Close, CloseLoginCode);
    }

    private static void Copy(string text)
    {
        Clipboard.Text = text;
        Toast.Info("已复制");
    }

    /// <summary>
    /// Clearing the old choice matters: a Confirm without a new one then finds empty text, and
    /// SaveChoice ignores it.
    /// </summary>
    private void OpenChoice(string flag, string choiceKey)
    {
        state[choiceKey] = "";
        Set(flag, true);
    }

    private void SaveChoice(string flag, string choiceKey, Action<string, Action<bool>> save)
    {
        // The text is trimmed first: " Ann " is saved as "Ann", while spaces alone save nothing
        // and leave the panel open.
        if (state[choiceKey].Text.Trim() is { Length: > 0 } choice)
            save(choice, WhenSaved(() => Set(flag, false)));
    }

    /// <summary>After a failed save the panel stays open for another try.</summary>
    private static Action<bool> WhenSaved(Action saved) =>
        success =>
        {
            if (success)
                saved();
            else
                Toast.Error("保存失败");
        };

    private void OpenAvatars()
    {
        // Avatars are found by trying adult_1, adult_2 and so on until a texture is missing, so
        // the numbers must have no gap: with 1, 2 and 4 present, only two are listed.
        var avatars = Enumerable
            .Range(1, int.MaxValue - 1)
            .Select(number => AvatarPrefix + number)
            .TakeWhile(key => Resources.Load<Texture>($"icons/Avatar/{key}") is not null);
        state["avatarSelect"] = Json.List(avatars.Select(key => (Json)key));
        OpenChoice("changeAvatarModal", "selectAvatar");
    }

    private void OpenTitles()
    {
        var profile = GameSingleManager.single;
        TitleDialog.ShowTitle(
            profile.GetUserTitleList(),
            profile.GetUserTitle(),
            titleId => Account.SaveUserTitle(titleId, WhenSaved(() => Toast.Info("称号切换成功")))
        );
    }

    private void OpenCountries()
    {
        ListCountries("");
        Set("countryShow", true);
    }

    /// <summary>The countries whose key or name holds the text. "countryIndex" is the player's place among them.</summary>
    private void ListCountries(string search)
    {
        // The fixed part of the key is dropped, or typing "flag" would match each key that has it.
        // Keys are compared with case, translated names without it, and an empty search keeps the
        // whole list.
        var matches = CountryTools
            .GetCountrys()
            .Where(key =>
                key.Replace("flag-of-", "").Contains(search)
                || Texts.Translate(key).Contains(search, StringComparison.OrdinalIgnoreCase)
            )
            .ToList();
        state["countrySearch"] = search;
        // The index is -1 when the search has filtered out the player's own country.
        state["countryIndex"] = matches.IndexOf(state["countryValue"].Text);
        Set("countrySelect", Json.List(matches.Select(key => (Json)key)));
    }

    private void PickCountry(int index)
    {
        // The index counts in the filtered list last stored by ListCountries, not in the full list
        // of countries.
        var country = state["countrySelect"][index].Text;
        if (country == "" || country == state["countryValue"].Text)
            return;
        state["countryValue"] = country;
        Set("countryIndex", index);
        Account.SaveUserCountry(country, WhenSaved(() => Set("countryShow", false)));
    }

    private void RequestLoginCode(bool startsPoll) =>
        CoreRequest.GetLoginCode(info =>
        {
            // The request layer has told the player why there is no code.
            if (!info["code"].Exists)
                return;
            SetForPage("loginCodeInfo", info);
            if (!startsPoll)
                return;
            state["loginCodeShow"] = true;
            // Stops the previous routine first, so that asking for another code does not leave two
            // heartbeats running.
            _onlinePoll?.Stop();
            _onlinePoll = Center.StartRoutine(ReportOnline());
        });

    private void CloseLoginCode()
    {
        _onlinePoll?.Stop();
        SetForPage("loginCodeShow", false);
    }

    /// <summary>Sends heartbeats to the backend for a minute while the code is shown.</summary>
    private static IEnumerator ReportOnline()
    {
        for (var report = 0; report < OnlinePolls; report++)
        {
            yield return Hexmarch.Wait.RealSeconds(OnlinePollSeconds);
            // Login is tested in each round, so a logout skips heartbeats but does not end the
            // loop.
            if (Auth.IsLogin())
                yield return Auth.Online();
        }
    }
}

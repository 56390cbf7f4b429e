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
    private const int OnlinePolls = 12;

    /// <summary>Called when the game server has accepted the change.</summary>
    public Action<bool>? avatarCb,
        nameCb,
        countryCb;

    private Routine? _onlinePoll;

    public void OpenUserInfo() => SetForPage(Keys.UserInfoShow, true);

    public void CloseUserInfo() => SetForPage(Keys.UserInfoShow, false);

    public void AddFriend(string id)
    {
        LogTools.Action("AddFriend {0}", [id]);
        Page.Trigger(SystemEvent.InviteFriend, id);
    }

    public void ConfirmFriend(string id) => Page.Trigger(SystemEvent.ConfirmFriend, id);

    public void CancelFriend(string id) => Page.Trigger(SystemEvent.CancelFriend, id);

    private void InitUserProfileEvents()
    {
        Page.Receive(SystemMessage.ShowAdSuccess, (bool watched) => _adverts.OnEnded(watched));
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

        Page.OnClick(Keys.ShowSelfInfo, OpenUserInfo);
        Page.OnEvent(Keys.ShowSelfInfo, UIEvent.Close, CloseUserInfo);
        Page.OnEvent(Keys.ShowSelfInfo, UIEvent.Copy, () => Copy(GetUserId()));
        Page.OnClick(Keys.ShowOtherInfo, (string userId) => PlayerDialog.Show(userId));

        Page.OnClick(Keys.ChangeName, () => OpenChoice(Keys.ChangeNameModal, Keys.SelectName));
        Page.OnChange(Keys.ChangeName, (string name) => Set(Keys.SelectName, name));
        Page.OnEvent(
            Keys.ChangeName,
            UIEvent.Confirm,
            () => SaveChoice(Keys.ChangeNameModal, Keys.SelectName, Account.SaveUserName)
        );
        OnDismiss(Keys.ChangeName, Keys.ChangeNameModal, canCancel: true);

        Page.OnClick(Keys.ChangeAvatar, OpenAvatars);
        Page.OnClick(Keys.ChangeAvatar, (string avatar) => Set(Keys.SelectAvatar, avatar));
        Page.OnEvent(
            Keys.ChangeAvatar,
            UIEvent.Confirm,
            () => SaveChoice(Keys.ChangeAvatarModal, Keys.SelectAvatar, Account.SaveUserAvatar)
        );
        OnDismiss(Keys.ChangeAvatar, Keys.ChangeAvatarModal, canCancel: true);

        Page.OnEvent(Keys.ChangeTitle, UIEvent.Open, OpenTitles);

        Page.OnClick(Keys.ShowCountry, OpenCountries);
        Page.OnChange(Keys.ShowCountry, (string search) => ListCountries(search));
        OnDismiss(Keys.ShowCountry, Keys.CountryShow);
        Page.OnChange(Keys.ChangeCountry, (int index) => PickCountry(index));
        Page.OnClick(Keys.ChangeCountry, (int index) => PickCountry(index));

        Page.OnClick(Keys.LoginCode, () => RequestLoginCode(startsPoll: true));
        Page.OnEvent(Keys.LoginCode, UIEvent.Refresh, () => RequestLoginCode(startsPoll: false));
        Page.OnEvent(Keys.LoginCode, UIEvent.Close, CloseLoginCode);
    }

    private static void Copy(string text)
    {
        Clipboard.Text = text;
        Toast.Info("已复制");
    }

    private void OpenChoice(string flag, string choiceKey)
    {
        state[choiceKey] = "";
        Set(flag, true);
    }

    private void SaveChoice(string flag, string choiceKey, Action<string, Action<bool>> save)
    {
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
        var avatars = Enumerable
            .Range(1, int.MaxValue - 1)
            .Select(number => AvatarPrefix + number)
            .TakeWhile(key => Resources.Load<Texture>($"icons/Avatar/{key}") is not null);
        state[Keys.AvatarSelect] = Json.List(avatars.Select(key => (Json)key));
        OpenChoice(Keys.ChangeAvatarModal, Keys.SelectAvatar);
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
        Set(Keys.CountryShow, true);
    }

    /// <summary>The countries whose key or name holds the text. "countryIndex" is the player's place among them.</summary>
    private void ListCountries(string search)
    {
        var matches = CountryTools
            .GetCountrys()
            .Where(key =>
                key.Replace("flag-of-", "").Contains(search)
                || Texts.Translate(key).Contains(search, StringComparison.OrdinalIgnoreCase)
            )
            .ToList();
        state[Keys.CountrySearch] = search;
        state[Keys.CountryIndex] = matches.IndexOf(state[Keys.CountryValue].Text);
        Set(Keys.CountrySelect, Json.List(matches.Select(key => (Json)key)));
    }

    private void PickCountry(int index)
    {
        var country = state[Keys.CountrySelect][index].Text;
        if (country == "" || country == state[Keys.CountryValue].Text)
            return;
        state[Keys.CountryValue] = country;
        Set(Keys.CountryIndex, index);
        Account.SaveUserCountry(country, WhenSaved(() => Set(Keys.CountryShow, false)));
    }

    private void RequestLoginCode(bool startsPoll) =>
        CoreRequest.GetLoginCode(info =>
        {
            // The request layer has told the player why there is no code.
            if (!info[Keys.Code].Exists)
                return;
            SetForPage(Keys.LoginCodeInfo, info);
            if (!startsPoll)
                return;
            state[Keys.LoginCodeShow] = true;
            _onlinePoll?.Stop();
            _onlinePoll = Center.StartRoutine(ReportOnline());
        });

    private void CloseLoginCode()
    {
        _onlinePoll?.Stop();
        SetForPage(Keys.LoginCodeShow, false);
    }

    /// <summary>Sends heartbeats to the backend for a minute while the code is shown.</summary>
    private static IEnumerator ReportOnline()
    {
        for (var report = 0; report < OnlinePolls; report++)
        {
            yield return Hexmarch.Wait.RealSeconds(OnlinePollSeconds);
            if (Auth.IsLogin())
                yield return Auth.Online();
        }
    }
}

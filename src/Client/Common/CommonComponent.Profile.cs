namespace project.core.component;

using Game.Managers;
using Hexmarch;
using Hexmarch.Backend;
using Hexmarch.Engine;
using Kiv;
using Kiv.Ashwyrm;
using project.core.request;
using project.core.view;

// The player's own panel: name, avatar, country and title, and the player code.
public sealed partial class CommonComponent
{
    private const string AvatarPrefix = "adult_";

    /// <summary>Called when the game server has accepted the change.</summary>
    public Action<bool>? avatarCb,
        nameCb,
        countryCb;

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
            (string _) => Page.Send(GuideComponent.Message.Add, GuideComponent.RequestsBadge)
        );
        Page.Receive(
            SystemMessage.AuthConfirmedFriend,
            (string _) =>
            {
                Page.Send(GuideComponent.Message.Add, GuideComponent.FriendsBadge);
                Page.Send(ChatComponent.Message.UpdateFriend);
            }
        );

        Page.OnClick(Keys.ShowSelfInfo, OpenUserInfo);
        Page.OnEvent(Keys.ShowSelfInfo, UIEvent.Close, CloseUserInfo);
        Page.OnEvent(Keys.ShowSelfInfo, UIEvent.Copy, () => Copy(GetUserId()));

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

        Page.OnClick(Keys.LoginCode, OpenLoginCode);
        Page.OnEvent(
            Keys.LoginCode,
            UIEvent.Refresh,
            () => Ask("LOGIN_CODE_NEW", "LOGIN_CODE_NEW_TEXT", () => CoreRequest.GetLoginCode(_ => ShowPlayerCode()))
        );
        OnDismiss(Keys.LoginCode, Keys.LoginCodeShow);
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

    /// <summary>While the player types the code into another device, the server hears that this one is still there.</summary>
    private void OpenLoginCode()
    {
        const string OnlineReport = "onlineReport";
        const float SecondsBetween = 5;
        const int MostReports = 12;
        var reports = 0;
        Set(Keys.LoginCodeShow, true);
        Page.Every(OnlineReport, SecondsBetween, Report);

        void Report()
        {
            if (state[Keys.LoginCodeShow].Flag && reports++ < MostReports)
                ProjectUpdateManager.single.Queue.Enqueue(Auth.Online);
            else
                Page.CancelRound(OnlineReport);
        }
    }

    /// <summary>What a login from before the player codes has is no code to write down.</summary>
    private void ShowPlayerCode()
    {
        var code = KnownPlayers.Current?.Code ?? "";
        SetForPage(Keys.PlayerCode, PlayerCode.IsCode(code) ? code : "");
    }
}

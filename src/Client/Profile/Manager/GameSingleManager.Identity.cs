namespace Game.Managers;

using Game.Defines;
using Hexmarch;
using Hexmarch.Backend;
using Kiv;
using Kiv.Ashwyrm;

// Who the player is, the records that show it to screens and matches, and the notices of change.
public sealed partial class GameSingleManager
{
    /// <summary>In the description of a room's battle: the player's id there.</summary>
    public const string OwnIdKey = "ownId";

    private const string China = "flag-of-peoples-republic-of-china";

    /// <summary>Gets <see cref="Self"/> after each change.</summary>
    public Action<object?[]>? changeInfoCb;

    /// <summary>Gets the triples of each claimed reward.</summary>
    public Action<object?[]>? getRewardCb;
    public bool login;

    /// <summary>The region of other systems says little: "en_US" is set all over the world.</summary>
    private static bool IsSystemInChina => Machine.Language.Split('.')[0] is "zh" or "zh_CN";

    public bool IsLogin() => login;

    public void Logout()
    {
        login = false;
        _olderCopy = null;
    }

    /// <summary>Takes over name, avatar, country and title from the record of the player who logged in.</summary>
    public void Login(Json record)
    {
        using var batch = CacheTools.BatchPlayer();
        if (record["nickName"].Exists)
            SetUserName(IsGuestName(record["nickName"].Text) ? KnownPlayer.GuestName : record["nickName"].Text);
        if (record["avatar"].Exists)
            SetUserAvatar(record["avatar"].Text);
        if (record["country"] is { Exists: true, Text.Length: > 0 } country)
            SetUserCountry(country.Text);
        if (record["title"].Exists)
            SetUserTitle(record["title"].Int);
        login = true;
        TakeNameOfDevice();
    }

    public string GetUserId() => Auth.UserId;

    /// <summary>
    /// Whoever plays offline here is the same person as the first player with an account. They share the name, the maps and the castle.
    /// Further accounts are somebody else's.
    /// </summary>
    private static bool IsFirstOfDevice => !Auth.IsLogin() || KnownPlayers.Current is { IsFirst: true };

    /// <summary>Who the player is in the chosen battle, or in its replay.</summary>
    public string GetBattleUserId() => GetMapType() == MapTypes.Room ? GetUserIdIn(GetRoomInfo()) : GetUserId();

    /// <summary>Each room of the local network knows the player by another id.</summary>
    public string GetUserIdIn(Json room) => room[OwnIdKey] is { Text.Length: > 0 } id ? id.Text : GetUserId();

    /// <summary>A guest is called so in the present language, whatever it was at the login.</summary>
    public string GetUserName()
    {
        var name = ReadText(StoreKey.UserName, KnownPlayer.GuestName);
        return name == KnownPlayer.GuestName ? Texts.Translate(KnownPlayer.GuestName) : name;
    }

    /// <summary>The name is still the one that the game gave, or the server, which ends it with the account's id.</summary>
    public bool NeedsName()
    {
        var name = GetUserName();
        var isNumbered = Auth.IsLogin() && name.EndsWith(GetUserId(), StringComparison.Ordinal);
        return isNumbered || IsGuestName(name);
    }

    public string GetUserAvatar() => ReadText(StoreKey.Avatar, KnownPlayer.GuestAvatar);

    /// <summary>Empty until the player chooses one, except on a system that is set up for China.</summary>
    public string GetUserCountry() => ReadText(StoreKey.Country, IsSystemInChina ? China : "");

    public int GetUserTitle() => ReadInt(StoreKey.Title);

    public void SetUserName(string name) => Remember(StoreKey.UserName, name);

    public void SetUserAvatar(string avatar) => Remember(StoreKey.Avatar, avatar);

    public void SetUserCountry(string country) => Remember(StoreKey.Country, country);

    public void SetUserTitle(int titleId) => Remember(StoreKey.Title, titleId);

    public void SaveUserName(string name, Action<bool>? callback)
    {
        SetUserName(name);
        if (IsFirstOfDevice)
            CacheTools.SetVal(CacheKey.PLAYER_NAME, name, player: false);
        PublishPreference("nickName", name, callback);
    }

    public void SaveUserAvatar(string avatar, Action<bool>? callback)
    {
        SetUserAvatar(avatar);
        if (IsFirstOfDevice)
            CacheTools.SetVal(CacheKey.PLAYER_AVATAR, avatar, player: false);
        PublishPreference("avatar", avatar, callback);
    }

    public void SaveUserCountry(string country, Action<bool>? callback)
    {
        SetUserCountry(country);
        PublishPreference("country", country, callback);
    }

    public void SaveUserTitle(int titleId, Action<bool>? callback)
    {
        SetUserTitle(titleId);
        PublishPreference("title", titleId, callback);
    }

    public void RegisterUserChange(Action<object?[]>? cb) => changeInfoCb = cb;

    public void RegisterUserGetReward(Action<object?[]>? cb) => getRewardCb = cb;

    /// <summary>Tells the screens that the profile has changed.</summary>
    public void ChangeInfo() => changeInfoCb?.Invoke(Self());

    /// <summary>The profile record, positional as the schema UserInfo reads it.</summary>
    public object?[] Self()
    {
        const int level = 0;
        const int singleNo = 0;
        const string lastTime = "";
        Dictionary<string, int> unused = [];
        object?[] extend =
        [
            unused,
            GetUserData(),
            unused,
            unused,
            GetUserCustom(),
            singleNo,
            GetFinishChallengeMapId(),
            GetDifficulty(),
        ];
        return
        [
            Auth.Id,
            Auth.UserId,
            level,
            GetUserName(),
            GetUserAvatar(),
            GetUserCountry(),
            GetUserTitle(),
            extend,
            lastTime,
        ];
    }

    /// <summary>What the player brings into a match, with the members of the schema MapPlayerUser.</summary>
    public Json BuildPlayerData() =>
        Json.Object()
            .With("id", GetUserId())
            .With("name", GetUserName())
            .With("avatar", GetUserAvatar())
            .With("title", GetUserTitle())
            .With("trophy", 0)
            .With("characterId", CurrentCharacterId())
            .With("characterLevel", CurrentCharacterLevel())
            .With("characterSkin", CurrentCharacterSkin())
            .With("buildConfig", CurrentBuildConfig())
            .With("heroList", CurrentHeroList());

    public Json CurrentBuildConfig() => buildConfig;

    /// <summary>The heroes that the player can recruit in a match: those he owns.</summary>
    public Json CurrentHeroList() =>
        Json.List(
            Tables
                .GetHeroList()
                .Where(hero => GetHero(hero.Id) is not null)
                .Select(hero => (Json)FormatHero(hero.Id, GetHero(hero.Id)!))
        );

    /// <summary>
    /// Whoever has chosen a name offline keeps it, and the picture, in a new account; and the other way round.
    /// </summary>
    private void TakeNameOfDevice()
    {
        var name = CacheTools.GetVal(CacheKey.PLAYER_NAME, "", player: false);
        if (name == "" || !NeedsName() || !IsFirstOfDevice)
            return;
        SaveUserName(name, callback: null);
        if (CacheTools.GetVal(CacheKey.PLAYER_AVATAR, "", player: false) is { Length: > 0 } avatar)
            SaveUserAvatar(avatar, callback: null);
    }

    private static bool IsGuestName(string name) =>
        name == KnownPlayer.GuestName || name == Texts.Translate(KnownPlayer.GuestName);

    /// <summary>The stored value stays whatever the backend answers. Without an account nothing is sent.</summary>
    private void PublishPreference(string key, Json value, Action<bool>? callback)
    {
        ChangeInfo();
        KnownPlayers.Describe(GetUserName(), GetUserAvatar());
        if (Auth.IsLogin())
            Auth.UpdateUserPreference(Json.Object().With(key, value), (success, _) => callback?.Invoke(success));
        else
            callback?.Invoke(true);
    }
}

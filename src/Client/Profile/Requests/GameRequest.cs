namespace project.game.request;

using Game.Managers;
using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.game.define;

/// <summary>
/// How the menus read and change the profile. A refusal is shown to the player and answers false; a purchase or claim
/// is reported to the backend with what it changed. Every callback runs before the call returns.
/// </summary>
public sealed partial class GameRequest : RequestDefine
{
    public static readonly GameRequest Instance = new();

    private const string StrengthenTable = "strengthen";

    private static GameSingleManager Profile => GameSingleManager.single;

    public static void GetUserData(Action<Json> callback) => callback(Profile.GetSaveUserData());

    public static void CurrentCharacter(Action<Json> callback) =>
        callback(Define.Parse(UserCharacterInfo.fields, Profile.CurrentCharacter()));

    public static void Characters(Action<Json> callback) =>
        callback(Define.ParseList(UserCharacterInfo.fields, Profile.Characters(), "characters"));

    public static void BuyCharacter(int id, Action<bool> callback) =>
        Trade("buyCharacter", [id], () => Profile.BuyCharacter(id), callback);

    public static void UpgradeCharacter(int id, Action<bool> callback) =>
        Trade("upgradeCharacter", [id], () => Profile.UpgradeCharacter(id), callback);

    public static void SwitchCharacter(int id, Action<bool> callback) =>
        Apply(() => Profile.SwitchCharacter(id), callback);

    /// <summary>Pays from the profile, without a question. The menu sells skins through its <c>DiamondShop</c>.</summary>
    public static void BuyCharacterSkin(string key, int id, Action<bool> callback) =>
        Trade("buyCharacterSkin", [key, id], () => Profile.BuyCharacterSkin(key, id), callback);

    public static void SwitchCharacterSkin(string key, int id, Action<bool> callback) =>
        Answer(Profile.SwitchCharacterSkin(key, id), callback);

    public static void Heros(Action<Json> callback) =>
        callback(Define.ParseList(UserHeroInfo.fields, Profile.Heros(), "heroes"));

    public static void BuyHero(int id, Action<bool> callback) =>
        Trade("buyHero", [id], () => Profile.BuyHero(id), callback);

    public static void UpgradeHero(int id, Action<bool> callback) =>
        Trade("upgradeHero", [id], () => Profile.UpgradeHero(id), callback);

    public static void SwitchHeroSkin(int heroId, int id, Action<bool> callback) =>
        Answer(Profile.SwitchHeroSkin(heroId, id), callback);

    public static void SelectHeroItem(int id, string key, int itemId, Action<bool> callback) =>
        Answer(Profile.SelectHeroItem(id, key, itemId), callback);

    public static void UnLockHeroItem(int id, string key, int itemId, bool free, Action<bool> callback)
    {
        if (free)
            Answer(Profile.UnLockHeroItem(id, key, itemId, free), callback);
        else
            Trade("unlockHeroItem", [id, key, itemId], () => Profile.UnLockHeroItem(id, key, itemId, free), callback);
    }

    /// <summary>By building key, the table row of the strengthen in use.</summary>
    public static void BuildConfig(Action<Json> callback) =>
        callback(Define.Map(Profile.BuildConfig(), id => Define.GetRefererData(StrengthenTable, $"{id}")));

    public static void BuyBuildConfig(string key, int id, Action<bool> callback) =>
        Trade("buyBuildConfig", [key, id], () => Profile.BuyBuildConfig(key, id), callback);

    public static void SwitchBuildConfig(string key, int id, Action<bool> callback) =>
        Answer(Profile.SwitchBuildConfig(key, id), callback);

    /// <summary>Marks the rows of the strengthens that the player has bought, for screens that bind to them.</summary>
    public static void RefreshData()
    {
        // The rows outlive a logout. So those that this player has not bought lose the mark.
        foreach (var row in Define.GetRefererData(StrengthenTable))
            row[StrengthenInfo.Purchase] = Profile.IsStrengthenBuy(row[StrengthenInfo.Id].Int);
    }

    /// <summary>Runs a purchase or claim and, when it worked, reports it under the action's name.</summary>
    private static void Trade(string action, object?[] parameters, Func<string> operation, Action<bool> callback)
    {
        var error = "";
        var changes = Profile.Track(() => error = operation());
        if (error.Length == 0)
            Economy.Report(action, changes, parameters);
        Answer(error, callback);
    }

    private static void Answer(string error, Action<bool> callback) => callback(Instance.Succeeded(error));

    private static void Apply(Action change, Action<bool> callback)
    {
        change();
        callback(true);
    }
}

namespace Game.Managers;

using Game.Defines;
using Hexmarch;

// Strengthens: the upgrade that each kind of building gets in a match, and the skins of characters and heroes.
public sealed partial class GameSingleManager
{
    /// <summary>Only a fully grown building can be strengthened.</summary>
    private const int StrengthenLevel = 3;

    public Json GetStrengthenMap() => strengthenMap;

    public bool IsStrengthenBuy(int id) => strengthenMap[$"{id}"].Int > 0;

    /// <summary>What has no price belongs to every player.</summary>
    public bool OwnsStrengthen(int id) => IsStrengthenBuy(id) || Tables.GetStrengthen(id)?.Buy is not { Length: > 0 };

    public string BuyStrengthen(int id) => BuyStrengthen(id, alsoDo: null);

    /// <summary>For what has been paid already.</summary>
    public void GiveStrengthen(int id)
    {
        using var change = Change();
        if (!IsStrengthenBuy(id) && Tables.GetStrengthen(id) is { } strengthen)
            GiveStrengthen(strengthen);
    }

    /// <summary>Buys a skin and puts it on.</summary>
    public string BuyCharacterSkin(string key, int id) =>
        BuyStrengthen(
            id,
            () =>
            {
                characterSkin[key] = id;
                SetUserCustom(ProfileCounter.BuyCharacterSkin, 1);
                SaveCharacterSkin();
            }
        );

    /// <param name="heroId">An owned hero.</param>
    /// <param name="id">An owned skin, or 0 for the usual look.</param>
    public string SwitchHeroSkin(int heroId, int id)
    {
        if (GetHero(heroId) is not { } record || !OwnsStrengthen(id))
            return Refusal.NotOwned;
        using var change = Change();
        record["skin"] = id;
        SaveHero();
        return Refusal.None;
    }

    /// <summary>Buys a building's strengthen; the one in use stays.</summary>
    public string BuyBuildConfig(string key, int id) =>
        BuyStrengthen(id, () => SetUserCustom(ProfileCounter.BuyBuildStrengthen, 1));

    public string SwitchCharacterSkin(string key, int id)
    {
        using var change = Change();
        characterSkin[key] = id;
        SetUserCustom(ProfileCounter.SwitchCharacterSkin, 1);
        SaveCharacterSkin();
        return Refusal.None;
    }

    public string SwitchBuildConfig(string key, int id)
    {
        using var change = Change();
        buildConfig[key] = id;
        SetUserCustom(ProfileCounter.SwitchBuildStrengthen, 1);
        SaveBuildConfig();
        return Refusal.None;
    }

    /// <summary>The player's strengthen id by building key, with the defaults filled in.</summary>
    public Dictionary<string, int> GetBuildConfig() => FormatBuildConfig(buildConfig);

    public Dictionary<string, object?> BuildConfig() =>
        GetBuildConfig().ToDictionary(entry => entry.Key, object? (entry) => entry.Value);

    public Dictionary<string, int> GetDefaultBuildConfig() => FormatBuildConfig(Json.Missing);

    public int GetDefaultBuildStrengthen(string buildKey) =>
        buildKey.Length == 0
            ? 0
            : Tables.GetBuildList().FirstOrDefault(build => build.Key == buildKey)?.DefaultStrengthen ?? 0;

    /// <summary>Any player's stored choices with the defaults filled in. Needs no login.</summary>
    public Dictionary<string, int> FormatBuildConfig(Json config)
    {
        var result = new Dictionary<string, int>();
        foreach (var build in Tables.GetBuildList())
        {
            if (Tables.CheckStrengthen(config[build.Key].Int, "build", build.Key) is not 0 and var chosen)
                result[build.Key] = chosen;
            else if (build.ParentLevel == StrengthenLevel && build.DefaultStrengthen != 0)
                result[build.Key] = build.DefaultStrengthen;
        }
        return result;
    }

    private string BuyStrengthen(int id, Action? alsoDo)
    {
        if (IsStrengthenBuy(id))
            return Refusal.AlreadyBought;
        if (Tables.GetStrengthen(id) is not { } strengthen)
            return Refusal.UnknownItem;
        return Purchase(
            strengthen.Buy,
            () =>
            {
                GiveStrengthen(strengthen);
                alsoDo?.Invoke();
            }
        );
    }

    private void GiveStrengthen(Strengthen strengthen)
    {
        strengthenMap[$"{strengthen.Id}"] = 1;
        SaveStrengthenMap();
        if (strengthen.Type == "build")
            SetUserCustom(ProfileCounter.BuyBuildStrengthen, 1);
        if (strengthen.Type == "character")
            SetUserCustom(ProfileCounter.BuyCharacterSkin, 1);
    }
}

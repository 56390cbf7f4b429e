namespace Game.Managers;

using Hexmarch;

// Brings a profile of an older version, or one that came from the backend, into shape. Runs at every login but the
// first.
public sealed partial class GameSingleManager
{
    private const int RetiredCharacter = 4;
    private const int RetiredCharactersSuccessor = 3;

    public void FixData()
    {
        using var change = Change();
        if (GetUserAttr(ProfileAttr.MapSlots) == 0)
            SetUserAttr(ProfileAttr.MapSlots, StartMapSlots);
        if (GetSelectCharacterId() == RetiredCharacter)
            SelectCharacter(RetiredCharactersSuccessor);
        MigrateStrengthens();
        SetGuideDone("new-tip");
        SetGuideDone("first-tip");
        if (!OwnsCharacter(GetSelectCharacterId()))
            SelectCharacter(FirstCharacter);

        // The backend's first copy of a profile holds no heroes.
        if (heroMap.Count == 0)
            GiveFirstHero();
        FixAchievementData();
    }

    /// <summary>Rebuilds the counters of achievements from the stored progress.</summary>
    public void FixAchievementData()
    {
        using var change = Change();

        // Rewards raise the attribute too, so it may be ahead of the stored score.
        if (GetAchievementScore() > GetUserAttr(ProfileAttr.AchievementScore))
            SetUserAttr(ProfileAttr.AchievementScore, GetAchievementScore());
        RaiseTo(ProfileCounter.SingleClear, GetFinishChallengeMapId());
        RaiseTo(ProfileCounter.ChallengeClear, endlessMapMap.Count(HasBest));
        RaiseTo(ProfileCounter.HardMode, challengeMapMap.Count(entry => entry[HardTime].Number > 0));
        RaiseTo(ProfileCounter.NightmareMode, challengeMapMap.Count(entry => entry[HellTime].Number > 0));
        if (RemoveUnplayableCharacters() is var playable and > 0)
            SetUserCustom(ProfileCounter.CharacterUnlock, playable);
    }

    private static bool HasBest(Json endlessMap) => endlessMap["result"].Any(best => best.Number > 0);

    /// <summary>Every win counts, also a second one on the same map, so a counter may be ahead of the maps.</summary>
    private void RaiseTo(string counter, int count)
    {
        if (GetUserCustom(counter) < count)
            SetUserCustom(counter, count);
    }

    private void MigrateStrengthens()
    {
        var bought = ReadList(StoreKey.OldStrengthenList);
        if (bought.Count == 0 || strengthenMap.Count > 0)
            return;
        strengthenMap = StrengthenMapOf(bought);
        SaveStrengthenMap();
        PlatformLog.Info($"[GameSingleManager] 迁移 buyStrengthen 列表到 strengthenMap: {strengthenMap.Count}");
    }

    private static Json StrengthenMapOf(Json ids)
    {
        var map = Json.Object();
        foreach (var id in ids)
            map[id.Text] = 1;
        return map;
    }

    /// <summary>
    /// Removes hidden characters and those without a level. Returns how many known characters remain.
    /// </summary>
    private int RemoveUnplayableCharacters()
    {
        var levelKey = $"{GetCharacterAttrId(ProfileAttr.Level)}";
        var entriesBefore = characterMap.Count;
        var playable = 0;
        foreach (var (key, record) in characterMap.Members.ToList())
        {
            if (!int.TryParse(key, out var id) || CharacterAt(id) is not { } character)
                continue;
            var lacksLevel = record.Exists && !record[levelKey].Exists;
            if (!character.Show || lacksLevel)
                characterMap.Remove(key);
            else
                playable++;
        }
        if (characterMap.Count < entriesBefore)
            SaveCharacter();
        return playable;
    }
}

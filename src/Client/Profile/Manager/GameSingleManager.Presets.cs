namespace Game.Managers;

using Game.Defines;
using Hexmarch;
using Kiv;

// Saved loadouts. A preset is {"characterId", "strengthens": {building key: strengthen id}, "name"}.
public sealed partial class GameSingleManager
{
    public const int PreSelectSavedMax = 3;

    /// <summary>The buildings that can be strengthened.</summary>
    public static string[] PreSelectBuildKeys =>
        [.. GameCoreManager.single.GetBuildList().Where(row => row.DefaultStrengthen > 0).Select(row => row.Key)];

    private static readonly string[] ObsoletePresetKeys = ["current", "list", "active"];

    /// <summary>{"saved": [presets]}, cleaned of what older versions kept there.</summary>
    public Json GetPreSelectData()
    {
        var data = ReadObject(StoreKey.Presets);
        if (data["saved"].IsList && !ObsoletePresetKeys.Any(data.Has))
            return data;
        data.ListAt("saved");
        foreach (var key in ObsoletePresetKeys)
            data.Remove(key);
        Remember(StoreKey.Presets, data);
        return data;
    }

    public void SavePreSelectData(Json obj)
    {
        Write(StoreKey.Presets, obj);
        UpdateQueueManager.single.QueueUpdate(StoreKey.Presets, obj);
    }

    public Json GetSavedPresets() => GetPreSelectData()["saved"];

    /// <summary>The loadout in use.</summary>
    public Json GetCurrentPreset()
    {
        var config = GetBuildConfig();
        var strengthens = PreSelectBuildKeys.ToDictionary(key => key, config.GetValueOrDefault);
        return Json.Object().With("characterId", GetSelectCharacterId()).With("strengthens", ToJson(strengthens));
    }

    public void SetCurrentPreset(Json? preset)
    {
        if (preset is null)
            return;
        using var change = Change();
        if (preset["characterId"].Exists)
            SwitchCharacter(preset["characterId"].Int);
        foreach (var key in PreSelectBuildKeys)
        {
            if (preset["strengthens"][key] is { Exists: true } id)
                SwitchBuildConfig(key, id.Int);
        }
    }

    /// <summary>False when all places are taken.</summary>
    public bool SaveCurrentToSaved()
    {
        var data = GetPreSelectData();
        if (data["saved"].Count >= PreSelectSavedMax)
            return false;
        data["saved"].Add(GetCurrentPreset());
        SavePreSelectData(data);
        return true;
    }

    public void LoadSavedToCurrent(int index) => SetCurrentPreset(GetSavedPresets()[index]);

    public void RenameSaved(int index, string name) => ChangeSaved(index, preset => preset["name"] = name);

    public void SetSavedCharacter(int index, int characterIdx) =>
        ChangeSaved(index, preset => preset["characterId"] = characterIdx);

    public void SetSavedStrengthen(int index, string buildKey, int strengthenId) =>
        ChangeSaved(index, preset => preset.ObjectAt("strengthens")[buildKey] = strengthenId);

    public void DeleteSaved(int index)
    {
        var data = GetPreSelectData();
        if (data["saved"].RemoveAt(index))
            SavePreSelectData(data);
    }

    private void ChangeSaved(int index, Action<Json> change)
    {
        var data = GetPreSelectData();
        if (data["saved"][index] is not { IsObject: true } preset)
            return;
        change(preset);
        SavePreSelectData(data);
    }
}

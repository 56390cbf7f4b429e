namespace Game.Managers;

using Game.Defines;

/// <summary>
/// Which match modes, maps and features a number of trophies opens. What the table does not list is always open.
/// </summary>
public static class TrophyUnlock
{
    public const string KindMatchMode = "matchMode";
    public const string KindMatchMap = "matchMap";
    public const string KindFeature = "feature";
    public const string FeatureHealthBarDisabled = "healthBarDisabled";
    public const string FeatureFog = "fog";

    public static int GetRequire(string kind, string key) => ListByKind(kind).Find(row => row.Key == key)?.Trophy ?? 0;

    public static bool IsUnlocked(string kind, string key, int trophy) => trophy >= GetRequire(kind, key);

    public static List<TrophyUnlockDefine> ListByKind(string kind) =>
        [.. GameCoreManager.single.GetTrophyUnlockList().Where(row => row.Kind == kind)];
}

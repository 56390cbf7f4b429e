namespace Kiv;

/// <summary>The player's language.</summary>
public sealed partial class GameCenter
{
    /// <summary>Servers want to know the new language.</summary>
    public event Action? OnLanguageEvent;

    public string GetLanguage() =>
        CacheTools.GetVal(CacheKey.LANGUAGE, Localization.LanguageToString(Language.Chinese), player: false);

    /// <summary>What servers answered in the former language is forgotten.</summary>
    public void ChangeLanguage(string language)
    {
        CacheTools.SetVal(CacheKey.LANGUAGE, language, player: false);
        CacheTools.RemovePrefix(CachePrefix.API);
        Localization.Instance.Refresh(language);
        OnLanguageEvent?.Invoke();
    }
}

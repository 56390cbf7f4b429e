namespace Kiv;

/// <summary>The player's language.</summary>
public sealed partial class GameCenter
{
    /// <summary>Raised after a language change, so that the servers can be told.</summary>
    public event Action? OnLanguageEvent;

    public string GetLanguage() =>
        CacheTools.GetVal(CacheKey.LANGUAGE, Localization.LanguageToString(Language.Chinese), player: false);

    /// <summary>Also clears the cached server responses, which are in the previous language.</summary>
    public void ChangeLanguage(string language)
    {
        CacheTools.SetVal(CacheKey.LANGUAGE, language, player: false);
        CacheTools.RemovePrefix(CachePrefix.API);
        Localization.Instance.Refresh(language);
        OnLanguageEvent?.Invoke();
    }
}

/*
 * Pairs app names with languages in a list; an entry's language is English unless set.
 */
namespace Kiv;

public sealed class AppNameSettings
{
    public List<AppNameSingle> targets = [];

    public sealed class AppNameSingle
    {
        public AppNameLanguage language;
        public string name = "";
    }

    public enum AppNameLanguage
    {
        English,
        China,
    }
}

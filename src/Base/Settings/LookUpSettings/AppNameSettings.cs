namespace Kiv;

using System.Numerics;
using Hexmarch;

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

namespace Game.Managers;

using Hexmarch;

/// <summary>The difficulties of the campaign and of single computer players, as maps and the profile store them.</summary>
public static class AiModes
{
    public const string Easy = "easy";
    public const string Hard = "hard";
    public const string Hell = "hell";

    public const int Count = 3;

    /// <summary>The key of its name. Whatever is not one of the harder modes plays as the easy one.</summary>
    public static string NameOf(string mode) =>
        mode switch
        {
            Hard => "困难",
            Hell => "噩梦",
            _ => "正常",
        };

    /// <summary>A campaign map's stars: one for each difficulty that is won.</summary>
    /// <param name="times">the map's best times, by difficulty</param>
    public static int StarsOf(Json times)
    {
        if (times["etime"].Int > 0)
            return Count;
        if (times["htime"].Int > 0)
            return 2;
        return times.Exists ? 1 : 0;
    }

    /// <summary>How strong a computer player is, as the player reads it.</summary>
    /// <param name="settings">those of its seat</param>
    public static string Describe(Json settings)
    {
        var mode = Texts.Translate(NameOf(settings["aiMode"].Text));
        return settings["difficulty"].Int is > 0 and var handicap ? $"{mode} +{handicap}" : mode;
    }
}

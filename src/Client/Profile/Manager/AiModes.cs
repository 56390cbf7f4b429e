namespace Game.Managers;

using Hexmarch;

/// <summary>The difficulties of the campaign and of single computer players, as maps and the profile store them.</summary>
public static class AiModes
{
    public const string Easy = "easy";
    public const string Hard = "hard";
    public const string Hell = "hell";

    /// <summary>The key of its name. Whatever is not one of the harder modes plays as the easy one.</summary>
    public static string NameOf(string mode) =>
        mode switch
        {
            Hard => "困难",
            Hell => "噩梦",
            _ => "正常",
        };

    /// <summary>How strong a computer player is, as the player reads it.</summary>
    /// <param name="settings">those of its seat</param>
    public static string Describe(Json settings)
    {
        var mode = Texts.Translate(NameOf(settings["aiMode"].Text));
        return settings["difficulty"].Int is > 0 and var handicap ? $"{mode} +{handicap}" : mode;
    }
}

namespace Game.Managers;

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
}

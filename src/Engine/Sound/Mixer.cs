namespace Hexmarch.Engine;

/// <summary>
/// The volumes of the whole game in decibels, 0 is as recorded: "ALL", and those of the groups "BGM" (music) and "EFF"
/// (effects).
/// </summary>
public static class Mixer
{
    public const string All = "ALL";
    public const string Music = "BGM";
    public const string Effects = "EFF";

    private static readonly Dictionary<string, float> Decibels = new()
    {
        [All] = 0,
        [Music] = 0,
        [Effects] = 0,
    };

    public static float Get(string group) => Decibels.GetValueOrDefault(group);

    /// <summary>A name that is no group changes nothing that is heard.</summary>
    public static void Set(string group, float decibels)
    {
        Decibels[group] = decibels;
        AudioDevice.ChangeVolumes();
    }

    /// <summary>What a sound of this group is multiplied by; one without a group follows no volume.</summary>
    internal static float Loudness(string group) => group == "" ? 1 : Part(Get(All)) * Part(Get(group));

    private static float Part(float decibels) => decibels <= -80 ? 0 : MathF.Pow(10, decibels / 20);
}

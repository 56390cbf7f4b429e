namespace Hexmarch.Engine;

/// <summary>
/// The volumes of the whole game in decibels: "ALL", and those of the groups "BGM" (music) and "EFF" (effects).
/// </summary>
public static class Mixer
{
    public const string All = "ALL";
    public const string Music = "BGM";
    public const string Effects = "EFF";

    private const float Muted = -80;

    /// <summary>The settings begin at -12.5 dB, which alone would be far quieter than other programs.</summary>
    private const float MakeUpGain = 6;

    /// <summary>Above this level the gain rises by one part in <see cref="Ratio"/>, or loud sounds would clip.</summary>
    private const float Threshold = -3;
    private const float Ratio = 4;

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

    /// <summary>The linear gain of a group. A sound without a group follows no volume.</summary>
    internal static float Loudness(string group)
    {
        if (group == "")
            return 1;
        if (Get(All) <= Muted || Get(group) <= Muted)
            return 0;
        var level = Get(All) + Get(group) + MakeUpGain;
        if (level > Threshold)
            level = Threshold + (level - Threshold) / Ratio;
        return MathF.Pow(10, level / 20);
    }
}

namespace Core.Defines;

/// <summary>The styles of the texts that float up from a hit.</summary>
public static class OVERLAY_TEXT_TYPE
{
    public const string PUTONG = "putong",
        TUXI = "tuxi",
        FANJI = "fanji",
        JIJIU = "jijiu",
        GUHUO = "guhuo",
        TGYJ = "tgyj",
        SH = "sh";

    /// <summary>No text is shown.</summary>
    public const string SW = "";

    /// <summary>The style of a change's special flag.</summary>
    public static string Convert(int type) =>
        type switch
        {
            1 => TUXI,
            2 => FANJI,
            3 => JIJIU,
            4 => GUHUO,
            5 => TGYJ,
            6 => SW,
            7 => SH,
            _ => PUTONG,
        };

    /// <summary>The first flag decides; a change without flags is an ordinary one.</summary>
    public static string Convert(int[]? specials) => specials is [var first, ..] ? Convert(first) : PUTONG;

    public static bool CheckShow(int t, int v) => v != 0 || t == 1;
}

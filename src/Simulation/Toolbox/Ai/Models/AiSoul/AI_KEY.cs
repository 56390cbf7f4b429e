namespace Kiv;

/// <summary>The columns of the rows of <see cref="AiSoul"/> and <see cref="AiModel"/>.</summary>
public static class AI_KEY
{
    public const byte MODEL_LIST = 0;
    public const byte COMMAND_LIST = 0;
    public const byte SCAN_RADIUS = 1;
    public const byte PARTNER_RADIUS = 2;
    public const byte ATTACK_RADIUS = 3;
    public const byte BEHAVIOR_LIST = 4;
}

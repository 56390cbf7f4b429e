namespace Hexmarch;

/// <summary>
/// The four choices of each kind of standing order. They have to fit what buildings hold: an order that waits for more
/// troops than a building has room for sends nobody.
/// </summary>
public sealed class StandingOrderSettings
{
    /// <summary>The size of a batch that stands for a full building.</summary>
    public const int Full = 1000;

    /// <summary>Percent of the troops, sent every 15 seconds.</summary>
    public int[] timer = [25, 50, 75, 100];

    /// <summary>The size of a batch.</summary>
    public int[] number = [100, 200, 500, Full];

    /// <summary>The troops that stay.</summary>
    public int[] retain = [0, 100, 200, 500];
}

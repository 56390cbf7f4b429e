namespace Hexmarch.Servers;

/// <summary>How much one player or address may have of something: so much at once, and then so much a second.</summary>
public sealed class Limit(double atOnce, double perSecond)
{
    public double AtOnce => atOnce;
    public double PerSecond => perSecond;
}

/// <summary>
/// All rates of the servers. Each is here since without it somebody could take a seat or an account, end or stall a match, or fill the
/// memory or the disk. <see cref="Allowances"/> knows who has used how much.
/// </summary>
public static class Limits
{
    /// <summary>Of a player, for a ranked match. A room host builds a world for each, also when its players leave at once.</summary>
    public static readonly Limit Searches = new(atOnce: 10, perSecond: 0.1);
}

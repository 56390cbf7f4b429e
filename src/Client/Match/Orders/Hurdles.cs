namespace Game.Spaces;

using Game.Elements;
using Hexmarch;
using Kiv;

/// <summary>
/// What the troops of a dragged order would have to fight on their way: buildings, which have a sign meanwhile, and boulders.
/// </summary>
internal sealed class Hurdles
{
    private readonly List<OverlayText> _signs = [];
    private List<BuildElement> _builds = [];
    private int _boulders;

    /// <param name="roads">the cells of all roads to the target</param>
    public void Find(BuildElement? target, IReadOnlyList<Vector2Int[]> roads)
    {
        _signs.ForEach(sign => sign.Close());
        _signs.Clear();
        var cells = roads
            .SelectMany(road => road.Skip(1))
            .Distinct()
            .Select(BigGameService.single.Get)
            .OfType<GridInfo>()
            .ToList();
        _boulders = cells
            .SelectMany(cell => cell.dataElements)
            .OfType<ItemElement>()
            .Where(item => item.IsInSight)
            .Sum(item => item.State.Health);
        _builds =
        [
            .. cells
                .Select(cell => cell.buildElement)
                .OfType<BuildElement>()
                .Where(build =>
                    build != target && !build.State.IsOnLocalSide && (CostOf(build) > 0 || !build.ShowHealth())
                ),
        ];
        foreach (var build in _builds)
        {
            OverlayService.single.ApplyOverlayText(
                "hurdle",
                build.Panel,
                sign =>
                {
                    _signs.Add(sign);
                    sign.Play("");
                }
            );
        }
    }

    /// <summary>How many troops they cost, as far as the player may know.</summary>
    public int KnownCost => _boulders + _builds.Where(build => build.ShowHealth()).Sum(CostOf);

    /// <summary>The same for the player; empty for none.</summary>
    public string Describe()
    {
        var known = KnownCost;
        var hasUnknown = _builds.Exists(build => !build.ShowHealth());
        if (known == 0)
            return hasUnknown ? Texts.Translate("BATTLE_UNKNOWN_IN_THE_WAY") : "";
        var troops = hasUnknown ? $"{known}+" : $"{known}";
        return Texts.Translate("BATTLE_IN_THE_WAY", troops);
    }

    /// <summary>Its walls have to be broken before its troops.</summary>
    public static int CostOf(BuildElement build) =>
        build.State.ShieldHealth + build.State.Health + build.State.GuestTroops;
}

namespace Game.Spaces;

using Game.Elements;
using Hexmarch;
using Kiv;

/// <summary>The buildings that the troops of a dragged order would have to take on their way. Each has a sign while the drag aims so.</summary>
internal sealed class Hurdles
{
    private readonly List<OverlayText> _signs = [];
    private List<BuildElement> _builds = [];

    /// <param name="roads">the cells of all roads to the target</param>
    public void Find(BuildElement? target, IReadOnlyList<Vector2Int[]> roads)
    {
        _signs.ForEach(sign => sign.Close());
        _signs.Clear();
        _builds =
        [
            .. roads
                .SelectMany(road => road)
                .Distinct()
                .Select(BigGameService.single.FindBuild)
                .OfType<BuildElement>()
                .Where(build => build != target && !build.State.IsOnLocalSide),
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

    /// <summary>How many troops stand in them; empty for nobody.</summary>
    public string Describe()
    {
        var known = _builds
            .Where(build => build.ShowHealth())
            .Sum(build => build.State.Health + build.State.GuestTroops);
        var hasUnknown = _builds.Exists(build => !build.ShowHealth());
        if (!hasUnknown && known == 0)
            return "";
        var troops = hasUnknown ? $"{known}+" : $"{known}";
        return string.Format(Texts.Translate("BATTLE_IN_THE_WAY"), troops);
    }
}

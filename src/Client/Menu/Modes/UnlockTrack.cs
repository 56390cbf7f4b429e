namespace project.game.page;

using Game.Defines;
using Game.Managers;
using Kiv;
using project.core.view;
using project.game.view;

/// <summary>The road of trophies: what is opened by how many.</summary>
public sealed class UnlockTrack : MenuPart
{
    [EventKey]
    private const string SHOW_UNLOCK = "showUnlock";

    private const int TrophiesBetweenNodes = 50;
    private const int TrackEnd = 500;

    public UnlockTrack(Menu menu)
        : base(menu) => Page.OnClick(SHOW_UNLOCK, Open);

    /// <summary>What the table unlocks, in the order of the trophies, and then placeholders up to the track's end.</summary>
    public static List<UnlockNodeInfo> BuildUnlockNodes()
    {
        var modes = TrophyUnlock.ListByKind(TrophyUnlock.KindMatchMode).Select(ModeNode);
        var features = TrophyUnlock.ListByKind(TrophyUnlock.KindFeature).Select(FeatureNode);
        var nodes = modes.Concat(features).OrderBy(node => node.Trophy).ToList();
        var highest = nodes.LastOrDefault()?.Trophy ?? 0;
        for (var trophies = highest + TrophiesBetweenNodes; trophies <= TrackEnd; trophies += TrophiesBetweenNodes)
            nodes.Add(new(trophies, "暂未开放"));
        return nodes;
    }

    /// <summary>Reloads the trophies, then opens the track. Repeated clicks open it once.</summary>
    public void Open() =>
        Rank.LoadTrophy(areFresh =>
        {
            if (!areFresh)
                Toast.Warn("MENU_TROPHIES_OVERDUE");
            Page.Sync(() => View?.ShowUnlock(Rank.GetTotalTrophy(), BuildUnlockNodes()));
        });

    private static UnlockNodeInfo ModeNode(TrophyUnlockDefine unlock) =>
        new(
            unlock.Trophy,
            Name: ViewTools.L($"MAP_MATCH_{unlock.Key}"),
            Icon: $"match-{unlock.Key}",
            Kind: "match",
            Category: "匹配模式",
            Description: ViewTools.L($"MAP_MATCH_{unlock.Key}_DETAIL")
        );

    private static UnlockNodeInfo FeatureNode(TrophyUnlockDefine unlock)
    {
        var (name, description) = unlock.Key switch
        {
            TrophyUnlock.FeatureHealthBarDisabled => ("隐藏兵力", "UNLOCK_HIDDEN_TROOPS_DESC"),
            TrophyUnlock.FeatureFog => ("开启视野", "UNLOCK_FOG_DESC"),
            _ => (unlock.Key, ""),
        };
        return new(
            unlock.Trophy,
            name,
            Icon: $"feature-{unlock.Key}",
            Kind: "feature",
            Category: "地图功能",
            description
        );
    }
}

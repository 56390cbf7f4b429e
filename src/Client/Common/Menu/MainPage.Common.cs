namespace project.game.page;

using Kiv;
using project.core.component;
using project.game.component;

// What every part of the menu may use. Each feature adds its own components in its folder.
public sealed partial class MainPage
{
    /// <summary>
    /// The log of the last run when a crash has ended it. The menu tells it once: a silent login may leave the title before
    /// anybody has read it.
    /// </summary>
    public static string? LogOfCrash { get; set; }

    public BasePage Page { get; }
    public CommonComponent Common { get; }
    public RankComponent Rank { get; }
    public GuideComponent Guide { get; }
    public Menu Menu { get; }
}

/*
 * Exposes the component that loads the chosen battle map's reports.
 */
namespace project.game.page;

using project.game.component;

public sealed partial class MainPage
{
    public RecordComponent Record { get; }
}

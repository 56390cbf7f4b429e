namespace project.game.page;

using Kiv;

/// <summary>In editor mode: the ways into the tools that no player sees, the map maker and the tile editor.</summary>
public sealed class MakerTools : MenuPart
{
    [EventKey]
    private const string OPEN_TOOL = "openTool";

    public MakerTools(Menu menu)
        : base(menu) => Page.OnClick(OPEN_TOOL, (string scene) => Menu.JumpTo(scene));
}

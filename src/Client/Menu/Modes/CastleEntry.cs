namespace project.game.page;

using Kiv;
using project.game.request;

/// <summary>The ways into the castle, and into the editor for its maps.</summary>
public sealed class CastleEntry : MenuPart
{
    [EventKey]
    private const string CASTLE_ENTRY = "castleEntry",
        CASTLE_MAP_ENTRY = "castleMapEntry";

    public CastleEntry(Menu menu)
        : base(menu)
    {
        Page.OnClick(CASTLE_ENTRY, Play);
        Page.OnClick(CASTLE_MAP_ENTRY, () => Edit(0));
    }

    public void Play() => Menu.JumpTo(Menu.CastleScene);

    /// <param name="castleId">0 makes a new castle map</param>
    public void Edit(int castleId)
    {
        if (castleId == 0)
        {
            GameRequest.CreateCastleMap(map => Edit(map["id"].Int));
            return;
        }
        GameRequest.SelectCastleMap(castleId, _ => Menu.JumpTo(Menu.EditorScene));
    }
}

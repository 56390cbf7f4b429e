namespace project.game.page;

using System.Globalization;
using Game.Managers;
using Game.Spaces;
using Hexmarch;
using Kiv;
using project.game.request;
using project.game.view;

/// <summary>The ways into the castle, and into the editor for castle maps, the game's own among them.</summary>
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

    private static int GameCastleId => int.Parse(CastleGameSpace.MyCastleId, CultureInfo.InvariantCulture);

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

    /// <summary>What can be edited. The game's castle gets its record when it is first asked for.</summary>
    public static List<MapSelect.CastleMapItem> Maps()
    {
        var maps = new List<MapSelect.CastleMapItem>();
        if (GameSingleManager.single.GetLocalMap(GameCastleId) is null)
            GameSingleManager.single.CreateCastleMap(GameCastleId, Texts.Translate("MAP_CASTLE"));
        GameRequest.GetCastleMaps(found =>
            maps.AddRange(found.Select(map => new MapSelect.CastleMapItem(map["id"].Int, map["name"].Text)))
        );
        return maps;
    }
}

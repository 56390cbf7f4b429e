namespace Game;

using System.Globalization;
using Core;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>Finds objects by id or by cell. Ids may come from players, so an invalid id returns null.</summary>
public partial class GameLogicModule
{
    public GameBuild? FindBuild(Vector2Int cell) => Get(cell)?.build;

    public GameBuild? FindBuild(object? id) => FormatBuildId(id) is { } cell ? FindBuild(cell) : null;

    public GameItem? FindItem(Vector2Int cell) => Get(cell)?.item;

    public GameItem? FindItem(object? id) => FormatBuildId(id) is { } cell ? FindItem(cell) : null;

    public GameUnit? FindUnit(object? id) => id is string text ? uList.Find(unit => unit.IdProp.Id == text) : null;

    public GameArea? FindArea(object? id) => id is string text ? aList.Find(area => area.IdProp.Id == text) : null;

    public GameAccount? FindAccount(object? id) => id is int player and not 0 ? GetPlayer(player)?.account : null;

    public Node? FindNode(object? id) => id is Vector2Int cell ? new(cell) : null;

    /// <summary>
    /// The cell of a building or item id, which may be a cell, the text "x,y" or the compact byte form.
    /// </summary>
    public static Vector2Int? FormatBuildId(object? id) =>
        id switch
        {
            Vector2Int cell => cell,
            byte[] { Length: >= 2 } bytes => SerializeByte.Byte2Vector(bytes),
            string text
                when text.Split(',') is [var x, var y]
                    && ParseCoordinate(x) is { } column
                    && ParseCoordinate(y) is { } row => new(column, row),
            _ => null,
        };

    private static int? ParseCoordinate(string text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : null;

    // The battle centre uses the same operations with the base types.
    Build? CenterTools.FindBuild(object? id) => FindBuild(id);

    Unit? CenterTools.FindUnit(object? id) => FindUnit(id);

    Area? CenterTools.FindArea(object? id) => FindArea(id);

    Item? CenterTools.FindItem(object? id) => FindItem(id);

    Account? CenterTools.FindAccount(object? id) => FindAccount(id);

    Unit CenterTools.MakeUnit() => MakeUnit();

    Build CenterTools.MakeBuild() => MakeBuild();

    Area CenterTools.MakeArea() => MakeArea();

    Item CenterTools.MakeItem() => MakeItem();

    Account CenterTools.MakeAccount() => MakeAccount();

    /// <summary>The attacker gains experience, and a victim that dies records its killer. Who burns his own men gains nothing.</summary>
    public void OnHealthChange(CoreData? attacker, CoreData? target, int value, bool isDamage)
    {
        if (!isDamage || attacker is null || target is null)
            return;
        var id = attacker.GetAccountId();
        if (id < 1 || GetPlayer(id)?.IsPartner(target) == true)
            return;
        AddExp(id, value, target.GetPosition());
        if (target is GameUnit unit)
            unit.killerAccountId = id;
    }
}

namespace Game;

using System.Numerics;
using Game.Defines;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>The local player's side in the running match, and the display switches of the battle view.</summary>
public static partial class Global
{
    public const int timeRatio = 60;

    /// <summary>The local player's side; null outside a match.</summary>
    public static IdentityData? IdentityData;
    public static int playerId;
    public static int identity;
    public static int group;

    /// <summary>In milliseconds. The thread that plays the frames writes it.</summary>
    public static int gameTime;

    /// <summary>Shows the troop counts of all buildings, not only allied ones.</summary>
    public static bool StatusShow;

    /// <summary>Turns the fog of war off.</summary>
    public static bool ViewShow;

    /// <summary>The battle is in the top-down table view.</summary>
    public static bool MapShow;
    public static bool Anonymous;
    public static ShowType showType = ShowType.Player;

    /// <summary>The process is a room host. Set before the start-up runs.</summary>
    public static bool IsServerMode;

    /// <summary>Before the first frame of the match on this screen, in milliseconds.</summary>
    public static int FrameDelay => GameCoreManager.single.MapType == MapType.Match ? 6000 : 3000;

    /// <summary>The managers of the higher layers, in their order. The shell supplies them.</summary>
    public static Func<IEnumerable<GameManager>> UpperManagers { get; set; } = () => [];

    /// <summary>The top-level managers in start order.</summary>
    public static GameManager[] GameManagers => [GameCoreManager.single, .. UpperManagers()];

    public static bool IsSelf(int i) => i != 0 && i == identity;

    public static bool IsTeam(int g) => g != 0 && g == group;

    public static bool IsView(int i, int g) => IsSelf(i) || IsTeam(g);

    public static bool IsEnemy(int selfIdentity, int selfGroup, int targetIdentity, int targetGroup) =>
        selfGroup != 0 || targetGroup != 0 ? selfGroup != targetGroup : selfIdentity != targetIdentity;

    /// <summary>An object's relation to the local player. None for unowned objects, cells and items.</summary>
    public static Relation GetRelation(DefineData? data)
    {
        if (!HasSide(data) || data is not MapObject mapObject)
            return Relation.None;
        if (mapObject is not Account && mapObject.GetIdentity() == 0 && mapObject.GetGroup() == 0)
            return Relation.None;
        if (mapObject.IsSelf(IdentityData))
            return Relation.Self;
        if (mapObject.IsEnemy(IdentityData))
            return Relation.Enemy;
        if (mapObject.IsPartner(IdentityData))
            return Relation.Partner;
        return Relation.None;
    }

    public static bool IsSelf(DefineData? data) => GetRelation(data) == Relation.Self;

    public static bool IsPartner(DefineData? data) => GetRelation(data) is Relation.Self or Relation.Partner;

    /// <summary>Everything that is not friendly may be attacked, neutral objects too.</summary>
    public static bool IsEnemy(DefineData? data) => GetRelation(data) is Relation.Enemy or Relation.None;

    /// <summary>
    /// Converts the server's identity number, where teams start at 11, to an <see cref="Identity"/>; 0 if unknown.
    /// </summary>
    public static int GetIdentity(int i) =>
        i switch
        {
            >= 1 and <= 8 or 98 or 99 or 100 => i,
            >= 11 and <= 14 => i - 2,
            _ => 0,
        };

    /// <summary>Whose colours an object has. What a team holds together has those of its first player.</summary>
    public static int GetIdentity(DefineData? data)
    {
        if (!HasSide(data) || data is not IdentityData side)
            return 0;
        var owner = data as Account ?? (data as FightingObject)?.Account;
        return GetIdentity(owner is { Leader: > 0 and var leader } ? leader : side.GetIdentity());
    }

    public static int GetGroup(int i) => i is >= 1 and <= 4 ? i : 0;

    public static int GetGroup(DefineData? data) =>
        HasSide(data) && data is IdentityData side ? GetGroup(side.GetGroup()) : 0;

    public static bool IsOther(int id) => (Identity)GetIdentity(id) is Identity.Call or Identity.Rebel or Identity.Npc;

    public static string GetIdentityString(int i) => "None";

    /// <summary>The world positions of the cells' centres.</summary>
    public static Vector3[] MessageToPositions(Vector2Int[] list) =>
        Array.ConvertAll(list, cell => HexCube.FromOffset(cell).ToPosition());

    /// <summary>
    /// Puts the user into a slot of a map's player list. Only the team is kept of the slot's old data.
    /// </summary>
    public static void FillPlayerSlot(Json? playerList, int index, Json userData)
    {
        if (playerList is null || index < 0 || index >= playerList.Count)
            return;
        var slot = playerList[index];
        slot["isUser"] = true;
        slot["user"] = userData;
        slot["data"] = Json.Object().With("group", slot["data"]["group"]);
    }

    private static bool HasSide(DefineData? data) =>
        data?.GetDataType()
            is DefineType.AccountByte
                or DefineType.BuildByte
                or DefineType.UnitByte
                or DefineType.AreaByte;
}

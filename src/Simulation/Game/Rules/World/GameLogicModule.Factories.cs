/*
 * Builds units, buildings, areas, items and nodes that are not yet part of the world. Units,
 * buildings and areas pass through WithAbilityData, which links them to this module. Units and
 * areas draw their ids from separate counters, so a unit and an area may carry the same id.
 */
namespace Game;

using System.Globalization;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>Factories for the objects of a match. The Create operations then add an object to the world.</summary>
public partial class GameLogicModule
{
    public GameUnit MakeUnit() =>
        WithAbilityData(
            new GameUnit(_defineModule)
            {
                live = true,
                IdProp = new() { Id = MakeUnitId() },
            }
        );

    public GameUnit MakeUnit(GameAccount? a, Vector2Int position, UnitDefine unit, int strengthenId)
    {
        var made = MakeUnit();
        made.IdProp.Name = unit.Name;
        made.UnitCategory = unit.Category;
        made.MapProp.Key = unit.Key;
        made.MapProp.Position = position;
        // Without an account the unit stays ownerless, and strengthenId is ignored.
        if (a is null)
            return made;
        made.IdProp.Account = a.GetAccountId();
        made.Account = a;
        made.MapProp.Identity = a.GetIdentity();
        made.MapProp.Group = a.GetGroup();
        made.strengthenId = strengthenId;
        return made;
    }

    /// <summary>
    /// MaxHealth stays 0 unless the map is marked Infinite.
    /// </summary>
    public GameBuild MakeBuild() =>
        WithAbilityData(new GameBuild(_defineModule) { MaxHealth = map is { Infinite: true } ? maxHealth : 0 });

    public GameArea MakeArea() =>
        WithAbilityData(
            new GameArea(_defineModule)
            {
                IdProp = new() { Id = MakeAreaId() },
                StartTime = GameTime,
            }
        );

    public GameItem MakeItem() => new(_defineModule);

    public Node MakeNode() => new();

    /// <summary>
    /// The counter rises before it is read, so 7 yields "8". The invariant culture keeps the text
    /// the same on every machine.
    /// </summary>
    public string MakeUnitId() => (++unitIndex).ToString(CultureInfo.InvariantCulture);

    public string MakeAreaId() => (++areaIndex).ToString(CultureInfo.InvariantCulture);

    private T WithAbilityData<T>(T obj)
        where T : OwnedObject
    {
        obj.AbilityProp.abilityData = this;
        return obj;
    }
}

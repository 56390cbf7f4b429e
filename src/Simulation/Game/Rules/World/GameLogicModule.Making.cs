/*
 * Builds units, buildings, areas and items without entering them in any list or cell. Units and
 * areas draw ids from running counters, so each call uses up a number even if the object is
 * dropped. Able ties the owned kinds to this module; items and nodes skip it.
 */
namespace Game;

using System.Globalization;
using Core.Basics;
using Core.Defines;
using Game.Basics;
using Hexmarch;

/// <summary>
/// New things of the match, bound to its tables. They are nowhere yet: the entering operations put them on the map.
/// </summary>
public partial class GameLogicModule
{
    public GameUnit MakeUnit() =>
        Able(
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
        // Without an account the unit keeps its name, category, key and position but gets no
        // owner, and strengthenId is ignored.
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
    /// MaxHealth is the module's maxHealth only on an infinite map; otherwise, or with no map set,
    /// it is 0.
    /// </summary>
    public GameBuild MakeBuild() =>
        Able(new GameBuild(_defineModule) { MaxHealth = map is { Infinite: true } ? maxHealth : 0 });

    public GameArea MakeArea() =>
        Able(
            new GameArea(_defineModule)
            {
                IdProp = new() { Id = MakeAreaId() },
                StartTime = GameTime,
            }
        );

    public GameItem MakeItem() => new(_defineModule);

    public Node MakeNode() => new();

    /// <summary>
    /// Raises the counter first, so 41 gives "42". FindUnit compares this text exactly.
    /// </summary>
    public string MakeUnitId() => (++unitIndex).ToString(CultureInfo.InvariantCulture);

    public string MakeAreaId() => (++areaIndex).ToString(CultureInfo.InvariantCulture);

    private T Able<T>(T thing)
        where T : OwnedObject
    {
        thing.AbilityProp.abilityData = this;
        return thing;
    }
}

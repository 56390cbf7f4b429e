/*
 * Plays for the core's own player by chance, but repeatably. Look lets it think in every fifteenth
 * frame, Think draws what to try, and the helpers draw targets and hand the finished order to
 * Order. All draws come from one seeded sequence, so one draw more or less anywhere changes
 * everything that follows for the same seed.
 */
namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.AiScript;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>
/// A person who tries everything: marches, visits to partners, standing orders, skills, items, badges, talents and heroes. In a room also
/// what is not allowed, as a changed game could. The orders go the way of the HUD's.
/// </summary>
internal sealed class RandomPerson(PlayGameCore core, int seed)
{
    private const int FramesPerThought = 15;

    private readonly SeededRandom _random = new(seed);

    private GamePlayer Own => core.GamePlayerModule.gamePlayer!;
    private GameLogicModule Logic => core.GameModule.GameLogicModule;
    private GamePlayerModule Offers => core.GamePlayerModule;

    public void Look(int frame)
    {
        // Frames 0, 15, 30 and so on. A side that is out or has no capital does nothing and uses
        // up no draw.
        if (frame % FramesPerThought == 0 && Own is { live: true, baseBuild: not null })
            Think(Own.baseBuild);
    }

    public void GiveUp() => Order(GameAction.GiveUp);

    private void Think(GameBuild capital)
    {
        // Of 14 equal chances, attacks have four (0 to 3), heroes two (12 and 13), and each other
        // order one. A new case below 14 takes its chance from the heroes.
        switch (_random.Next(0, 14))
        {
            case < 4:
                Attack();
                break;
            case 4:
                Order(GameAction.Move, Any(Own.buildList).GetId(), AnyBuilding(Own.IsPartner).GetId(), 1f);
                break;
            case 5:
                Order(
                    GameAction.AutoMove,
                    AnyBuilding(Own.IsPartner).GetId(),
                    Any(Logic.BuildList).GetId(),
                    "retain",
                    0
                );
                break;
            case 6:
                Order(GameAction.AutoUpgradeBuilds);
                break;
            case 7:
                Take(GameAction.BuyItem, Offers.GetUseList(), Tools("use"));
                break;
            case 8:
                UseItem();
                break;
            case 9:
                Take(GameAction.BuyItemToBuild, Offers.GetInstallList(), Tools("install"), Any(Own.buildList).GetId());
                break;
            case 10:
                Take(GameAction.SelectCard, Offers.GetCardList(), Tables.GetAll<Card>().Where(card => card.Show));
                break;
            case 11:
                if (Tables.GetCharacter(Own.account.characterId) is { } commander)
                {
                    Aim(
                        commander.DirectId,
                        (type, place) => Order(GameAction.UseSkill, commander.DirectId, type, place)
                    );
                }
                break;
            default:
                LeadHero(capital);
                break;
        }
    }

    private static GameCoreManager Tables => GameCoreManager.single;

    private static Tool[] Tools(string type) =>
        [.. Tables.GetAll<Tool>().Where(tool => tool.Show && tool.Type == type)];

    /// <summary>All men go to the nearest enemy whom they can beat.</summary>
    private void Attack()
    {
        // Men of all own buildings together: with 50 and 40 the sum is 90, so an enemy building
        // with 44 is a target (88 < 90) and one with 45 is not.
        var men = Own.buildList.Sum(build => build.BattleProp.Health);
        var target = Logic
            .BuildList.Where(build => Own.IsEnemy(build) && 2 * build.BattleProp.Health < men)
            .MinBy(build => Own.buildList.Min(own => Kiv.HexCube.Distance(own.GetPosition(), build.GetPosition())));
        if (target is not null)
            Order(GameAction.MoreMove, Own.buildList.Select(build => build.GetId()).ToArray(), target.GetId(), 0.9f);
    }

    private void Take(GameAction action, int[] offered, IEnumerable<DefineBase> all, params object?[] where)
    {
        // Online, the choice is from the whole table, so the order may ask for what was not
        // offered; otherwise only from the offer. An empty choice sends nothing, as Any cannot
        // draw from it.
        int[] choices = core.Online ? [.. all.Select(row => row.Id)] : offered;
        // The drawn id comes first and the place after it: id 7 for building 3 is sent as 7, 3.
        if (choices.Length > 0)
            Order(action, [Any(choices), .. where]);
    }

    private void UseItem()
    {
        // The first slot that is not empty; -1 if there is none.
        var slot = Own.account.itemList.FindIndex(id => id != 0);
        if (slot < 0 || Tables.GetTool(Own.account.itemList[slot]) is not { } tool)
            return;
        // The two orders name the item differently: in card mode by its id, otherwise by its slot
        // in the list.
        if (Logic.Map!.MapConfig is { ItemCardMode: true })
            Aim(tool.DirectId, (type, place) => Order(GameAction.UseCard, tool.Id, type, place));
        else
            Aim(tool.DirectId, (type, place) => Order(GameAction.UseItem, slot, type, place));
    }

    private void Aim(int direct, Action<byte, object> use)
    {
        // Without a row, or when DirectAim finds no place, nothing is ordered. The building is
        // drawn only once the row is found, so an unknown id uses up no draw.
        if (
            Tables.GetDirect(direct) is { } row
            && DirectAim.At(core, Own, row, Any(Logic.BuildList)) is var (type, place)
        )
        {
            use(type, place);
        }
    }

    private void LeadHero(GameBuild capital)
    {
        // Only the first hero is led: revived if dead, otherwise sent to one of the capital's
        // Builds. Without a hero the first of the account's map is recruited, and with an empty
        // map nothing happens.
        if (Own.heroUnit is [var hero, ..])
        {
            if (hero.status == GameUnitStatus.Die)
                Order(GameAction.UnitRevive, hero.IdProp.Id);
            else
                Order(GameAction.UnitMove, hero.IdProp.Id, Any(capital.Builds).GetId());
        }
        else if (Own.account.heroMap.Count > 0)
        {
            Order(GameAction.UnitRecruit, Own.account.heroMap.GetAt(0).Key);
        }
    }

    private GameBuild AnyBuilding(Func<GameBuild, bool> fits) => Any([.. Logic.BuildList.Where(fits)]);

    /// <summary>
    /// The list must not be empty, since there would be no element to return.
    /// </summary>
    private T Any<T>(IReadOnlyList<T> choices) => choices[_random.Next(0, choices.Count)];

    /// <summary>
    /// The core gets the player's id, the action as a byte and the action's own values as a nested
    /// array, which is empty for GiveUp. No result is asked for, so a refused order goes unnoticed
    /// here.
    /// </summary>
    private void Order(GameAction action, params object?[] data) =>
        core.HandleAction([Own.id, (byte)action, data], result: null);
}

/*
 * Decides whether a building upgrades, is strengthened, changes its kind or does something else,
 * and picks new cards for players. A flow call evaluates a node's rules and fires one exit. The
 * building nodes share GrowthNode: Grow stores the next form in _type, and CanPay prices whatever
 * _type holds, so the choice has to come before the price check. The "Type" output reads the same
 * field, which lasts from one run to the next.
 */
namespace Flowgrid.Nodes;

using Core;
using Game;
using Game.Basics;
using Game.Defines;
using Hexmarch.Flow;

/// <summary>Chooses whether a building grows, and into what.</summary>
public abstract class GrowthNode : BuildingNode
{
    /// <summary>What the building is to become: the last choice, also while none is made.</summary>
    public string? _type;

    /// <summary>
    /// Null until AddGrowthPorts runs; CanPay then answers no instead of failing.
    /// </summary>
    private ValueInput<Core>? _core;

    /// <summary>Where this node departs from the usual.</summary>
    protected virtual string? NextForm(string key) => key == "watch" ? "arrow" : GameLogicModule.NextForm(key);

    protected void AddGrowthPorts()
    {
        AddBuildingPorts();
        _core = AddValueInput<Core>("Core");
        AddValueOutput("Type", () => _type);
    }

    protected static bool IsFree(GameBuild build) => !build.IsFixed && !build.AbilityProp.Attr.NotControl;

    /// <summary>The next form costs troops, which the building must have. Where there is none, the former choice stays.</summary>
    protected FlowOutput Grow(GameBuild build, FlowOutput grow, FlowOutput wait, FlowOutput? grown = null)
    {
        // Stored before the price is known, so "Type" names the next form even when the exit is
        // wait.
        if (NextForm(build.MapProp.Key) is { } next)
            _type = next;
        else if (grown is not null)
            return grown;
        // Without a next form this is reached only if no grown exit was given, and the price
        // tested is that of the former choice.
        return CanPay(build, 0) ? grow : wait;
    }

    /// <summary>
    /// The price is the Need of the first level of _type. A missing type, module, table row or
    /// level means no. With a Need of 30 and more = 5, 25 troops are enough.
    /// </summary>
    protected bool CanPay(GameBuild build, int more) =>
        _type is not null
        && _core?.Value?.GetModule<GameDefineModule>()?.GetBuild(_type) is { Levels: [var first, ..] }
        && build.Troops + more >= first.Attr.Need;

    protected static bool CanPower(GameBuild build, int more = 0) =>
        build.Troops + more >= build.AbilityProp.Attr.PowerUpdate;
}

/// <summary>A building at the front: grow, or fight?</summary>
public class Attack : GrowthNode
{
    /// <summary>
    /// Develop returns these, so an override of RegisterPorts that doesn't call this class's
    /// version must fill all four itself.
    /// </summary>
    protected FlowOutput LevelUp = null!,
        PowerUp = null!,
        Fight = null!,
        Wait = null!;

    protected override string? NextForm(string key) => key == "flat" ? "ground" : base.NextForm(key);

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        (LevelUp, PowerUp, Fight, Wait) = (
            AddFlowOutput("LevelUp"),
            AddFlowOutput("PowerUp"),
            AddFlowOutput("Fight"),
            AddFlowOutput("Wait")
        );
        AddFlowInput(() => Develop(Build).Call());
    }

    /// <summary>
    /// The order matters: a strengthened or fixed building fights at any level. Below level 3 a
    /// building without a next form fights too, as Fight is passed as grown, while one that is only
    /// short of troops waits.
    /// </summary>
    protected FlowOutput Develop(GameBuild build) =>
        build.strengthenId > 0 || build.IsFixed ? Fight
        : build.ParentLevel < 3 ? Grow(build, LevelUp, Wait, grown: Fight)
        : CanPower(build) ? PowerUp
        : Wait;
}

/// <summary>A building among several enemies: a barracks may better be a tower.</summary>
public sealed class Defense : Attack
{
    /// <summary>So many neighbours are a crowd.</summary>
    public int _num = 4;

    /// <summary>
    /// Goes past both inherited versions, so the "flat" case of Attack doesn't apply here.
    /// </summary>
    protected override string? NextForm(string key) => key == "watch" ? "bunker" : GameLogicModule.NextForm(key);

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var (total, enemies) = (AddValueInput<int>("total"), AddValueInput<int>("ETotal"));
        AddValueInput<int>("ZTotal");
        var partners = AddValueInput<int>("PTotal");
        var changeType = AddFlowOutput("ChangeType");
        (LevelUp, PowerUp, Wait, Fight) = (
            AddFlowOutput("LevelUp"),
            AddFlowOutput("PowerUp"),
            AddFlowOutput("Wait"),
            AddFlowOutput("Fight")
        );
        AddFlowInput(() =>
        {
            // With _num = 4, one partner and three enemies make four neighbours, which is lonely.
            // One partner and two enemies are not, but one partner and a single enemy are.
            var isLonely = partners.Value == 1 && (total.Value >= _num || enemies.Value == 1);
            (
                isLonely && Agent.brain == 100 && Build.ParentKey == "train" && IsFree(Build)
                    ? changeType
                    : Develop(Build)
            ).Call();
        });
    }
}

/// <summary>A building among friends: it grows, or helps others. Nobody needs a tower there.</summary>
public sealed class Support : GrowthNode
{
    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var (levelUp, powerUp, changeType) = (
            AddFlowOutput("LevelUp"),
            AddFlowOutput("PowerUp"),
            AddFlowOutput("ChangeType")
        );
        var (findHelp, wait) = (AddFlowOutput("FindHelp"), AddFlowOutput("Wait"));
        AddFlowInput(() => Choose(Build).Call());

        // The tower test comes first, so a free tower leaves by "ChangeType" whatever its level or
        // strengthening. Grow gets no grown exit here, so a building without a next form is judged
        // by the former choice.
        FlowOutput Choose(GameBuild build) =>
            build.ParentKey == "tower" && IsFree(build) ? changeType
            : build.strengthenId > 0 || build.IsFixed ? findHelp
            : build.ParentLevel < 3 ? Grow(build, levelUp, wait)
            : CanPower(build) ? powerUp
            : wait;
    }
}

/// <summary>Clever players let buildings grow farther.</summary>
public sealed class LevelUpCheck : GrowthNode
{
    /// <summary>The brain that it takes to reach the second level, the third one, and strengthening.</summary>
    public int _level1,
        _level2,
        _level3;

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var (levelUp, powerUp, fail) = (AddFlowOutput("LevelUp"), AddFlowOutput("PowerUp"), AddFlowOutput("Fail"));
        AddFlowInput(() => Choose(Build, Agent.brain).Call());

        // With _level1 = 20 and _level2 = 60, a brain of 40 lets a level 1 building grow but stops
        // it at level 2.
        FlowOutput Choose(GameBuild build, int brain)
        {
            if (build.IsFixed || brain < _level1)
                return fail;
            if (build.ParentLevel < 2)
                return Grow(build, levelUp, fail);
            if (brain < _level2)
                return fail;
            if (build.ParentLevel < 3)
                return Grow(build, levelUp, fail);
            return build.strengthenId == 0 && brain >= _level3 && CanPower(build) ? powerUp : fail;
        }
    }
}

/// <summary>Turns barracks into towers and towers into houses.</summary>
public sealed class ChangeTypeCheck : GrowthNode
{
    /// <summary>Troops that may still be missing.</summary>
    public int _num;

    protected internal override void RegisterPorts()
    {
        AddGrowthPorts();
        var (success, fail) = (AddFlowOutput("Success"), AddFlowOutput("Fail"));
        AddFlowInput(() =>
        {
            var other = Build.ParentKey switch
            {
                "train" => "guard",
                "tower" => "house",
                _ => null,
            };
            // Set before CanPay, which prices _type. Other kinds of building keep the old value
            // and fail without a price check.
            _type = other ?? _type;
            (other is not null && CanPay(Build, _num) ? success : fail).Call();
        });
    }
}

/// <summary>Whether a building can be strengthened.</summary>
public sealed class PowerUpdateCheck : GrowthNode
{
    /// <summary>Troops that may still be missing.</summary>
    public int _num;

    protected internal override void RegisterPorts()
    {
        // CanPower needs no core, and no type is chosen, so the "Core" and "Type" ports are left
        // out.
        AddBuildingPorts();
        var (success, fail) = (AddFlowOutput("Success"), AddFlowOutput("Fail"));
        AddFlowInput(() =>
            (Build is { strengthenId: < 1, ParentLevel: 3 } && CanPower(Build, _num) ? success : fail).Call()
        );
    }
}

/// <summary>A new level of the player allows a new card.</summary>
public sealed class CheckLevelUpCard : FlowNode
{
    private int _selectedCardId;

    protected internal override void RegisterPorts()
    {
        var (agent, core) = (AddValueInput<AiInfo>("AiInfo"), AddValueInput<Core>("Core"));
        var (can, cannot) = (AddFlowOutput("CanLevelUp"), AddFlowOutput("CannotLevelUp"));
        AddValueOutput("CardId", () => _selectedCardId);
        AddFlowInput(() =>
        {
            // Null without a player or core, or when the cards have caught up with the level: at
            // level 3, two cards allow another, three do not.
            var choices =
                agent.Value?.player is { } player
                && player.account.cardList.Count < player.level
                && core.Value is { } match
                    ? match.GetModule<GamePlayerModule>()?.GetAiLevelUpCard(player, match.RunRandom)
                    : null;
            if (choices is not { Length: > 0 })
            {
                cannot.Call();
                return;
            }
            // Drawn from the match's own generator, and only when there is something to choose
            // from.
            _selectedCardId = choices[FixedMath.RandomIndex(core.Value!.RunRandom, choices.Length)];
            can.Call();
        });
    }
}

/*
 * Sits inside a running match and notes each kind of broken expectation once. The constructor
 * hooks it in as battle core, as frame handler and as listener for notices; hits and changes are
 * passed on to the CenterModule, frames and actions to the inner handler. Between frames the hooks
 * gather what happened, and FrameFinish compares that with the buildings and players as they now
 * stand. What is found is read from Problems.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Core.Basics;
using global::Core.Defines;
using global::Game.Basics;

/// <summary>What every player expects of a battle, whatever its settings. It looks after each frame and at each hit.</summary>
internal sealed class Expectations : FrameHandle, BattleCore
{
    /// <summary>In milliseconds: so long a computer player with many men never waits.</summary>
    private const int LongestRest = 150_000;
    private const int ManyMen = 60;

    private readonly GameCore _core;
    private readonly FrameHandle _inner;
    private readonly CenterModule _centre;
    private readonly Permissions? _allowed;
    /// <summary>
    /// Whose each building was at the last FrameFinish. It is empty before the first one, which is
    /// how FrameFinish knows when to check the corners.
    /// </summary>
    private readonly Dictionary<GameBuild, int> _owners = [];
    /// <summary>
    /// Captures heard since the last FrameFinish; they excuse a change of colour in that frame
    /// only.
    /// </summary>
    private readonly HashSet<GameBuild> _taken = [];
    private readonly ScriptedEvents _scripted;
    private readonly HashSet<int> _fallen = [];
    /// <summary>
    /// Game time at which a side was last seen with armies. A side that has not marched yet counts
    /// from 0.
    /// </summary>
    private readonly Dictionary<GamePlayer, int> _lastMarch = [];

    public Expectations(GameCore core, FrameHandle inner, Permissions? allowed)
    {
        _core = core;
        _inner = inner;
        _allowed = allowed;
        _centre = core.GetModule<CenterModule>()!;
        _scripted = new(core);
        core.GetModule<BattleModule>()!.BindCore(this);
        core.GameModule.FrameModule.Set(this);
        // The listener that was there before is kept and called after ours, so that it still gets
        // its news.
        var tell = Logic.notice;
        Logic.notice = news =>
        {
            if (news is MatchNotice.Capture capture)
                Hear(capture);
            tell?.Invoke(news);
        };
    }

    /// <summary>What no player would understand: the first of each kind.</summary>
    public List<Problem> Problems { get; } = [];

    private GameLogicModule Logic => _core.GameModule.GameLogicModule;

    public void FrameFinish(int frame)
    {
        if (_owners.Count == 0)
            CheckCorners();
        foreach (var build in Logic.BuildList)
        {
            CheckColour(build);
            CheckOwner(build);
            CheckGuests(build);
        }
        // Only after the loop, since CheckColour needs the captures for each building.
        _taken.Clear();
        if (_scripted.FindMissed() is { } missed)
            Blame("an event of the map does not happen", missed);
        foreach (var side in Logic.PlayerList)
            CheckSide(side);
        // Last, so that the checks see the frame before the inner handler does its part.
        _inner.FrameFinish(frame);
    }

    public void ApplyHealthChange(BattleObject? ori, BattleObject tar, int value, bool isDamage, TaskType taskType)
    {
        // Fire on a road burns all who pass.
        if (
            isDamage
            && value > 0
            && taskType != TaskType.Buff
            && SideOf(ori?.Data) is { } attacker
            && SideOf(tar.Data) is { } victim
            && ori!.Data != tar.Data
            && attacker.IsPartner(victim.account)
        )
        {
            Blame(
                "partners hurt each other",
                $"{attacker.id} with a {Name(ori.Data)} the {Name(tar.Data)} of {victim.id}"
            );
        }
        var loser = Logic.GetPlayer(tar.Data?.GetAccountId() ?? 0);
        // Must be read before the hit is passed on, as that is what may raise it: 100 before and
        // 120 after means that the side has gained by its own loss.
        var experience = loser?.exp;
        _centre.ApplyHealthChange(ori, tar, value, isDamage, taskType);
        if (!isDamage || loser is null)
            return;
        // Either sign is enough: changed experience, or a unit that names its own side as the
        // killer.
        var countsAsOwn = loser.exp != experience || (tar.Data as GameUnit)?.killerAccountId == loser.id;
        if (countsAsOwn)
            Blame("a side wins by its own losses", $"{loser.id} with a {Name(tar.Data)}");
    }

    public void ApplyAttrChange(BattleObject obj, int attrId, int value, ChangeType changeType) =>
        _centre.ApplyAttrChange(obj, attrId, value, changeType);

    public void ApplyBuffChange(BattleObject obj, int buffId, bool isAdd) =>
        _centre.ApplyBuffChange(obj, buffId, isAdd);

    public void ApplyTrigger(BattleObject obj, int skillId, int directId) =>
        _centre.ApplyTrigger(obj, skillId, directId);

    public void ApplyChangeMessage(BattleObject? ori, BattleObject tar, ChangeInfo changeInfo, TaskType taskType) =>
        _centre.ApplyChangeMessage(ori, tar, changeInfo, taskType);

    public void Frame(int frame, object?[] data) => _inner.Frame(frame, data);

    public void HandleAction(object?[] data, Action<string>? result) => _inner.HandleAction(data, result);

    public void HandleResult(object?[] data, string result) => _inner.HandleResult(data, result);

    /// <summary>A team's fort beside my capital is my team's.</summary>
    private void CheckCorners()
    {
        var capitals = Logic
            .PlayerList.Where(side => side.isPlayer)
            .Select(side => side.baseBuild)
            .OfType<GameBuild>()
            .ToList();
        // Identities 11 to 19 are forts of teams. Each is compared with the nearest capital, so a
        // map with such forts needs at least one player with a capital.
        foreach (var fort in Logic.BuildList.Where(build => build.GetIdentity() is > 10 and < 20))
        {
            var capital = capitals.MinBy(capital => Kiv.HexCube.Distance(capital.GetPosition(), fort.GetPosition()))!;
            if (capital.IsEnemy(fort))
                Blame("a capital has an enemy's fort beside it", $"{capital.GetIdentity()} a {Name(fort)}");
        }
    }

    private void Hear(MatchNotice.Capture capture)
    {
        _taken.Add(capture.Build);
        if (capture.Winner is { live: false } winner)
            Blame("who is out fights on", $"{winner.id} takes a {Name(capture.Build)}");
    }

    private void CheckColour(GameBuild build)
    {
        var owner = build.GetIdentity();
        // A building seen for the first time has no entry, so it is only noted and not judged.
        if (_owners.TryGetValue(build, out var before) && before != owner)
        {
            // An item can win it over, too.
            var isLost =
                _taken.Contains(build)
                || Logic.GetPlayer(before) is { live: false }
                || Logic.GetPlayer(owner) is { live: true, isPlayer: true }
                || _scripted.Change(build);
            if (!isLost)
                Blame("a building changes its colour, and nobody has taken it", $"{Name(build)}, {before} to {owner}");
        }
        _owners[build] = owner;
    }

    /// <summary>What a team holds together has the colours of a player.</summary>
    private void CheckOwner(GameBuild build)
    {
        var isOfFallen = Logic.GetPlayer(Global.GetIdentity(build)) is { live: false };
        // Only a living partner makes this a problem: when the whole team is out, the building may
        // keep the colours.
        if (isOfFallen && Logic.PlayerList.Any(side => side is { isPlayer: true, live: true } && side.IsPartner(build)))
            Blame("a building has the colours of who is out", Name(build));
    }

    private void CheckGuests(GameBuild build)
    {
        foreach (var side in Logic.PlayerList)
        {
            // No entry at all counts as no guests, because null does not match the pattern.
            var hasGuests = build.BattleProp.GroupHealth.GetValue(side.id) is > 0;
            if (hasGuests && (!side.live || side.IsEnemy(build)))
                Blame("men are shut in a building", $"{side.id} in a {Name(build)}");
        }
    }

    private void CheckSide(GamePlayer side)
    {
        if (!side.isPlayer)
            return;
        CheckArmies(side);
        // Add is true in the first frame in which the side is out, so armies still on the road
        // then are excused. If it falls in frame 100, armies are reported from frame 101 on.
        if (!side.live && !_fallen.Add(side.id) && side.unitList.Count > 0)
            Blame("who is out fights on", $"{side.id} marches");
        // Without permissions, nothing is checked here.
        if (_allowed?.Broken(side) is { } forbidden)
            Blame("the author has forbidden it", $"{side.id} has {forbidden}");
    }

    private void CheckArmies(GamePlayer side)
    {
        if (side.unitList.Count > 0)
            _lastMarch[side] = Logic.GameTime;
        // With armies out the difference is 0. After a last march at 200000 ms, a side is idle
        // from 350001 ms on, and is then blamed if it has 61 men, but not with 60.
        var isIdle = !side.IsUser() && side.live && Logic.GameTime - _lastMarch.GetValueOrDefault(side) > LongestRest;
        if (isIdle && side.buildList.Sum(build => build.BattleProp.Health) > ManyMen)
            Blame("a computer player does nothing", $"{side.id}");
    }

    private void Blame(string what, string details)
    {
        // The kind is the key, here and where PairTests groups its findings. So it must be a fixed
        // text, and ids and names belong in the details; otherwise a fault that lasts would add a
        // problem in each frame.
        if (!Problems.Exists(known => known.What == what))
            Problems.Add(new(what, $"{details}, after {_core.RunTime / 1000} s"));
    }

    /// <summary>
    /// Null for whatever does not belong to a player, and for null itself, so hits with such a
    /// thing on either side are not judged as hits between partners.
    /// </summary>
    private GamePlayer? SideOf(CoreData? thing) =>
        thing is GameBuild or GameUnit or GameAccount && Logic.GetPlayer(thing.GetIdentity()) is { isPlayer: true } side
            ? side
            : null;

    /// <summary>
    /// Whatever has no key on the map, null included, is called a commander.
    /// </summary>
    private static string Name(CoreData? thing) =>
        thing is MapObject { MapProp.Key: { Length: > 0 } key } ? key : "commander";
}

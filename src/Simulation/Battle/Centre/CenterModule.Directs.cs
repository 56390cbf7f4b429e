/*
 * Takes a direct from a command or a trigger to its effects. The ExecuteDirect overloads resolve
 * the target and the definition, check cooldown and requirements, and branch on the mode.
 * ReleaseDirect then settles the targets, and HandleDirect casts the skill or adds the buff,
 * creates the area and starts the cooldown. Areas call ReleaseDirect themselves and so pass by the
 * checks in ExecuteDirect. ReachTask and TouchTask are separate entries that hand a fight to the
 * battle module and then send messages about it.
 */
namespace Core;

using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;

/// <summary>Executes directs: the cooldown and requirement checks, target selection and the cast.</summary>
public partial class CenterModule
{
    /// <summary>
    /// Casts a direct for a player's command. The target is a cell in its compact byte form, or the id of a building or
    /// a troop.
    /// </summary>
    public void ExecuteDirect(CoreData? source, int directId, byte dataType, object? param)
    {
        if (_centerCore is not { } match)
            return;
        CoreData? target = dataType switch
        {
            DefineType.NodeByte => param is byte[] cell ? new Node(SerializeByte.Byte2Vector(cell)) : null,
            DefineType.BuildByte => match.FindBuild(param),
            DefineType.UnitByte => match.FindUnit(param),
            _ => null,
        };
        // This stops unsupported data types, not failed look-ups: a building id that is not found
        // goes on with a null target, and ReleaseDirect may still choose one from the target mode.
        if (dataType is not (DefineType.NodeByte or DefineType.BuildByte or DefineType.UnitByte))
            return;
        // The Use message must precede the cast, since the cast can start the cooldown and
        // CanExecuteDirect would then return false.
        if (target is not null && CanExecuteDirect(_defineModule?.Get<DirectDefine>(directId), source))
            SendMessage(source, new() { Event = MessageEvent.Use, Params = [directId, target.GetPosition()] });
        ExecuteDirect(directId, source, target, null);
    }

    public void ExecuteDirect(int directId, CoreData? source, CoreData? target, IReadOnlyList<CoreData>? targets)
    {
        if (_defineModule?.Get<DirectDefine>(directId) is { } direct)
            ExecuteDirect(direct, source, target, targets);
    }

    public void ExecuteDirect(DirectDefine direct, CoreData? source, CoreData? target, IReadOnlyList<CoreData>? targets)
    {
        if (source is null || !CanExecuteDirect(direct, source))
            return;
        switch (direct.Mode)
        {
            // The when clause guards Release alone, so Main and Transmit are cast whatever their
            // ReleaseType. A Release with another type matches no case and does nothing.
            case DirectMode.Main or DirectMode.Transmit:
            case DirectMode.Release
                when direct.ReleaseType is ReleaseType.Release or ReleaseType.MapArea or ReleaseType.Anti:
                ReleaseDirect(direct, source, target, targets);
                break;
            // A skill that takes over a building must respect its own target filter.
            case DirectMode.Custom when target is null || direct.ValidCustomTarget(source, target):
                ReleaseDirect(direct, source, target, targets);
                // Default[2] is the key and Default[3] the optional value. The custom part runs
                // after the cast and receives the target as it was passed in, possibly null, not
                // the one that ReleaseDirect may have chosen.
                if (direct.Default.Length >= 3)
                {
                    _centerCore?.ExecuteCustomDirect(
                        TableValue.Text(direct.Default[2]),
                        direct.Default.Length >= 4 ? TableValue.Text(direct.Default[3]) : "",
                        direct,
                        source,
                        target
                    );
                }

                break;
            // Creation needs a target for its cell and does not pass through HandleDirect, so this
            // branch itself sends no skill message and sets no cooldown.
            case DirectMode.Create when target is not null && direct.Default.Length >= 2:
                _centerCore?.ExecuteCreateDirect(
                    DefaultArg(direct, 0),
                    DefaultArg(direct, 1),
                    target.GetPosition(),
                    direct,
                    source,
                    target
                );
                break;
        }
    }

    public bool CanExecuteDirect(DirectDefine? direct, CoreData? source) =>
        direct is not null && source is not null && CheckCoolTime(source, direct) && CheckRequire(source, direct);

    public bool CheckRequire(CoreData info, DirectDefine direct) => direct.Require?.Valid(info) ?? true;

    /// <summary>
    /// DirectCoolMap stores the time at which the direct is ready again, not the time of its last
    /// use. A direct with CoolTime 3000 cast at 10000 is stored as 13000: it is refused at 12999
    /// and allowed at 13000. An object without abilities has no cooldown.
    /// </summary>
    public bool CheckCoolTime(DefineData info, DirectDefine direct) =>
        direct.CoolTime == 0
        || GetAbilityProp(info) is not { } ability
        || !ability.DirectCoolMap.TryGetValue(direct.Id, out var ready)
        || ready <= Now;

    public void SetCoolTime(DefineData info, DirectDefine direct)
    {
        if (direct.CoolTime != 0 && GetAbilityProp(info) is { } ability)
            ability.DirectCoolMap[direct.Id] = unchecked(Now + direct.CoolTime);
    }

    /// <summary>
    /// Chooses the direct's targets, then casts it. It may target its user, a cell, one object or all in range.
    /// </summary>
    public void ReleaseDirect(DirectDefine direct, CoreData source, CoreData? target, IReadOnlyList<CoreData>? targets)
    {
        // A target from the caller takes precedence over the target mode. For modes other than
        // Self and Range, a missing target ends the release before HandleDirect, so no cooldown
        // starts.
        target ??= direct.TargetMode switch
        {
            TargetModeDefine.Self => source,
            TargetModeDefine.Range => new Node(source.GetPosition()),
            _ => null,
        };
        if (target is null)
            return;

        // The order of the branches matters. A list from the caller is used as it stands, without
        // direct.Valid; a ranged direct searches around the cell; a single-target direct aimed at
        // a cell gets an empty list, so it can show its skill and create an area but hits nobody.
        // If the last check fails, nothing is cast and no cooldown starts.
        Vector2Int[] positions = [target.GetPosition()];
        if (targets is not null)
            HandleDirect(direct, source, targets, positions);
        else if (direct.TargetMode == TargetModeDefine.Range)
            HandleDirect(direct, source, _centerCore?.FindTargets(source, positions[0], direct) ?? [], positions);
        else if (direct.TargetMode == TargetModeDefine.Single && target is Node)
            HandleDirect(direct, source, [], positions);
        else if (direct.Valid(source, target))
            HandleDirect(direct, source, [target], positions);
    }

    /// <summary>
    /// Casts the skill, which hits now or after its flight and then adds the buff. Also creates the direct's area and
    /// starts the cooldown.
    /// </summary>
    public void HandleDirect(
        DirectDefine? direct,
        CoreData? source,
        IReadOnlyList<CoreData>? targets,
        Vector2Int[] positions
    )
    {
        if (source is null || direct is null || _centerCore is null)
            return;
        var skillId = GetDirectSkillId(direct);
        var buffId = GetDirectBuffId(direct);
        // With a skill, the buff id travels along to Cast instead of being applied here; the else
        // branch is for directs that have a buff alone.
        if (skillId >= 1)
        {
            // The message goes out even when the target list is empty, so a skill aimed at bare
            // ground is still announced.
            SendMessage(
                source,
                new()
                {
                    Event = MessageEvent.Skill,
                    Content = new SkillMessage
                    {
                        SkillId = skillId,
                        TargetList = [.. targets ?? []],
                        PositionList = [.. positions],
                    },
                }
            );
            if (targets is { Count: > 0 })
                Cast(direct, skillId, buffId, source, targets);
        }
        else if (buffId >= 1 && targets is { Count: > 0 })
        {
            AddBuff(buffId, source, targets);
        }

        // The area does not depend on targets and is placed on the first position.
        if (positions.Length > 0 && GetDirectAreaSetting(direct) is { } setting)
            CreateAreaFromSetting(setting, positions[0], source, direct);
        // Reaching this point costs the cooldown, even if a ranged direct found nobody.
        SetCoolTime(source, direct);
    }

    public int GetDirectSkillId(DirectDefine direct) =>
        direct.Mode is DirectMode.Main or DirectMode.Release ? DefaultArg(direct, 0) : 0;

    /// <summary>
    /// The meaning of Default shifts with the mode. For [101, 7], Main and Release give skill 101
    /// and buff 7, Transmit gives buff 101 and no skill, and Custom gives buff 7 and no skill.
    /// </summary>
    public int GetDirectBuffId(DirectDefine direct) =>
        direct.Mode switch
        {
            DirectMode.Transmit => DefaultArg(direct, 0),
            DirectMode.Main or DirectMode.Release or DirectMode.Custom => DefaultArg(direct, 1),
            _ => 0,
        };

    /// <summary>A troop assaults a building.</summary>
    public void ReachTask(int id, Unit? unit, Build? build)
    {
        // The id must name an existing direct, but the definition is not used further here; the
        // battle module receives just the id.
        if (
            unit is null
            || build is null
            || _centerCore is not { } match
            || _defineModule?.Get<DirectDefine>(id) is null
        )
        {
            return;
        }

        _battleModule?.ExecuteReachTask(new(id, CreateBattleObject(unit), CreateBattleObject(build)));
        // The messages follow the fight, so health has already been changed by any losses the
        // battle module applied during the call.
        var touch = new TouchMessage { Center = build.GetPosition() };
        match.MessageUnit(unit, new() { Event = MessageEvent.AttackBuild, Content = touch });
        match.MessageBuild(build, new() { Event = MessageEvent.DefenseBuild, Content = touch });
    }

    /// <summary>Two troops meet.</summary>
    public void TouchTask(int id, Unit? a, Unit? b)
    {
        if (a is null || b is null || _centerCore is not { } match || _defineModule?.Get<DirectDefine>(id) is null)
            return;
        _battleModule?.ExecuteTouchTask(new(id, CreateBattleObject(a), CreateBattleObject(b)));
        var touch = new TouchMessage { Center = a.GetPosition() };
        // The outcome is read from each troop's health after the fight, so it is not exclusive:
        // two survivors both get Win, and two troops at 0 both get Lose. Both messages share the
        // position of the first troop as their centre.
        foreach (var unit in (ReadOnlySpan<Unit>)[a, b])
        {
            match.MessageUnit(
                unit,
                new() { Event = unit.BattleProp.Health != 0 ? MessageEvent.Win : MessageEvent.Lose, Content = touch }
            );
        }
    }

    /// <summary>An argument of the direct's Default list; 0 if it is missing.</summary>
    private static int DefaultArg(DirectDefine direct, int index) =>
        index < direct.Default.Length ? TableValue.Int(direct.Default[index]) : 0;
}

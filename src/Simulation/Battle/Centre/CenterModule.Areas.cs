/*
 * Opens, closes and expires map areas, applies their buffs and directs to objects that meet them,
 * and builds new areas for directs. RefreshArea drives the open state from the clock, and
 * TouchArea and BattleArea check that state through IsClosed before they add a buff or release a
 * direct. HandleDirect obtains a setting from GetDirectAreaSetting and passes it to
 * CreateAreaFromSetting, which hands the finished area to the match.
 */
namespace Core;

using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>Areas: their open cycle, their effect on objects inside, and their creation by directs.</summary>
public partial class CenterModule
{
    /// <summary>
    /// OpenTime holds the moment of the last switch in either direction. With OpenWaitTime 5000 and
    /// OpenSustainedTime 2000, a closed area that has not opened before opens at once, closes on
    /// the first refresh at least 2000 later and reopens at least 5000 after that.
    /// </summary>
    public void RefreshArea(Area? area)
    {
        if (area is null || _centerCore is not { } match)
            return;
        long now = Now;
        // An EndTime below 1 means no expiry. This check comes before the cycle, so an expired
        // area is destroyed without an OnClose message from here.
        if (area.EndTime >= 1 && now >= area.EndTime)
        {
            match.DestroyArea(area);
            return;
        }
        // Without a wait time the area has no cycle, and IsClosed treats it as open.
        if (area.OpenWaitTime < 1)
            return;

        if (area.Open)
        {
            if (now - area.OpenTime < area.OpenSustainedTime)
                return;
            area.Open = false;
            area.OpenTime = now;
            match.MessageArea(area, new() { Event = MessageEvent.OnClose });
        }
        else if (area.OpenNumber == 0 || now - area.OpenTime >= area.OpenWaitTime)
        {
            area.Open = true;
            area.OpenTime = now;
            area.OpenNumber++;
            match.MessageArea(area, new() { Event = MessageEvent.OnOpen });
        }
    }

    /// <summary>An object enters a fixed area.</summary>
    public void TouchArea(Area? area, CoreData? target)
    {
        if (
            _defineModule is null
            || _centerCore is null
            || area is null
            || target is null
            || IsClosed(area)
            || (area.LogicMode & 1) == 0
        )
        {
            return;
        }

        // The buff goes first, so AddBuff has run on the target before the direct is released.
        if (area.BuffId > 0)
            AddBuff(area.BuffId, area, [target]);
        if (area.DirectId > 0 && _defineModule.Get<DirectDefine>(area.DirectId) is { } direct)
            ReleaseDirect(direct, area, target, null);
    }

    /// <summary>
    /// A moving area meets an object: each of its directs that can target the object hits it, until it dies.
    /// </summary>
    public void BattleArea(Area? area, CoreData? data)
    {
        if (_defineModule is null || _centerCore is null || area is null || data is null || IsClosed(area))
            return;
        // Anything but a FightingObject gets an empty key here and is left alone.
        var key = data is FightingObject fighter ? fighter.MapProp.Key : "";
        if (key.Length == 0)
            return;
        foreach (var id in area.AbilityProp.DirectIds)
        {
            if (_defineModule.Get<DirectDefine>(id) is not { } direct || !direct.ValidIdentity(area, data))
                continue;
            if (!direct.ValidTarget(data.GetDataType(), key))
                continue;
            ReleaseDirect(direct, area, data, null);
            if (CheckData(data))
                return;
        }
    }

    public void ExitArea(Area area, CoreData target) { }

    public void RefreshItem(Item item) { }

    /// <summary>The settings of the area that a direct creates; null if it creates none.</summary>
    public AreaSetting? GetDirectAreaSetting(DirectDefine direct)
    {
        // Default must hold skill, area, mode list, direct and buff in this order; a shorter list
        // creates no area.
        if (
            direct
            is not { Mode: DirectMode.Release, ReleaseType: ReleaseType.MapArea, Default: { Length: >= 5 } setting }
        )
        {
            return null;
        }

        return new()
        {
            SkillId = TableValue.Int(setting[0]),
            AreaId = TableValue.Int(setting[1]),
            LogicMode = MathTools.ConvertArrayToInt(TableValue.IntList(setting[2])),
            DirectId = TableValue.Int(setting[3]),
            BuffId = TableValue.Int(setting[4]),
        };
    }

    public void CreateAreaFromSetting(
        AreaSetting areaSetting,
        Vector2Int position,
        IdentityData? instance,
        DirectDefine direct
    )
    {
        if (_centerCore is not { } match || _defineModule is null)
            return;
        var area = match.MakeArea();
        area.StartTime = Now;
        if (instance is not null)
        {
            area.MapProp.Identity = instance.GetIdentity();
            area.IdProp.Account = instance.GetAccountId();
        }
        area.MapProp.Position = position;
        if (
            _defineModule.TargetKeyMap.TryGetValue(DefineType.AreaByte, out var keys)
            && keys.TryGetValue(areaSetting.AreaId, out var key)
        )
        {
            area.MapProp.Key = key;
        }

        // SustainedTime is in the units of Now, unlike the sustainedTime of a buff, which AddBuff
        // multiplies by 1000.
        if (direct.SustainedTime > 0)
            area.EndTime = area.StartTime + direct.SustainedTime;
        area.IntervalTime = direct.IntervalTime;
        area.LogicMode = areaSetting.LogicMode;
        area.DirectId = areaSetting.DirectId;
        area.BuffId = areaSetting.BuffId;
        area.CallMode = areaSetting.CallMode;
        // The match receives the area last, once its owner, position, times and effects are filled
        // in.
        match.CreateArea(area);
    }

    private static bool IsClosed(Area area) => area.OpenWaitTime >= 1 && !area.Open;
}

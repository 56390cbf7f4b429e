namespace Kiv;

using Game;
using Game.Defines;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The view's mirror of the buffs on a building or a unit: it starts and stops their effects, each exactly once, and lists
/// them for the plate.
/// </summary>
public class BuffManager : Component
{
    public interface Notice
    {
        /// <param name="isNew">false for a buff that was there before its wearer came into view</param>
        void AddEffect(BuffDefine buff, bool isNew);
        void RemoveEffect(BuffDefine buff);
    }

    /// <summary>In the order in which they came.</summary>
    private readonly OrderedDictionary<BuffDefine, BuffInfo> map = [];
    private Notice? _notice;
    private float lastTime;
    private bool _init;

    public void Init(BuffInfo[] buffs, Notice? notice)
    {
        map.Clear();
        _init = true;
        _notice = null;
        Refresh(buffs);
        _notice = notice;
        foreach (var buff in map.Keys)
            notice?.AddEffect(buff, isNew: false);
    }

    /// <summary>Takes the buffs that hold now; true when one has come or gone. An id without a row is skipped.</summary>
    public bool Refresh(BuffInfo[] buffs)
    {
        if (!_init)
            return false;
        var changed = false;
        for (var i = map.Count - 1; i >= 0; i--)
        {
            var held = map.GetAt(i).Key;
            if (Holds(buffs, held.Id))
                continue;
            RemoveBuff(held);
            changed = true;
        }
        foreach (var info in buffs)
        {
            if (GetBuff(info.BuffId) is not { } buff)
                continue;
            changed |= !map.ContainsKey(buff);
            AddBuff(buff, info);
        }
        return changed;
    }

    public void AddBuff(BuffDefine buff, BuffInfo info)
    {
        if (map.TryAdd(buff, info))
            _notice?.AddEffect(buff, isNew: true);
        else
            map[buff] = info;
    }

    public void RemoveBuff(BuffDefine buff)
    {
        if (map.Remove(buff))
            _notice?.RemoveEffect(buff);
    }

    /// <summary>For a caller that gets no reports: ends one buff whose time is over, and looks again a second after none was.</summary>
    public void Check()
    {
        if (Stage.Clock.Time - lastTime <= 1)
            return;
        if (map.FirstOrDefault(buff => CheckTime(buff.Value, Global.gameTime)).Key is { } expired)
            RemoveBuff(expired);
        else
            lastTime = Stage.Clock.Time;
    }

    /// <summary>Whether it has ended at this game time.</summary>
    public static bool CheckTime(BuffInfo info, int now) => info.Time != 0 && info.Time < now;

    public void Clear()
    {
        Refresh([]);
        _init = false;
    }

    public static BuffDefine? GetBuff(int id) => GameCoreManager.single.GetBuff(id);

    /// <summary>{"key": effect, "number": stacks} of every buff that has an effect.</summary>
    public Json GetBuffList() =>
        Json.List(
            map.Where(buff => !string.IsNullOrEmpty(buff.Key.effect))
                .Select(buff => Json.Object().With("key", buff.Key.effect).With("number", buff.Value.Number))
        );

    /// <summary>The kinds of buff, each once: the signs on the plate.</summary>
    public string[] GetSimpleBuffList() =>
        map.Count == 0
            ? []
            : [.. map.Keys.Select(buff => BuffTools.Get(buff.effect ?? "")).Where(type => type.Length > 0).Distinct()];

    private static bool Holds(BuffInfo[] buffs, int id)
    {
        foreach (var info in buffs)
        {
            if (info.BuffId == id)
                return true;
        }
        return false;
    }
}

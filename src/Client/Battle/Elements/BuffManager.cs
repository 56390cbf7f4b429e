namespace Kiv;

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
        void AddEffect(BuffDefine buff);
        void RemoveEffect(BuffDefine buff);
    }

    /// <summary>In the order in which they came.</summary>
    private readonly OrderedDictionary<BuffDefine, BuffInfo> map = [];
    private Notice? _notice;
    private bool _init;

    public void Init(BuffInfo[] buffs, Notice? notice)
    {
        map.Clear();
        _init = true;
        _notice = notice;
        Refresh(buffs);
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
            _notice?.AddEffect(buff);
        else
            map[buff] = info;
    }

    public void RemoveBuff(BuffDefine buff)
    {
        if (map.Remove(buff))
            _notice?.RemoveEffect(buff);
    }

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

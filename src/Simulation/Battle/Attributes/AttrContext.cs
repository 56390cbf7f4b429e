namespace Core;

using global::Core.Defines;
using Hexmarch;

/// <summary>A participant as the attribute rules read it.</summary>
public interface AttrObject
{
    int Id { get; }
    int DataType { get; }
    int GetAttr(int index);
    int GetAttr(string key);
}

/// <summary>An attribute group to run, and its parameters.</summary>
public readonly record struct AttrEventRuntime(int GroupId, int[] Param);

/// <summary>The environment of one run of attribute rules.</summary>
public class AttrContext
{
    public AttrObject? First;
    public AttrObject? Second;
    public AttrObject? FirstMaster;
    public AttrObject? SecondMaster;

    /// <summary>The random generator of this run, reseeded by whoever rents the context.</summary>
    public readonly SeededRandom Random = new(0);

    /// <summary>The game time of the run, which is also the seed of its random generator.</summary>
    public int Time;
    public float Power = 1;

    /// <summary>State that processors pass from one rule to the next: null, a bool or an int.</summary>
    public object? Result;

    /// <summary>The change being built. It stays here until it is recorded.</summary>
    public Change? Custom;

    /// <summary>The participants' roles are swapped.</summary>
    public bool IsSwitch;

    public AttrObject? GetTarget(AttrTarget target) =>
        target switch
        {
            AttrTarget.First => First,
            AttrTarget.Second => Second,
            AttrTarget.FirstMaster => FirstMaster,
            AttrTarget.SecondMaster => SecondMaster,
            _ => null,
        };

    public bool HasTarget(AttrTarget target) => GetTarget(target) is not null;

    public int GetAttr(AttrTarget target, int index) => GetTarget(target)?.GetAttr(index) ?? 0;

    /// <summary>The direction of a change: A is the acting side, B the other one.</summary>
    public ChangeMode GetChangeMode(AttrTarget target) =>
        (IsSwitch, target == AttrTarget.First) switch
        {
            (false, true) => ChangeMode.AA,
            (false, false) => ChangeMode.AB,
            (true, true) => ChangeMode.BB,
            (true, false) => ChangeMode.BA,
        };

    public void Clear()
    {
        First = Second = FirstMaster = SecondMaster = null;
        Result = null;
        Custom = null;
        IsSwitch = false;
    }
}

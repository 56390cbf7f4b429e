namespace Core;

using global::Core.Defines;
using Hexmarch;

/// <summary>What a participant tells the attribute rules about itself.</summary>
public interface AttrObject
{
    int Id { get; }
    int DataType { get; }
    int GetAttr(int index);
    int GetAttr(string key);
}

/// <summary>A group of attribute rules to run, and the numbers handed to it.</summary>
public readonly record struct AttrEventRuntime(int GroupId, int[] Param);

/// <summary>Everything that one run of attribute rules can see.</summary>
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

    /// <summary>What the processors hand on from one rule to the next: nothing, a flag or a number.</summary>
    public object? Result;

    /// <summary>The change being put together; it stays here until somebody records it.</summary>
    public Change? Custom;

    /// <summary>The participants have changed places.</summary>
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

    /// <summary>Who did it to whom: A is the one who acts, B the other one.</summary>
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

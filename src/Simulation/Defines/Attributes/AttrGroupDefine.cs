/*
 * Describes small rule programs as they are read from table rows: a group holds logics, and a
 * logic holds optional conditions and computes. Conditions and computes turn raw bytes into enum
 * values by casting, so the numbers in the tables are tied to the declaration order below. Their
 * Compute methods are pure arithmetic: the caller looks up the operands that the target fields
 * name, passes them in and applies the returned result.
 */
namespace Core.Defines;

using Hexmarch;

/// <summary>
/// Numbered from 0 in declaration order and cast from table bytes, so new members belong at the
/// end: inserting one would change the meaning of existing rows.
/// </summary>
public enum AttrConditionTarget : byte
{
    First,
    Second,
    Var,
    VarPercent,
}

/// <summary>
/// The members ending in _VAR compare with a variable, the others with the condition's own number.
/// The numbering is not regular: EQUAL is 0 and EQUAL_VAR is 6, but NO_EQUAL_VAR is 12 and comes
/// before NO_EQUAL at 13. Table rows depend on these positions.
/// </summary>
public enum AttrConditionCompute : byte
{
    EQUAL,
    GREATER,
    LESS,
    GREATER_EQUAL,
    LESS_EQUAL,
    MULTIPLE,
    EQUAL_VAR,
    GREATER_VAR,
    LESS_VAR,
    GREATER_EQUAL_VAR,
    LESS_EQUAL_VAR,
    MULTIPLE_VAR,
    NO_EQUAL_VAR,
    NO_EQUAL,
}

/// <summary>
/// Table rows store these by position, from Add as 0 to Lerp as 13. Equal acts as an assignment: it
/// discards the source and yields the other operand.
/// </summary>
public enum AttrComputeAction : byte
{
    Add,
    Subtract,
    Multiply,
    Divide,
    AddPercent,
    SubtractPercent,
    Percent,
    Min,
    Max,
    Equal,
    AddRandomPercent,
    SubtractRandomPercent,
    RandomPercent,
    Lerp,
}

/// <summary>
/// Names where the second operand of a compute comes from. AttrCompute only stores it; the code
/// that runs the logic must do the lookup.
/// </summary>
public enum AttrComputeTarget : byte
{
    First,
    Second,
    Logic,
    Runtime,
    Var,
    Value,
    Attr,
    Prop,
    Buff,
    FirstMaster,
    SecondMaster,
}

/// <summary>
/// A small rule program run by skills and buffs. Its logics compute variables, which a processor turns into changes.
/// </summary>
public sealed class AttrGroupDefine : DefineBase
{
    /// <summary>Which processor turns the variables into results.</summary>
    [Column(1)]
    public byte type;

    [Column(2)]
    public byte varLength;

    /// <summary>
    /// Never null at construction, so ToObject can call into it even before the column has been
    /// filled.
    /// </summary>
    [Column(3)]
    public AttrLogicList logicList = new(null);

    public object?[] ToObject() => [Id, type, logicList.ToObject()];

    public override string ToString() => $"AttrGroupDefine:{Id} type->{type} logicList->{logicList}";
}

/// <summary>When its conditions hold, its computes change the variables.</summary>
public sealed class AttrLogic : IAttrPart
{
    public readonly int[] param;
    public readonly AttrConditionList? conditionList;
    public readonly AttrComputeList? computeList;

    public AttrLogic(object? data)
    {
        var row = TableRow.From(data);
        param = row.IntList(0);
        // An empty cell gives null instead of an empty list, here and for the computes, so readers
        // must check for null as ToObject does.
        conditionList = row.Read(1, value => value is null ? null : new AttrConditionList(value));
        computeList = row.Read(2, value => value is null ? null : new AttrComputeList(value));
    }

    public object?[] ToObject() => [param, conditionList?.ToObject(), computeList?.ToObject()];

    public override string ToString() => $"AttrLogic: conditionList->{conditionList} computeList->{computeList}";
}

/// <summary>
/// One comparison in a logic. Its fields are set once from the row and never change, so evaluating
/// it leaves no state behind.
/// </summary>
public sealed class AttrCondition : IAttrPart
{
    public readonly AttrConditionTarget target;

    /// <summary>An attribute id or a variable index, depending on the target.</summary>
    public readonly byte index;
    public readonly AttrConditionCompute compute;

    /// <summary>The number to compare with, or the variable that holds it.</summary>
    public readonly int value;

    /// <summary>
    /// Cells are target, index, compute, value. A row of 2, 0, 6, 1 gives Var, index 0, EQUAL_VAR
    /// and value 1, so Compute tests v against vars[1].
    /// </summary>
    public AttrCondition(object? data)
    {
        var row = TableRow.From(data);
        target = (AttrConditionTarget)row.Byte(0);
        index = row.Byte(1);
        // The cast accepts any byte. A number without a member is kept, and Compute then answers
        // false.
        compute = (AttrConditionCompute)row.Byte(2);
        value = row.Int(3);
    }

    /// <summary>
    /// The caller fetches v by target and index, which are not read here. For the _VAR comparisons
    /// value is a position and must lie within vars. With v 4, value 2 and vars 3, 4, 5, GREATER
    /// holds because 4 &gt; 2, but GREATER_VAR fails because vars[2] is 5. A multiple of 0 is only
    /// 0 itself.
    /// </summary>
    public bool Compute(int[] vars, int v) =>
        compute switch
        {
            AttrConditionCompute.EQUAL => v == value,
            AttrConditionCompute.GREATER => v > value,
            AttrConditionCompute.LESS => v < value,
            AttrConditionCompute.GREATER_EQUAL => v >= value,
            AttrConditionCompute.LESS_EQUAL => v <= value,
            AttrConditionCompute.NO_EQUAL => v != value,
            AttrConditionCompute.MULTIPLE => IsMultiple(v, value),
            AttrConditionCompute.EQUAL_VAR => v == vars[value],
            AttrConditionCompute.GREATER_VAR => v > vars[value],
            AttrConditionCompute.LESS_VAR => v < vars[value],
            AttrConditionCompute.GREATER_EQUAL_VAR => v >= vars[value],
            AttrConditionCompute.LESS_EQUAL_VAR => v <= vars[value],
            AttrConditionCompute.NO_EQUAL_VAR => v != vars[value],
            AttrConditionCompute.MULTIPLE_VAR => IsMultiple(v, vars[value]),
            _ => false,
        };

    public object?[] ToObject() => [index, (byte)compute, value];

    public override string ToString() => $"AttrCondition: index->{index} compute->{compute} value->{value}";

    // int.MinValue % -1 would throw.
    private static bool IsMultiple(int v, int of) =>
        of switch
        {
            0 => v == 0,
            -1 => true,
            _ => v % of == 0,
        };
}

/// <summary>
/// One arithmetic step of a logic. Compute chooses by action alone: the caller resolves target and
/// value into the other operand and stores the result under index. Add, Subtract and Multiply wrap
/// on overflow, so int.MaxValue plus 1 gives int.MinValue, and an action number without a member
/// returns the source.
/// </summary>
public sealed class AttrCompute : IAttrPart
{
    /// <summary>The variable that receives the result.</summary>
    public readonly byte index;
    public readonly AttrComputeAction action;
    public readonly AttrComputeTarget target;

    /// <summary>An attribute id, a parameter index, a variable index or a constant, depending on the target.</summary>
    public readonly int value;

    /// <summary>
    /// The cell order differs from AttrCondition: index comes first and target third. A row of 1,
    /// 0, 5, 10 gives variable 1, Add, target Value and value 10.
    /// </summary>
    public AttrCompute(object? data)
    {
        var row = TableRow.From(data);
        index = row.Byte(0);
        action = (AttrComputeAction)row.Byte(1);
        target = (AttrComputeTarget)row.Byte(2);
        value = row.Int(3);
    }

    /// <summary>The random and lerp actions return the source unchanged and draw no random number.</summary>
    public int Compute(int source, int other, SeededRandom? random) =>
        action switch
        {
            AttrComputeAction.Add => unchecked(source + other),
            AttrComputeAction.Subtract => unchecked(source - other),
            AttrComputeAction.Multiply => unchecked(source * other),
            AttrComputeAction.Divide => FixedMath.Divide(source, other),
            AttrComputeAction.AddPercent => FixedMath.AddPercent(source, other),
            AttrComputeAction.SubtractPercent => FixedMath.SubtractPercent(source, other),
            AttrComputeAction.Percent => FixedMath.Percent(source, other),
            AttrComputeAction.Min => Math.Min(source, other),
            AttrComputeAction.Max => Math.Max(source, other),
            AttrComputeAction.Equal => other,
            _ => source,
        };

    public object?[] ToObject() => [index, (byte)action, value];

    public override string ToString() =>
        $"AttrCompute: index->{index} action->{action} target->{target} value->{value}";
}

namespace project.core.define;

using Hexmarch;

/// <summary>The test of requirements that name a comparison mode.</summary>
public static class CompareDataRelationInfo
{
    public const string Compare = "compare";

    private enum Mode
    {
        Equal,
        Greater,
        Less,
        AtLeast,
        AtMost,
    }

    /// <summary>For one entry: its comparison holds. For a list: every entry is met.</summary>
    public static bool CompareResult(Json entryOrList)
    {
        if (!entryOrList.IsObject)
            return DataRelationInfo.AllMet(entryOrList);

        var value = entryOrList[DataRelationInfo.Value];
        var number = entryOrList[DataRelationInfo.Number];
        return (Mode)entryOrList[Compare].Int switch
        {
            Mode.Equal => value.SameAs(number),
            Mode.Greater => value.Int > number.Int,
            Mode.Less => value.Int < number.Int,
            Mode.AtLeast => value.Int >= number.Int,
            Mode.AtMost => value.Int <= number.Int,
            _ => true,
        };
    }
}

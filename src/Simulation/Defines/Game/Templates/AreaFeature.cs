namespace Game.Defines;

using Hexmarch;
using Kiv;

public sealed class AreaFeature
{
    public const int Logic = 1;
    public const int Call = 2;

    public AreaFeature(object? data)
    {
        var row = TableRow.From(data);
        Type = row.Int(0);
        Params = row.Read(1, TableValue.Map);
    }

    public int Type { get; }
    public Dictionary<string, object?> Params { get; }

    public int Number(string name) => TableValue.Int(Params.GetValueOrDefault(name));

    /// <summary>Packs a list of 0 and 1 flags into a bit mask, first flag lowest.</summary>
    public int Flags(string name) => MathTools.ConvertArrayToInt(TableValue.IntList(Params.GetValueOrDefault(name)));
}

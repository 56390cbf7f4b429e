namespace Kiv;

using Hexmarch;

/// <summary>
/// A computer player as data: behaviour models with their commands and prerequisites. Each record is read from a
/// positional row and writes the same row back. No match uses these records.
/// </summary>
public sealed class AiSoul(object?[] row)
{
    public readonly List<AiModel> models =
    [
        .. new TableRow(row).RequiredList(AI_KEY.MODEL_LIST, model => new AiModel(TableValue.List(model)!)),
    ];
    public AiModelKey modelKey = AiModelKey.Standby;

    public AiModel model => models[(int)modelKey];

    public void ChangeModel(AiModelKey key) => modelKey = key;

    public void Destroy() { }

    public object?[] ToObject() => [models.Select(object? (model) => model.ToObject()).ToArray()];
}

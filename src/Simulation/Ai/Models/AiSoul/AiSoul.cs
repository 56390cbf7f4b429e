/*
 * Holds a computer player's models, read from a row, and uses modelKey as an index into them, so
 * the row must list them in AiModelKey order.
 */
namespace Kiv;

using Hexmarch;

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

    /// <summary>
    /// The chosen key is not written, so a soul read back starts in Standby.
    /// </summary>
    public object?[] ToObject() => [models.Select(object? (model) => model.ToObject()).ToArray()];
}

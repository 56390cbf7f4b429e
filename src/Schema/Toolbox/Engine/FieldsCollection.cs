namespace Kiv;

/// <summary>Schemas by their key. It has none.</summary>
public static class FieldsCollection
{
    public static IReadOnlyList<Field>? GetFields(string key) => null;
}

namespace Core.Defines;

using System.Collections.Concurrent;
using System.Reflection;
using Game.Defines;
using Hexmarch;

/// <summary>The column index of a field in its table's rows. The field's type selects the conversion.</summary>
[AttributeUsage(AttributeTargets.Property | AttributeTargets.Field)]
public class ColumnAttribute(int index) : Attribute
{
    public int Index => index;

    /// <summary>A row may end before this column; the field then keeps its default.</summary>
    public bool Optional { get; init; }
}

/// <summary>The column index of the key in this row type.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class KeyColumnAttribute(int index) : ColumnAttribute(index);

/// <summary>Fills the fields marked with <see cref="ColumnAttribute"/> from a row or a nested row.</summary>
internal static class Columns
{
    private delegate object? Reader(object? value, IAttrProvider? attributes);

    private sealed record Column(int Index, bool IsOptional, Reader Read, Action<object, object?> Set);

    private static readonly ConcurrentDictionary<Type, Column[]> ColumnsByType = [];

    /// <summary>The supported field types, besides enumerations.</summary>
    private static readonly Dictionary<Type, Reader> Readers = new()
    {
        [typeof(int)] = (value, _) => TableValue.Int(value),
        [typeof(byte)] = (value, _) => TableValue.Byte(value),
        [typeof(ushort)] = (value, _) => TableValue.UShort(value),
        [typeof(bool)] = (value, _) => TableValue.Bool(value),
        [typeof(float)] = (value, _) => TableValue.Float(value),
        [typeof(string)] = (value, _) => TableValue.Text(value),
        [typeof(int[])] = (value, _) => TableValue.IntList(value),
        [typeof(string[])] = (value, _) => TableValue.TextList(value),
        // The raw value, which the caller decodes.
        [typeof(object)] = (value, _) => value,
        [typeof(object[])] = (value, _) => TableValue.List(value),
        [typeof(StrategyEffect)] = (value, attributes) => new StrategyEffect(value, attributes),
        [typeof(TargetEffects<int>)] = StrategyEffect.TargetEffect,
        [typeof(StrategyRequire)] = (value, _) => new StrategyRequire(value),
        [typeof(StrategyConsume)] = (value, _) => new StrategyConsume(value),
        [typeof(StrategyCustom)] = (value, _) => new StrategyCustom(value),
        [typeof(AttrEffectList)] = (value, _) => new AttrEffectList(value),
        [typeof(AttrEventList)] = (value, _) => new AttrEventList(value),
        [typeof(AttrLogicList)] = (value, _) => new AttrLogicList(value),
        [typeof(BuildLevel[])] = (value, attributes) =>
            TableValue.RequiredList(value, level => new BuildLevel(level, attributes)),
        [typeof(BuildMode[])] = (value, _) => TableValue.RequiredList(value, BuildMode.Read),
        [typeof(UnitLevel[])] = (value, attributes) =>
            TableValue.RequiredList(value, level => new UnitLevel(level, attributes)),
        [typeof(CardLevel[])] = (value, attributes) =>
            TableValue.RequiredList(value, level => new CardLevel(level, attributes)),
        [typeof(CharacterTrick[])] = (value, _) => TableValue.List(value, CharacterTrick.Read),
        [typeof(TemplateSetting[])] = (value, _) => TableValue.List(value, TemplateSetting.Read),
        [typeof(AreaFeature[])] = (value, _) => TableValue.List(value, feature => new AreaFeature(feature)),
        [typeof(Feature[])] = (value, _) => TableValue.List(value, Feature.Read),
    };

    public static void Fill(object target, TableRow row, IAttrProvider? attributes)
    {
        foreach (var column in ColumnsByType.GetOrAdd(target.GetType(), ColumnsOf))
        {
            if (!column.IsOptional || column.Index < row.Length)
                column.Set(target, row.Read(column.Index, value => column.Read(value, attributes)));
        }
    }

    private static Column[] ColumnsOf(Type type)
    {
        const BindingFlags members = BindingFlags.Instance | BindingFlags.Public;
        var columns = new List<Column>();
        foreach (var field in type.GetFields(members))
            Add(field.GetCustomAttribute<ColumnAttribute>(), field.FieldType, field.SetValue);
        foreach (var property in type.GetProperties(members))
            Add(property.GetCustomAttribute<ColumnAttribute>(), property.PropertyType, SetterOf(property));
        Add(
            type.GetCustomAttribute<KeyColumnAttribute>(),
            typeof(string),
            (row, key) => ((DefineBase)row).Key = (string)key!
        );
        // Sorted, so that the first invalid column is the one reported.
        return [.. columns.OrderBy(column => column.Index)];

        void Add(ColumnAttribute? column, Type fieldType, Action<object, object?> set)
        {
            if (column is not null)
                columns.Add(new(column.Index, column.Optional, ReaderOf(fieldType), set));
        }
    }

    /// <summary>
    /// Writes the field behind an automatic property. The runtime compiles a method for every property that is set by
    /// reflection, which took half of the first load of the tables.
    /// </summary>
    private static Action<object, object?> SetterOf(PropertyInfo property)
    {
        const BindingFlags hidden = BindingFlags.Instance | BindingFlags.NonPublic;
        var field = property.DeclaringType!.GetField($"<{property.Name}>k__BackingField", hidden);
        return field is null ? property.SetValue : field.SetValue;
    }

    private static Reader ReaderOf(Type type)
    {
        if (!type.IsEnum)
            return Readers[type];
        var number = Readers[Enum.GetUnderlyingType(type)];
        return (value, attributes) => Enum.ToObject(type, number(value, attributes)!);
    }
}

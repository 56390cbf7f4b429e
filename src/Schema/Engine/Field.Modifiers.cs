namespace Kiv;

using Hexmarch;

// Each modifier returns its field, so that a declaration is one expression.
public sealed partial class Field
{
    /// <summary>The element is neither read nor written. Pages fill the entry, and a refresh keeps it.</summary>
    public Field Ignore()
    {
        isIgnore = true;
        return this;
    }

    /// <summary>
    /// The value is this element and not the one of the field's own place. For a new column of a table whose schema ends
    /// with computed fields, which take places too.
    /// </summary>
    public Field At(int element)
    {
        this.element = element;
        return this;
    }

    /// <summary>A null element stays null instead of becoming 0, false or the empty text.</summary>
    public Field AllowNull()
    {
        allowNull = true;
        return this;
    }

    /// <summary>The value is always this one, whatever the element holds.</summary>
    public Field Default(Json value)
    {
        isDefault = true;
        defaultValue = value;
        return this;
    }

    /// <summary>The value in sample records.</summary>
    public Field Sample(Json value)
    {
        mock = value;
        return this;
    }

    /// <summary>The value is computed from the earlier fields. It need not be of the declared type.</summary>
    public Field Computed(Func<Json, Json> compute)
    {
        handle = compute;
        return this;
    }

    /// <summary>The value that was read is corrected. A refresh corrects it again.</summary>
    public Field Fix(Func<Json, Json> correct)
    {
        fix = correct;
        return this;
    }

    /// <summary>Runs with the record and the value, once the value is stored.</summary>
    public Field After(Action<Json, Json> action)
    {
        after = action;
        return this;
    }

    /// <summary>The record has this entry only when the test holds.</summary>
    public Field When(Func<Json, bool> test)
    {
        check = test;
        return this;
    }

    /// <summary>The value is the row of a reference table whose key an earlier field holds. The row is shared.</summary>
    public Field Row(string table, Field rowKey)
    {
        sourceKey = true;
        return FixedRow(table, rowKey.key);
    }

    /// <summary>The value is always the same row of a reference table.</summary>
    public Field FixedRow(string table, string rowKey)
    {
        isReferer = true;
        dataType = table;
        dataKey = rowKey;
        return this;
    }

    /// <summary>The value is a list of reference rows, one for each key in an earlier list field.</summary>
    public Field Rows(string table, Field rowKeys)
    {
        isRefererList = true;
        dataType = table;
        dataKey = rowKeys.key;
        return this;
    }

    /// <summary>The value is the player's number of a relation type, under the key that an earlier field holds.</summary>
    public Field Relation(string relationType, Field entryKey)
    {
        isRelation = true;
        dataType = relationType;
        sourceKey = true;
        dataKey = entryKey.key;
        return this;
    }

    /// <summary>The same, where an earlier field also names the relation type.</summary>
    public Field Relation(Field relationType, Field entryKey)
    {
        sourceType = true;
        return Relation(relationType.key, entryKey);
    }

    /// <summary>The value replaces the relation data of that type.</summary>
    public Field Publish(string relationType)
    {
        setRelation = true;
        dataType = relationType;
        return this;
    }

    /// <summary>The value is replaced by a refreshed copy, so that a shared row shows what the player can afford now.</summary>
    public Field Refreshed()
    {
        needRefresh = true;
        return this;
    }

    /// <summary>The earlier fields decide the type.</summary>
    public Field TypeFrom(Func<Json, FieldType> choose)
    {
        custormType = choose;
        return this;
    }

    /// <summary>The earlier fields decide the nested schema.</summary>
    public Field SchemaFrom(Func<Json, IReadOnlyList<Field>?> choose)
    {
        custormFields = choose;
        return this;
    }
}

namespace Core.Defines;

/// <summary>Attribute bonuses that apply while a buff or skill lasts.</summary>
public sealed class AttrEffectList(object? data) : AttrList<AttrEffect>(data, row => new(row))
{
    /// <summary>Applies the effects (b = 1) or removes them (b = -1).</summary>
    public void Effect(ObjectAttr? attrData, int b)
    {
        foreach (var effect in this)
            attrData?.AddWithId(effect.index, unchecked(b * effect.value));
    }

    /// <summary>The same on a plain array, where an effect's index is a position, not an attribute id.</summary>
    public void Effect(int[] attrData, int b)
    {
        foreach (var effect in this)
        {
            if (effect.index < attrData.Length)
                attrData[effect.index] = unchecked(attrData[effect.index] + b * effect.value);
        }
    }
}

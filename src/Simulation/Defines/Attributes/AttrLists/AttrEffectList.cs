namespace Core.Defines;

using Hexmarch;

/// <summary>Attributes that rise while something lasts.</summary>
public sealed class AttrEffectList(object? data) : AttrList<AttrEffect>(data, row => new(row))
{
    /// <summary>Puts the effects on (1) or takes them off again (-1).</summary>
    public void Effect(ObjectAttr? attrData, int b)
    {
        foreach (var effect in this)
            attrData?.AddWithId(effect.index, unchecked(b * effect.value));
    }

    /// <summary>On bare values, where an effect names the place and not the id.</summary>
    public void Effect(int[] attrData, int b)
    {
        foreach (var effect in this)
        {
            if (effect.index < attrData.Length)
                attrData[effect.index] = unchecked(attrData[effect.index] + b * effect.value);
        }
    }
}

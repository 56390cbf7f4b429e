namespace Core.Defines;

/// <summary>
/// Directs with the same <see cref="Define"/> form a family of levels. An object uses only its highest level.
/// </summary>
public sealed partial class DirectDefine
{
    /// <summary>
    /// The usable directs among these ids: first those without a family, then the highest level of each family in order
    /// of first occurrence. The first of equal levels wins. Unknown ids are skipped.
    /// </summary>
    public static List<DirectDefine> Choose(
        IDefineModule tables,
        ReadOnlySpan<int> ids,
        Func<DirectDefine, bool>? filter = null
    )
    {
        var chosen = new List<DirectDefine>(ids.Length);
        List<DirectDefine>? families = null;
        foreach (var id in ids)
        {
            if (tables.Get<DirectDefine>(id) is not { } direct || filter is not null && !filter(direct))
                continue;
            if (direct.Define < 1)
                chosen.Add(direct);
            else
                direct.AddToFamilies(families ??= []);
        }
        if (families is not null)
            chosen.AddRange(families);
        return chosen;
    }

    private void AddToFamilies(List<DirectDefine> families)
    {
        var index = families.FindIndex(existing => existing.Define == Define);
        if (index < 0)
            families.Add(this);
        else if (families[index].DefineLevel < DefineLevel)
            families[index] = this;
    }
}

namespace Core.Defines;

/// <summary>Directs of one family are levels of the same thing: whoever has several uses the highest.</summary>
public sealed partial class DirectDefine
{
    /// <summary>
    /// The directs of these ids that count: those without a family first, then one of each family in the order in which
    /// the families came. Of equal levels the first stays; ids without a row are left out.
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
                direct.Join(families ??= []);
        }
        if (families is not null)
            chosen.AddRange(families);
        return chosen;
    }

    private void Join(List<DirectDefine> families)
    {
        var at = families.FindIndex(held => held.Define == Define);
        if (at < 0)
            families.Add(this);
        else if (families[at].DefineLevel < DefineLevel)
            families[at] = this;
    }
}

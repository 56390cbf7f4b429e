namespace Core.Defines;

/// <summary>The target tests of a direct.</summary>
public sealed partial class DirectDefine
{
    /// <summary>The fallback look-up of a row's id by data type and key, for rows without a module.</summary>
    public static Func<byte, string, int>? ResolveKeyToId { get; set; }

    public bool Valid(CoreData user, CoreData target) =>
        ValidIdentity(user, target) && ValidTarget(target.GetDataType(), target.GetKey() ?? "");

    /// <summary>
    /// Like <see cref="Valid"/>, for custom directs: a row without a target list accepts every kind of target.
    /// </summary>
    public bool ValidCustomTarget(IdentityData user, CoreData target) =>
        ValidIdentity(user, target)
        && (TargetSelect.Count == 0 || ValidTarget(target.GetDataType(), target.GetKey() ?? ""));

    public bool ValidIdentity(IdentityData a, IdentityData b)
    {
        var sameAccount = a.GetAccountId() == b.GetAccountId() && a.GetAccountId() != 0;
        return (TargetIdentity.HasFlag(TargetIdentityDefine.Self) && sameAccount)
            || ValidIdentity(a.GetGroup(), b.GetGroup(), a.GetIdentity(), b.GetIdentity());
    }

    public bool ValidIdentity(int selfGroup, int targetGroup, int selfIdentity, int targetIdentity)
    {
        Judge(selfGroup, targetGroup, selfIdentity, targetIdentity, out var partner, out var enemy);
        if (partner && TargetIdentity.HasFlag(TargetIdentityDefine.Partner))
            return true;
        if (enemy && TargetIdentity.HasFlag(TargetIdentityDefine.Enemy))
            return true;
        var neutral = targetIdentity == 0 && selfIdentity != 0;
        return TargetIdentity == 0 || (neutral && TargetIdentity.HasFlag(TargetIdentityDefine.Neutral));
    }

    /// <summary>Partners share their identity or their team; everybody else is an enemy.</summary>
    public static void Judge(
        int selfGroup,
        int targetGroup,
        int selfIdentity,
        int targetIdentity,
        out bool partner,
        out bool enemy
    )
    {
        partner = selfIdentity == targetIdentity || (selfGroup != 0 && selfGroup == targetGroup);
        enemy = !partner;
    }

    public bool ValidTarget(byte dataType, string key) =>
        ValidTarget(dataType, key.Length > 0 ? IdOf(dataType, key) : 0);

    public bool ValidTarget(byte dataType, int id) =>
        TargetSelect.TryGetValue(dataType, out var ids) && (ids.Count == 0 || ids.Contains(id));

    public bool ValidTargetType(byte dataType) => TargetSelect.ContainsKey(dataType);

    /// <summary>Prefers the row's own tables: a replay may use different tables from the rest of the process.</summary>
    private int IdOf(byte dataType, string key) =>
        Module is DefineModule tables
            ? tables.ResolveKeyToId(dataType, key)
            : ResolveKeyToId?.Invoke(dataType, key) ?? 0;
}

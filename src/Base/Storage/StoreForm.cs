namespace Hexmarch;

/// <summary>
/// The file form of a key/value table: one object graph in the published MS-NRBF format, which other programs read too.
/// Values are texts, whole numbers of 32 and 64 bits, floats, flags, nothing, and arrays of these.
/// </summary>
internal static class StoreForm
{
    /// <summary>A cap above any real store; a damaged run of nulls must not fill the memory.</summary>
    public const int MostValues = 1 << 22;

    public enum Record : byte
    {
        Header = 0,
        SystemClassWithMembersAndTypes = 4,
        BinaryObjectString = 6,
        MemberPrimitiveTyped = 8,
        MemberReference = 9,
        ObjectNull = 10,
        MessageEnd = 11,
        ObjectNullMultiple256 = 13,
        ObjectNullMultiple = 14,
        ArraySingleObject = 16,
    }

    /// <summary>What a member of the table is.</summary>
    public enum MemberKind : byte
    {
        Primitive = 0,
        SystemClass = 3,
        ObjectArray = 5,
    }

    public enum Primitive : byte
    {
        Boolean = 1,
        Int32 = 8,
        Int64 = 9,
        Single = 11,
    }
}

namespace Hexmarch;

/// <summary>
/// The file format of a key/value table: one object graph in the published MS-NRBF format, which other programs can
/// read too. Values are strings, 32-bit and 64-bit integers, floats, booleans, null, and arrays of these.
/// </summary>
internal static class StoreForm
{
    /// <summary>Above any real store; it keeps a damaged run of nulls from exhausting memory.</summary>
    public const int MaxValues = 1 << 22;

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

    /// <summary>The type of a member of the table.</summary>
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

/*
 * Numbers the columns of the row that AiPrerequisite reads and writes.
 */
namespace Kiv;

public static class AI_PREREQUISITE_ATTR
{
    public const byte TYPE = 0,
        TARGET = 1,
        SELECT = 2,
        FILTER = 3,
        VALUE = 4,
        NUMBER = 5,
        SORT = 6;
}

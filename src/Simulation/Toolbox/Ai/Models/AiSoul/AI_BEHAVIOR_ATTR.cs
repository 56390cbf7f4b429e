/*
 * Numbers the columns of the row that AiBehavior reads and writes.
 */
namespace Kiv;

public static class AI_BEHAVIOR_ATTR
{
    public const byte BEHAVIOR = 0;
    public const byte STATUS = 1;
    public const byte PREREQUISITES = 2;
}

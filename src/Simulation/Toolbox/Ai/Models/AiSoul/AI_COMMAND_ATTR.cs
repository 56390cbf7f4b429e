/*
 * Numbers the columns of the row that AiCommand reads and writes.
 */
namespace Kiv;

public static class AI_COMMAND_ATTR
{
    public const byte COMMAND = 0;
    public const byte RELATION = 1;
    public const byte FLAG = 2;
    public const byte PREREQUISITES = 3;
}

/*
 * Carries the id of one buff in a plain field.
 */
namespace Core.Defines;

public sealed class BuffMessage
{
    public int BuffId;
}

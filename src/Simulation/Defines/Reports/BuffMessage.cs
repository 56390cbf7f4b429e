/*
 * Carries the id of one buff in a writable field.
 */
namespace Core.Defines;

using Hexmarch;

public sealed class BuffMessage
{
    public int BuffId;
}

/*
 * Holds two constant labels, each equal to its own name.
 */
namespace Kiv;

public static class LogInfoType
{
    public const string UI = "UI";
    public const string DATA = "DATA";
}

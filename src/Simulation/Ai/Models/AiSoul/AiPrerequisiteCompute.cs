/*
 * Five ways to compare in a prerequisite, numbered from 0 in declaration order.
 */
namespace Kiv;

using Hexmarch;

public enum AiPrerequisiteCompute
{
    EQUAL,
    GREATER,
    LESS,
    GREATER_EQUAL,
    LESS_EQUAL,
}

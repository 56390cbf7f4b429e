/*
 * Names the comparisons; rows store their numbers, so keep the order.
 */
namespace Kiv;

public enum AiPrerequisiteCompute
{
    EQUAL,
    GREATER,
    LESS,
    GREATER_EQUAL,
    LESS_EQUAL,
}

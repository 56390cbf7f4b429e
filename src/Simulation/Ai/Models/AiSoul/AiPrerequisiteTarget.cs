/*
 * Six choices of whom a prerequisite concerns, numbered from 0 in declaration order.
 */
namespace Kiv;

using Hexmarch;

public enum AiPrerequisiteTarget
{
    TARGET,
    ENEMY,
    PARTNER,
    PREV,
    SELF,
    MASTER,
}

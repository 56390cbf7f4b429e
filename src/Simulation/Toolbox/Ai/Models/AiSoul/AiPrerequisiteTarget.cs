/*
 * Names the target kinds; rows store their numbers, so keep the order.
 */
namespace Kiv;

public enum AiPrerequisiteTarget
{
    TARGET,
    ENEMY,
    PARTNER,
    PREV,
    SELF,
    MASTER,
}

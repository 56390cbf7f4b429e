/*
 * Names the sort orders; rows store their numbers, so keep the order.
 */
namespace Kiv;

public enum AiPrerequisiteSort
{
    None,
    Asc,
    Desc,
}

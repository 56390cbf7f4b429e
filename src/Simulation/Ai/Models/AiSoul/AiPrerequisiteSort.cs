/*
 * Three sort choices for a prerequisite; None is 0, hence the default.
 */
namespace Kiv;

using Hexmarch;

public enum AiPrerequisiteSort
{
    None,
    Asc,
    Desc,
}

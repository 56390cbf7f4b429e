/*
 * Tags a ChangeMessage; one whose TaskType is unset reads None.
 */
namespace Core.Defines;

public enum TaskType : byte
{
    None,
    Skill,
    Reach,
    Touch,
    Buff,
}
